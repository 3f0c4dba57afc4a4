/*
 * Keeps the open book's bookmarks in step between the library, the book and the list on the
 * screen. `load` fetches them into the book, `show` filters them into the list, and `mark` tells
 * the reader whether one is in view. `toggle` and `remove` change the book's own list first and
 * then leave the rest to `write`, which shows the change and starts the library's task. As page
 * numbers change with the layout, inView has pageOf find each bookmark of the chapter by its
 * words.
 */
#include "reader/panels/bookmark3rd_logic.h"

#include "base/user_action.h"
#include "books/same_words.h"
#include "books/simple_open_cc.h"
#include "reader/reader3rd_logic.h"
#include "settings/trans.h"
#include "store/bookmark_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

// So much text tells a page from others that begin with the end of a paragraph.
constexpr qsizetype kWords = 20;

QString onOneLine(QString text) { return text.replace('\n', ' '); }

// Joins whole lines from the top of the page until there are 20 units, so the result may be
// longer. A page without columns gives an empty string.
QString wordsOf(const ReaderPageData& page)
{
    QString words;
    for (const TextColumn& column : page.columns ? *page.columns : QList<TextColumn>()) {
        for (const ReaderLine& line : column) {
            words += line.text;
            if (words.trimmed().size() >= kWords)
                return onOneLine(words.trimmed());
        }
    }
    return onOneLine(words.trimmed());
}

// Takes the bookmark by value: a coroutine may go on after its caller has returned, when a
// reference would no longer hold.
Task<> add(Bookmark bookmark)
{
    co_await Dbm::bookmark().add(bookmark);
    Screen::shared().toast(Trans::tr("read_bookmarkAdded"));
}

Task<> take(Bookmark bookmark)
{
    co_await Dbm::bookmark().remove(bookmark);
    Screen::shared().toast(Trans::tr("read_bookmarkRemoved"));
}

}

PageTask<> Bookmark3rdLogic::load()
{
    // Held throughout, so that the bookmarks go to the book they were asked for, even if another
    // is opened meanwhile.
    const BookPtr book = m_reader.book();
    // The bookmarks' words may have been converted, and the pages not, or the other way round.
    co_await SimpleOpenCC::init();
    book->bookmarks = co_await Dbm::bookmark().gets(book->bookUrl);
    show();
    mark();
}

void Bookmark3rdLogic::show()
{
    QList<Bookmark> shown = m_reader.book()->bookmarks;
    // Without a keyword all stay, as every string contains the empty one.
    shown.removeIf([words = SimpleOpenCC::comparable(keyword())](
                       const Bookmark& each) { return !SimpleOpenCC::comparable(each.chapterName).contains(words); });
    m_list.setRecords(inOrder(shown));
}

void Bookmark3rdLogic::mark() { m_reader.setInBookmark(inView().has_value()); }

// Gives the page of this layout on which the bookmark's words stand. The stored number chooses
// between several places, and is the answer itself if there are no words, no pages or no chapter.
qint64 Bookmark3rdLogic::pageOf(const Bookmark& bookmark, const ReaderPages& pages) const
{
    const QString words = SimpleOpenCC::comparable(bookmark.content.trimmed());
    const qint64 wanted = bookmark.chapterPos;
    if (words.isEmpty() || pages.isEmpty())
        return wanted;
    const qint64 index = m_reader.content.indexOf(pages.first().chUrl, bookmark.chapterIndex);
    const ChapterPtr chapter = m_reader.content.chapterAt(index);
    if (!chapter)
        return wanted;
    const QString text = SimpleOpenCC::comparable(onOneLine(m_reader.content.textOf(*chapter)));
    std::optional<qint64> nearest;
    // Places come in the order of the text, so the first page at or past the wanted one ends the
    // search. With 7 wanted and the words on pages 2, 6 and 9, it is 6; of two equally near, the
    // earlier.
    for (qsizetype at = text.indexOf(words); at >= 0; at = text.indexOf(words, at + 1)) {
        const qint64 page = pageAt(pages, at);
        if (!nearest || std::abs(page - wanted) < std::abs(*nearest - wanted))
            nearest = page;
        if (page >= wanted)
            break;
    }
    if (nearest)
        return *nearest;
    // The rules have changed some of the words.
    const qint64 start = pages[std::clamp<qint64>(wanted, 0, pages.size() - 1)].start;
    // The page that gives the start was clamped, as this layout may have fewer pages than the
    // stored number tells.
    const auto spot = WordsInBook({text}).find(words, {}, {0, start, text.size()}, false);
    return spot ? pageAt(pages, spot->start) : wanted;
}

