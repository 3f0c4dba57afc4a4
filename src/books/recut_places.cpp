/*
 * Carries the reader's place, the listener's place and the bookmarks over to new chapters that are
 * cut from the same text. `of` takes the old chapters from the book, so it must run before they
 * are replaced; `ofSetAside` takes them from the store when the book already has the new ones.
 * Both keep a Spot for reader and listener: the old chapter, its laid-out text and a place in
 * that. setChapter and moveTo follow a Spot's words from there into the book's whole text, and
 * moveTo goes on into the laid-out text of the new chapter.
 */
#include "books/recut_places.h"

#include "base/string_ext.h"
#include "books/book_on_read.h"
#include "books/reader_line.h"
#include "books/same_words.h"
#include "books/simple_open_cc.h"
#include "model/book_props.h"
#include "model/chapter_content.h"
#include "store/book_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/speech_record_dbm.h"

namespace reader {

namespace {

// Places of old and new chapters are both counted in this text, title included. Marking the talks
// wouldn't change it, so that is left off.
QString laidOut(const Chapter& chapter)
{
    return ReaderUtils::textOfLines(ReaderUtils::generateLines(chapter.showTitle(), chapter.showContent(), false));
}

QString textOf(const QString& book, const ChapterFields& chapter) { return book.mid(chapter.start, chapter.end - chapter.start); }

// The first one that ends behind the place.
qint64 chapterAt(const QList<ChapterFields>& chapters, qint64 place)
{
    // Needs chapters in the order of their ends. With ends at 100 and 250, place 99 gives 0, place
    // 100 gives 1, and place 300 is held at 1. An empty list gives -1.
    const auto found = std::ranges::upper_bound(chapters, place, {}, &ChapterFields::end);
    return std::min<qint64>(found - chapters.begin(), chapters.size() - 1);
}

// Where its words stand, nearest to the old place.
qint64 placeOf(const QString& words, const QString& text, qint64 old)
{
    const qint64 behind = words.isEmpty() ? -1 : text.indexOf(words, old);
    const qint64 before = words.isEmpty() ? -1 : text.lastIndexOf(words, old);
    if (behind < 0 && before < 0)
        return old;
    if (behind < 0 || before < 0)
        return std::max(behind, before);
    // With the old place at 50 and the words at 40 and at 62, 40 wins; at equal distance the later
    // one does. Words that are found nowhere leave the old place as it is.
    return behind - old <= old - before ? behind : before;
}

// A bookmark counts pages, which only the reader knows: they get about the length that they had.
QList<Bookmark> moved(
    QList<Bookmark> bookmarks, const QList<ChapterFields>& before, const QList<ChapterFields>& now, const QString& text)
{
    constexpr qint64 usualPage = 500;
    QSet<std::pair<qint64, qint64>> taken;
    for (Bookmark& bookmark : bookmarks) {
        const ChapterFields old = before.value(bookmark.chapterIndex);
        // A first guess from the usual length: page 3 of a chapter from 10,000 to 12,000 gives
        // 11,500. The inner max keeps the upper bound from falling below the lower one, which
        // clamp doesn't allow.
        const qint64 near = std::clamp(old.start + bookmark.chapterPos * usualPage, old.start, std::max(old.start, old.end));
        const qint64 place = placeOf(SimpleOpenCC::comparable(bookmark.content.trimmed()), text, near);
        // If the words stand at 11,200, the three pages before them had 400 units each. In a new
        // chapter that starts at 10,400 the bookmark then gets page 800 / 400 = 2.
        const qint64 page = bookmark.chapterPos > 0 && place > old.start ? (place - old.start) / bookmark.chapterPos : usualPage;
        bookmark.chapterIndex = chapterAt(now, place);
        const ChapterFields& chapter = now[bookmark.chapterIndex];
        bookmark.chapterName = chapter.title;
        bookmark.chapterPos = std::max<qint64>(place - chapter.start, 0) / std::max<qint64>(page, 1);
        // No two bookmarks share a page of a chapter: when a second one lands on page 3, it gets
        // page 4.
        while (taken.contains({bookmark.chapterIndex, bookmark.chapterPos}))
            ++bookmark.chapterPos;
        taken.insert({bookmark.chapterIndex, bookmark.chapterPos});
    }
    return bookmarks;
}

// These are copies, so the old borders stay known after the book gets other chapters.
QList<ChapterFields> fieldsOf(const Book& book)
{
    QList<ChapterFields> fields;
    for (const ChapterPtr& chapter : book.chapters)
        fields.append(*chapter);
    return fields;
}

}

Task<RecutPlaces> RecutPlaces::of(BookPtr book)
{
    co_await SimpleOpenCC::init();
    RecutPlaces places;
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    places.m_chapters = fieldsOf(*book);
    // An index outside the list gives null, and then no reader's place is kept. The content has to
    // be loaded before setReader lays it out.
    if (const ChapterPtr chapter = book->chapters.value(book->durChapterIndex)) {
        co_await BookOnRead::api_getChapterContent(book, chapter, true);
        places.setReader(*book, *chapter);
    }
    const auto record = co_await Dbm::speechRecord().get(book->bookUrl);
    if (const ChapterPtr chapter = record ? book->chapters.value(record->chapterIdx) : nullptr) {
        co_await BookOnRead::api_getChapterContent(book, chapter, true);
        places.setListener(*record, *chapter);
    }
    co_return places;
}

Task<std::optional<RecutPlaces>> RecutPlaces::ofSetAside(BookPtr book, qint64 reader)
{
    co_await SimpleOpenCC::init();
    RecutPlaces places;
    places.m_chapters = co_await Dbm::chapter().getsSetAside(book->bookUrl);
    const QList<ChapterFields> now = fieldsOf(*book);
    // The old borders are applied to the present text below, so cuts that end at different places
    // are refused. Where all starts agree too, there is nothing to move.
    const bool isSameText = book->txtContent && !places.m_chapters.isEmpty() && places.m_chapters.last().end == now.last().end;
    if (!isSameText || std::ranges::equal(places.m_chapters, now, {}, &ChapterFields::start, &ChapterFields::start))
        co_return std::nullopt;
    // Hides the function of the same name: this one builds an old chapter, with its content taken
    // from the book's text between the old borders.
    const auto chapterAt = [&](qint64 index) {
        const auto chapter = std::make_shared<Chapter>(places.m_chapters[index]);
        chapter->content = StringExt::wholeContent(textOf(*book->txtContent, *chapter));
        ChapterContent::formChapter(*chapter);
        return chapter;
    };
    const auto isThere = [&](qint64 index) { return index >= 0 && index < places.m_chapters.size(); };
    if (isThere(reader))
        places.setReader(*book, *chapterAt(reader));
    if (const auto record = co_await Dbm::speechRecord().get(book->bookUrl); record && isThere(record->chapterIdx))
        places.setListener(*record, *chapterAt(record->chapterIdx));
    co_return places;
}

void RecutPlaces::setReader(const BookFields& book, const Chapter& chapter)
{
    const auto place = BookProps::place(book);
    const QString text = laidOut(chapter);
    // A place that was noted in another chapter says nothing about this one, which then counts
    // from its beginning.
    m_reader = Spot {chapter, text, place && place->chapterUrl == chapter.url ? foundIn(text, *place) : 0};
}

void RecutPlaces::setListener(const SpeechRecord& record, const Chapter& chapter)
{
    const QString text = laidOut(chapter);
    // Progress is a share of the text: 0.25 of 2,000 units is place 500.
    m_listener = Spot {chapter, text, qint64(record.progress * double(text.size()))};
    m_heard = record.chapterIdx;
}

qint64 RecutPlaces::placeIn(const QString& text, const Spot& spot)
{
    // The words are looked for only within the old chapter's part of the text. Found at 420 in a
    // chapter that starts at 10,000, they give 10,420.
    return spot.chapter.start + placeOfWords(spot.text, spot.start, textOf(text, spot.chapter));
}

Task<QList<Bookmark>> RecutPlaces::bookmarksIn(BookPtr book) const
{
    // A copy for the job on the pool, which thus holds all its data itself and doesn't reach into
    // this object.
    const auto before = m_chapters;
    const auto bookmarks = co_await Dbm::bookmark().gets(book->bookUrl);
    // Their words may have been converted.
    co_await SimpleOpenCC::init();
    co_return co_await runOnPool([=, now = fieldsOf(*book), text = *book->txtContent] {
        return moved(bookmarks, before, now, SimpleOpenCC::comparable(text));
    });
}

// Sets the chapter and its first page in `book` itself and stores nothing; the exact place within
// the chapter is worked out by moveTo.
void RecutPlaces::setChapter(Book& book) const
{
    if (!m_reader)
        return;
    book.durChapterIndex = chapterAt(fieldsOf(book), placeIn(*book.txtContent, *m_reader));
    book.durChapterPos = 0;
    book.durChapterTitle = book.chapters[book.durChapterIndex]->title;
}

Task<RecutPlaces::Spot> RecutPlaces::found(BookPtr book, Spot before)
{
    const QString text = *book->txtContent;
    const qint64 place = placeIn(text, before);
    const ChapterPtr chapter = book->chapters[chapterAt(fieldsOf(*book), place)];
    co_await BookOnRead::api_getChapterContent(book, chapter, true);
    const QString now = laidOut(*chapter);
    // The way back from the whole text to a laid-out one. A place between two chapters belongs to
    // the later one and lies before its start, so it is raised to 0.
    co_return Spot {*chapter, now, placeOfWords(textOf(text, *chapter), std::max<qint64>(place - chapter->start, 0), now)};
}

Task<> RecutPlaces::moveTo(BookPtr book) const
{
    if (book->chapters.isEmpty() || !book->txtContent)
        co_return;
    if (m_reader) {
        const Spot spot = co_await found(book, *m_reader);
        const qint64 index = BookOnRead::placeOf(*book, spot.chapter.url);
        co_await Dbm::book().read(book, index, 0, placeAt(spot.chapter.url, spot.text, spot.start));
    }
    if (m_listener) {
        const Spot spot = co_await found(book, *m_listener);
        const qint64 index = BookOnRead::placeOf(*book, spot.chapter.url);
        // Turned back into a share, now of the new chapter: 300 of 1,200 units is 0.25. The max
        // avoids a division by zero for a chapter without text.
        const double progress = double(spot.start) / double(std::max<qsizetype>(spot.text.size(), 1));
        co_await Dbm::speechRecord().move(book->bookUrl, m_heard, index, progress);
    }
}

}
