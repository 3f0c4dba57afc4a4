/*
 * Carries out what the user asks of the reading screen. Methods that need time start a coroutine
 * and return at once. Jumps to a chapter or page come together in toChapterAt(), which lets one
 * through at a time; jump() then checks the range, finds the page and turns to it. Since the list
 * of chapters may change during a wait, the chapter is kept and its index looked up again
 * afterwards. Both sourceChanged and the cache service's signal lead to findCacheBook(), which
 * ties the caching properties to the open book's job.
 */
#include "reader/read3rd_action.h"

#include "base/screen.h"
#include "base/user_action.h"
#include "books/book_format.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/cache_book_service.h"
#include "books/file_chapters.h"
#include "books/import/local_book_import.h"
#include "books/refused_text.h"
#include "model/source_ext.h"
#include "reader/reader3rd_logic.h"
#include "screens/book/book_info_logic.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/web/open_link.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

const auto infoRoute = QStringLiteral("/book");
const auto durationRoute = QStringLiteral("/mine/readBook");

void toast(const char* key) { Screen::shared().toast(Trans::tr(QString::fromLatin1(key))); }

// What the user wants written is written, whether the reader stays open or not.

Task<> toggleShelf(BookPtr book)
{
    if (book->shelf)
        co_await Dbm::book().removeShelf(book);
    else
        co_await Dbm::book().add(book);
    // Goes by the flag as it stands after the store's work, so the same test has the opposite
    // sense here.
    toast(book->shelf ? "shelf_shiftedIn" : "shelf_shiftedOut");
}

}

Read3rdAction::Read3rdAction(Reader3rdLogic& reader) : ReaderPart(reader)
{
    // The job is looked up by the book's address, so another source may mean another job.
    connect(this, &Read3rdAction::sourceChanged, this, &Read3rdAction::findCacheBook);
    connect(&CacheBookService::shared(), &CacheBookService::changed, this, &Read3rdAction::findCacheBook);
}

void Read3rdAction::toNextPage() { turn(false); }

void Read3rdAction::toPrevPage() { turn(true); }

void Read3rdAction::turn(bool backwards)
{
    if (m_reader.flip.isAwaited(backwards ? -1 : 1))
        return;
    const auto page = m_reader.content.getCurData();
    // A chapter without pictures in a book of pictures is laid out as text.
    if (m_reader.isTextBook() || (page && page->columns))
        backwards ? m_reader.flip.prev(m_reader.place.wayOn(true)) : m_reader.flip.next(m_reader.place.wayOn(false));
    else if (page && page->isNormal() && page->fabric == BookFabric::content)
        emit scrollRequested(backwards);
    else
        turnChapter(backwards);
}

// Needs no check for the last chapter, because jump() drops an index that is out of range.
void Read3rdAction::toNextChapter()
{
    if (const auto page = m_reader.content.getCurData())
        start(toChapterAt(page->chIdx + 1, 0), QStringLiteral("turning to the next chapter"));
}

void Read3rdAction::toPrevChapter()
{
    if (const auto page = m_reader.content.getCurData())
        start(toChapterAt(page->chIdx - 1, 0), QStringLiteral("turning to the previous chapter"));
}

void Read3rdAction::turnChapter(bool backwards)
{
    const auto page = m_reader.content.getCurData();
    if (page && backwards)
        start(toChapterAt(page->chIdx - 1, kLastPage), QStringLiteral("turning back to a chapter"));
    else
        toNextChapter();
}

PageTask<> Read3rdAction::toChapterAt(qint64 index, std::optional<qint64> page)
{
    if (m_jump.isRunning())
        co_return;
    // Kept in a member, so that a call made meanwhile sees this jump running and drops its own.
    m_jump = jump(index, page);
    co_await m_jump;
}