std::optional<Bookmark> Bookmark3rdLogic::inView() const
{
    const auto page = m_reader.content.getCurData();
    if (!page)
        return {};
    // Before its text is there, a page is known by its number alone.
    const qint64 number = page->isNormal() ? m_reader.place.numberOf(*page) : page->wantedPage;
    const ReaderPages pages = m_reader.content.shownPages(page->chUrl);
    for (const Bookmark& bookmark : std::as_const(m_reader.book()->bookmarks)) {
        // Checked first, as pageOf searches the text of the chapter.
        if (bookmark.chapterIndex != page->chIdx)
            continue;
        const qint64 marked = pageOf(bookmark, pages);
        // In a chapter of pictures the stored place counts kPicturePlaces for each picture; the
        // division gives the picture's number.
        if ((page->imageColumns ? marked / kPicturePlaces : marked) == number)
            return bookmark;
    }
    return {};
}

void Bookmark3rdLogic::toBookmark(const QString& id)
{
    const int row = m_list.rowOf(id);
    if (row < 0)
        return;
    // A copy, as clearing the keyword may fill the list anew.
    const Bookmark bookmark = m_list.records()[row];
    setKeyword({});
    m_reader.action.toBookmark(bookmark);
}

void Bookmark3rdLogic::remove(const QString& id)
{
    const QList<Bookmark>& all = m_reader.book()->bookmarks;
    const auto found = std::ranges::find(all, id, &Bookmark::id);
    if (found == all.end())
        return;
    const Bookmark bookmark = *found;
    m_reader.book()->bookmarks.removeOne(bookmark);
    // The bookmark is a parameter and not a capture: parameters live on with the coroutine,
    // captures would go with the temporary lambda.
    write([](Bookmark bookmark) -> Task<> { co_await Dbm::bookmark().remove(bookmark); }(bookmark), u"common_delete"_qs);
}

void Bookmark3rdLogic::toggle()
{
    const BookPtr book = m_reader.book();
    if (const auto there = inView()) {
        book->bookmarks.removeOne(*there);
        return write(take(*there), u"read_removeBookmark"_qs);
    }
    const auto page = m_reader.content.getCurData();
    Bookmark bookmark = Bookmark::empty();
    bookmark.bookUrl = book->bookUrl;
    bookmark.bookName = book->name;
    bookmark.bookAuthor = book->author;
    bookmark.chapterIndex = book->durChapterIndex;
    bookmark.chapterPos = book->durChapterPos;
    bookmark.chapterName = m_reader.content.curChapter()->title;
    if (page) {
        bookmark.content = wordsOf(*page);
        // Here the place among the pictures is stored, in the unit that inView divides by.
        if (page->imageColumns)
            bookmark.chapterPos = m_reader.place.in(page->chUrl);
    }
    // A bookmark of another layout may have this number.
    while (book->bookmarks.contains(bookmark))
        ++bookmark.chapterPos;
    book->bookmarks.append(bookmark);
    write(add(bookmark), u"read_addBookmark"_qs);
}

// The change shows at once; another press finds it so. What couldn't be written is put back by the list that is loaded.
void Bookmark3rdLogic::write(Task<> task, const QString& action)
{
    // Both read the book's list, so callers have to change it before.
    show();
    mark();
    // The panel may be gone when this is called; the QPointer is null then.
    startForUser(std::move(task), action, [self = QPointer(this)] {
        if (self)
            self->reload();
    });
    reload();
}

}