PageTask<> Read3rdAction::jump(qint64 index, std::optional<qint64> page)
{
    const ChapterPtr chapter = m_reader.content.chapterAt(index);
    // Else an empty page would turn in, and the text follow.
    co_await m_reader.content.prepareChapter(index);
    // Preparing may have changed the list, so the place is looked up again. An index without a
    // chapter, such as a cover's, stays as it is.
    if (chapter)
        index = m_reader.content.indexOf(*chapter, index);
    const auto current = m_reader.content.getCurData();
    const qint64 total = m_reader.book()->totalChapterNum;
    const bool hasCovers = PrefsReadControl::cover();
    // With covers, -1 is the front one and the total is the back one: ten chapters allow -1 to 10,
    // and without covers 0 to 9.
    const bool isInside = hasCovers ? index >= -1 && index <= total : index >= 0 && index < total;
    const bool isSameChapter = current && index == current->chIdx;
    const bool isScrolled = isSameChapter && page && current->imageColumns;
    // Nothing is done when the target is already in view, and the current chapter without a page
    // counts as that. A given place in the current chapter of pictures is let through, since
    // pageIdx doesn't tell how far it is scrolled.
    if (!current || !isInside || (isSameChapter && !isScrolled && page.value_or(current->pageIdx) == current->pageIdx))
        co_return;
    // From chapter 5, page 3, jumps to chapter 4 or to page 1 of chapter 5 go backwards; one to
    // page 7 goes forwards.
    const bool backwards = index < current->chIdx || (isSameChapter && page && *page < current->pageIdx);
    const ReaderPageData target = m_reader.content.getPageData(index, page.value_or(0));
    // -1 stands for the chapter's end. Otherwise only pictures need a place to start at; for text,
    // `target` was already made for the page.
    const int start = page == kLastPage ? -1 : target.imageColumns ? int(page.value_or(0)) : 0;
    if (isScrolled)
        emit m_reader.flip.placeWanted(target.chUrl, start);
    else if (!co_await m_reader.flip.jump(target, backwards, start))
        m_reader.content.setTiles();
}

// Progress becomes a page only once the chapter is laid out, so it is fetched and paginated first.
// False means that there is no page to turn to or that it is already in view. True means that the
// turn was asked for; toChapterAt() still drops it while another jump runs.
PageTask<bool> Read3rdAction::toChapterAtProgress(qint64 index, double progress)
{
    const BookPtr book = m_reader.book();
    const ChapterPtr chapter = m_reader.content.chapterAt(index);
    if (!chapter)
        co_return false;
    chapter->index = index;
    co_await BookOnRead::api_getChapterContent(book, chapter);
    co_await BookOnRead::api_tryWeb(book, chapter);
    co_await m_reader.content.paginateChapter(chapter, index);
    // What was laid out as the site's list came is of no use.
    if (m_reader.content.pagesOf(*chapter).isEmpty())
        co_await m_reader.content.paginateChapter(chapter, index);
    const auto page = pageIdxAtProgress(m_reader.content.pagesOf(*chapter), progress);
    index = m_reader.content.indexOf(*chapter, index);
    const auto current = m_reader.content.getCurData();
    if (!page || !current || (index == current->chIdx && *page == current->pageIdx))
        co_return false;
    co_await toChapterAt(index, page);
    co_return true;
}

void Read3rdAction::toChapter(const QString& url) { start(goTo(url), QStringLiteral("turning to a chapter")); }

// Takes the address by value, as the coroutine may outlive the string that toChapter() got by
// reference.
PageTask<> Read3rdAction::goTo(QString url)
{
    const qint64 index = BookOnRead::placeOf(*m_reader.book(), url);
    const ChapterPtr chapter = m_reader.content.chapterAt(index);
    m_reader.panel.home();
    // The panel goes before the page turns.
    co_await sleepFor(300ms);
    if (chapter)
        co_await toChapterAt(m_reader.content.indexOf(*chapter, index), 0);
}

void Read3rdAction::toBookmark(const Bookmark& bookmark)
{
    // The bookmark is copied into the finder, which runs after waits, when the caller's own may be
    // gone.
    const auto find = [this, bookmark](const ReaderPages& pages) { return m_reader.bookmarks.pageOf(bookmark, pages); };
    start(goToPage(bookmark.chapterIndex, find), QStringLiteral("turning to a bookmark"));
}

void Read3rdAction::toFts(const FtsResult& hit, const QString& query)
{
    const qint64 index = BookOnRead::placeOf(*m_reader.book(), hit.url);
    const ChapterPtr chapter = m_reader.content.chapterAt(index);
    if (!chapter)
        return;
    const auto find = [=, this](const ReaderPages& pages) { return m_reader.fts.pageOf(hit, query, *chapter, pages); };
    start(goToPage(index, find), QStringLiteral("turning to words"));
}

// The finder needs pages that are laid out, so the chapter is fetched and paginated before the
// jump. If no pages come of that, the finder first gets an empty list, and is then handed to
// place.seek() with the chapter's address.
PageTask<> Read3rdAction::goToPage(qint64 index, PageFinder find)
{
    // The pages may be laid out anew when the panels are gone.
    m_reader.panel.home();
    ReaderPages pages;
    if (const ChapterPtr chapter = m_reader.content.chapterAt(index)) {
        chapter->index = index;
        co_await BookOnRead::api_getChapterContent(m_reader.book(), chapter, true);
        pages = co_await m_reader.content.paginateChapter(chapter, index);
        co_await toChapterAt(m_reader.content.indexOf(*chapter, index), find(pages));
        if (pages.isEmpty())
            m_reader.place.seek(chapter->url, find);
    } else {
        co_await toChapterAt(index, find(pages));
    }
}

void Read3rdAction::toggleBookmark() { m_reader.bookmarks.toggle(); }

QString Read3rdAction::loginPage() const
{
    const BookSourcePtr source = m_reader.bookSource;
    return source ? SourceExt::loginPage(source->bookSourceUrl, source->loginUrl) : QString();
}

bool Read3rdAction::hasWeb() const { return BookOnRead::isWeb(*m_reader.book()); }

bool Read3rdAction::hasInfo() { return routes::exists(infoRoute); }

bool Read3rdAction::hasBookDuration() { return routes::exists(durationRoute); }

bool Read3rdAction::canChangeSource() const
{
    const BookFormat* format = BookFormat::of(BookOnRead::family(*m_reader.book()));
    const auto page = format ? u"/mine/txtTocRule"_qs : u"/change"_qs;
    // A book without a format needs the route /change and a plain text one /mine/txtTocRule; other
    // formats need neither.
    return (format && !format->isPlainText) || routes::exists(page);
}

bool Read3rdAction::canCache() const { return m_reader.isTextBook(); }

bool Read3rdAction::isFileMissing() const { return reader::isFileMissing(*m_reader.book()); }

void Read3rdAction::changeSource() { startForUser(changeSourceTask(), u"book_changeSource"_qs); }

PageTask<> Read3rdAction::changeSourceTask()
{
    // Read before the wait, because the details screen is looked up by the address the book had
    // until now.
    const QString oldUrl = m_reader.book()->bookUrl;
    const BookPtr book = co_await BookOnRead::changeSource(m_reader.book());
    // The chapters of a file come by themselves.
    if (!book || book == m_reader.book())
        co_return;
    // The details from which the reader was opened would go on with the book that was left. The reader's own is never theirs.
    auto* info = Logic::find<BookInfoLogic>(oldUrl);
    if (info)
        info->show(book);
    m_reader.setBook(book);
}

void Read3rdAction::toLoginSource() { start(loginTask(), QStringLiteral("logging in to a source")); }

PageTask<> Read3rdAction::loginTask()
{
    const QString page = loginPage();
    if (page.isEmpty())
        co_return;
    const BookSourcePtr source = m_reader.bookSource;
    co_await openLogin(source, page, source->bookSourceName);
    // The current chapter is cleaned whatever it holds; askAgain() cleans just those that
    // RefusedText::isLast() picks.
    co_await m_reader.content.cleanChapter(m_reader.content.curChapter());
    co_await askAgain();
}

PageTask<> Read3rdAction::askAgain()
{
    // A copy of the list, as the book's own may change while a chapter is being cleaned.
    const QList<ChapterPtr> chapters = m_reader.book()->chapters;
    for (const ChapterPtr& chapter : chapters) {
        if (RefusedText::isLast(chapter->showContent()))
            co_await m_reader.content.cleanChapter(chapter);
    }
    m_reader.content.retry();
}

void Read3rdAction::cache(bool showDialog, bool showToast)
{
    startForUser(BookUtils::toggleCache(m_reader.book(), {}, showDialog, showToast), u"book_cache"_qs);
}

void Read3rdAction::findCacheBook()
{
    const CacheBookPtr job = CacheBookService::shared().getCacheBook(m_reader.book()->bookUrl);
    if (job == m_cacheBook)
        return;
    m_cacheBook = job;
    // Dropping the old notifiers ends their subscriptions, so a job that was left can't announce
    // changes here any more.
    m_cacheRuns = {};
    m_cacheGrows = {};
    if (job) {
        m_cacheRuns = job->isCaching.addNotifier([this] { emit cacheChanged(); });
        m_cacheGrows = job->progress.addNotifier([this] { emit cacheChanged(); });
    }
    // Sent without a job too, as the properties then fall back to false and 0.
    emit cacheChanged();
}

void Read3rdAction::toggleShelf()
{
    const BookPtr book = m_reader.book();
    // Chosen before the task starts, as the flag may change while it runs: a book on the shelf
    // gives shelf_shiftOut.
    const QString action = book->shelf ? u"shelf_shiftOut"_qs : u"shelf_shiftIn"_qs;
    startForUser(reader::toggleShelf(book), action);
}

void Read3rdAction::removeBook() { startForUser(removeTask(), u"common_delete"_qs); }

PageTask<> Read3rdAction::removeTask()
{
    // An empty list means that nothing was removed, and the reader stays open.
    const QStringList removed = co_await BookUtils::removeBooks({m_reader.book()}, true);
    if (!removed.isEmpty())
        m_reader.close();
}

void Read3rdAction::refreshCurrentPage(bool showDialog) { startForUser(refreshTask(showDialog), u"web_refresh"_qs); }

// A web book has its current chapter cleaned and asked for again, without a question even if
// showDialog is set. Any other book has its chapters renewed from its file, after the user agrees
// if showDialog is set.
PageTask<> Read3rdAction::refreshTask(bool showDialog)
{
    Read3rdContent& content = m_reader.content;
    const BookPtr book = m_reader.book();
    if (BookOnRead::isWeb(*book)) {
        // Read before cleaning and retrying, which may replace the state.
        const bool hasFailed = content.curPage().state == ReaderPageState::error;
        co_await content.cleanChapter(content.curChapter());
        content.retry();
        if (hasFailed)
            co_await BookOnRead::findMoved(book->bookUrl);
        co_return;
    }

    const Question question {Trans::tr("common_prompt"), Trans::tr("read_refreshTips"),
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("web_refresh")}}, false, false};
    // Answers count from 0, so 1 is the refresh button; any other answer leaves the book as it is.
    if (showDialog && co_await Screen::shared().ask(question) != 1)
        co_return;
    if (const auto file = co_await fileOf(book))
        co_await FileChapters::renew(book->bookUrl, file);
}

void Read3rdAction::chooseFile() { startForUser(chooseFileTask(), u"book_chooseFile"_qs); }

PageTask<> Read3rdAction::chooseFileTask()
{
    const auto file = co_await chooseMissingFile(m_reader.book());
    if (!file)
        co_return;
    co_await FileChapters::renew(m_reader.book()->bookUrl, file);
    // Makes QML read fileMissing and the other offers again after the file was chosen.
    emit sourceChanged();
}

void Read3rdAction::toWeb()
{
    if (hasWeb())
        start(webTask(), QStringLiteral("opening a chapter's page"));
}

PageTask<> Read3rdAction::webTask()
{
    const ChapterPtr chapter = m_reader.content.curChapter();
    co_await openPageFor(m_reader.bookSource,
        {{u"url"_qs, chapter->fullUrl()}, {u"title"_qs, chapter->showTitle()}, {u"transcode"_qs, u"true"_qs}});
    co_await askAgain();
}

void Read3rdAction::toBookInfo()
{
    start(Screen::shared().open(infoRoute, QVariant::fromValue(m_reader.book()), {{u"hasExtra"_qs, u"true"_qs}}),
        QStringLiteral("opening a book's details"));
}

void Read3rdAction::toMore() { start(Screen::shared().open(u"/mine/read_setting"_qs), QStringLiteral("opening the settings")); }

void Read3rdAction::toBookDuration()
{
    start(Screen::shared().open(durationRoute, QVariant::fromValue(m_reader.book())),
        QStringLiteral("opening a book's reading times"));
}

void Read3rdAction::toNextBook()
{
    // Closes what lies above the home screen, however many screens that is.
    Navigator::shared().closeUntil([](const Route& route) { return RouteName::path(route.name()) == u"/"; });
}

void Read3rdAction::hideNarrationButtons() { PrefsReadLayout::narrationButton.set(false); }

void Read3rdAction::toggleDarkMode()
{
    // Goes by what is shown now and sets a mode outright: dark gives light, anything else gives
    // dark.
    m_reader.theme.changeThemeMode(m_reader.theme.isDark() ? ThemeMode::light : ThemeMode::dark);
}

}
