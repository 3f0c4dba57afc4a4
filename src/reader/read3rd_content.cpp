#include "reader/read3rd_content.h"

#include "base/drawing_pool.h"
#include "base/enum_names.h"
#include "base/network_utils.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/same_chapter.h"
#include "books/simple_open_cc.h"
#include "books/stored_book_props.h"
#include "reader/pages/safe_html.h"
#include "rules/image_links.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/trans.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr qint64 kLongChapter = 50'000;
// Who turns to a chapter wants to see something happen.
constexpr auto kPatience = 300ms;
// Within so many chapters everything is kept.
constexpr qint64 kNear = 2;

// Laying out on one thread of its own keeps its fonts in memory.
QThreadPool& layoutPool()
{
    static QThreadPool& pool = []() -> QThreadPool& {
        QThreadPool& pool = newDrawingPool(1);
        pool.setExpiryTimeout(-1);
        return pool;
    }();
    return pool;
}

ReaderPageData pageOf(const ChapterFields& chapter, qint64 index, qint64 total)
{
    ReaderPageData page;
    page.chUrl = chapter.url;
    page.chTitle = chapter.title;
    page.chIdx = index;
    page.chTotal = total;
    return page;
}

// The columns as pages, each with all its places filled, if need be with nothing.
ReaderPages pagesOfColumns(const QList<TextColumn>& columns, const ReaderPageData& like, int perPage, qint64 total)
{
    ReaderPages pages;
    const qint64 count = (columns.size() + perPage - 1) / perPage;
    for (qint64 i = 0; i < count; ++i) {
        QList<TextColumn> own = columns.mid(i * perPage, perPage);
        own.resize(perPage);
        ReaderPageData page = like;
        page.pageIdx = i;
        page.pageTotal = count;
        page.total = total;
        for (const TextColumn& column : own) {
            if (column.isEmpty())
                continue;
            if (page.end == 0)
                page.start = column.first().range.start;
            page.end = column.last().range.end;
        }
        page.columns = std::make_shared<const QList<TextColumn>>(own);
        pages.append(page);
    }
    // The break behind the last paragraph belongs to the last page.
    if (!pages.isEmpty())
        pages.last().end = total;
    return pages;
}

// Whether the page is one of these, and not only of the same number.
bool isOneOf(const ReaderPageData& page, const ReaderPages& pages)
{
    return page.pageIdx < pages.size() && pages[page.pageIdx].columns == page.columns;
}

}

Read3rdContent::Read3rdContent(const Logic& screen, const BookPtr& book, FlipController& flip, const Read3rdTheme& theme,
    const Read3rdFrame& frame, Read3rdPlace& place)
    : m_screen(screen)
    , m_book(book)
    , m_flip(flip)
    , m_theme(theme)
    , m_frame(frame)
    , m_place(place)
{
    connect(&m_flip, &FlipController::pageChanged, this, &Read3rdContent::onPageChanged);
    connect(&m_flip, &FlipController::scrollingChanged, this, [this](bool isMoving) {
        if (isMoving || hasEnded())
            return;
        setTiles();
        save();
    });
    connect(&m_place, &Read3rdPlace::moved, this, &Read3rdContent::save);
}

// --- Chapters

ChapterPtr Read3rdContent::chapterAt(qint64 index) const
{
    return m_book->chapters.value(index >= 0 ? index : m_book->chapters.size());
}

ChapterPtr Read3rdContent::curChapter() const
{
    const ChapterPtr chapter = chapterAt(m_curPage.chIdx);
    return chapter ? chapter : std::make_shared<Chapter>();
}

qint64 Read3rdContent::indexOf(const QString& url, qint64 known) const
{
    const ChapterPtr there = chapterAt(known);
    const qint64 index = url.isEmpty() || (there && there->url == url) ? -1 : BookOnRead::placeOf(*m_book, url);
    return index >= 0 ? index : known;
}

qint64 Read3rdContent::indexOf(const Chapter& chapter, qint64 known)
{
    followAddresses();
    return indexOf(chapter.url, known);
}

void Read3rdContent::syncChapterCount()
{
    const BookPtr book = m_book;
    if (!book->chapters.isEmpty() && !isAwaited())
        book->totalChapterNum = book->chapters.size();
}

// While pages of the list are still to come, the reader's chapter may be on one of them: that isn't the book's end.
bool Read3rdContent::isAwaited() const
{
    const BookPtr book = m_book;
    const bool isLoading = book->chaptersTask || book->chapters.isEmpty();
    return isLoading && book->durChapterIndex >= book->chapters.size() && m_curPage.fabric != BookFabric::backCover;
}

void Read3rdContent::onToc()
{
    syncChapterCount();
    m_failed.remove(QString());
    // In a file the address may be another chapter's by now. Its first load has found the place.
    const auto found = BookOnRead::isWeb(*m_book) ? std::nullopt : BookProps::place(*m_book);
    if (found && found->chapterUrl != m_place.chapter())
        m_place.restore(*found);
    followAddresses();
    setTiles();
}

void Read3rdContent::showAnew(const BookProps::Place& place)
{
    m_chapters = m_book->chapters;
    // The new chapters may have the addresses of other ones.
    m_pages.clear();
    m_oldPages.clear();
    m_place.restore(place);
    rePaginate();
    retry();
    save();
}

// Some sites number their chapters: a new one gets the address that the next one had.
bool Read3rdContent::takeAddresses()
{
    if (m_chapters == m_book->chapters)
        return false;
    const QList<ChapterPtr> before = std::exchange(m_chapters, m_book->chapters);
    QHash<QString, QString> urls;
    for (const auto& [now, former] : formerPlaces(before, m_chapters).asKeyValueRange()) {
        if (m_chapters[now]->url == before[former]->url)
            continue;
        urls[before[former]->url] = m_chapters[now]->url;
        // Somebody may be waiting for its text.
        before[former]->url = m_chapters[now]->url;
    }
    if (urls.isEmpty())
        return false;
    for (int place = -2; place <= 2; ++place) {
        if (auto page = m_flip.tileAt(place)) {
            page->chUrl = urls.value(page->chUrl, page->chUrl);
            m_flip.setTileAt(place, *page);
        }
    }
    m_place.readdress(urls);
    m_pages.clear();
    m_oldPages.clear();
    m_failed.clear();
    emit readdressed(urls);
    return true;
}

void Read3rdContent::followAddresses()
{
    if (takeAddresses())
        rePaginate();
}

void Read3rdContent::dropTocWait()
{
    if (m_tocLoad)
        m_tocLoad->resolve();
    m_tocLoad.reset();
}

// Loads the table of contents until it reaches that far, or the wait takes too long.
PageTask<> Read3rdContent::loadToc(qint64 index)
{
    const auto isThere = [this, index] {
        const QList<ChapterPtr>& chapters = m_book->chapters;
        return !chapters.isEmpty() && index < chapters.size();
    };
    syncChapterCount();
    if (isThere())
        co_return;
    if (m_tocLoad && !m_tocLoad->isDone()) {
        const Deferred<> load = *m_tocLoad;
        co_await load;
        if (isThere())
            co_return;
    }

    const Deferred<> loaded;
    m_tocLoad = loaded;
    const BookPtr book = m_book;
    const Subscription toc = BookOnRead::onToc([=](const QString& bookUrl) {
        if (bookUrl == book->bookUrl && isThere())
            loaded.resolve();
    });
    const auto load = [](BookPtr book, Deferred<> loaded) -> Task<> {
        try {
            co_await BookOnRead::api_getChapters(book);
        } catch (...) {
            qWarning().noquote() << "_getChapters failed:" << currentErrorText();
        }
        loaded.resolve();
    };
    start(load(book, loaded), QStringLiteral("loading a table of contents"));
    TimeLimit limit([loaded] {
        qWarning() << "_getChapters wait timeout";
        loaded.resolve();
    });
    limit.start(15s);
    co_await loaded;
    syncChapterCount();
}

// The first that the reader is about to see.
std::optional<qint64> Read3rdContent::missingChapter() const
{
    if (!m_theme.isReady() || m_flip.size().isEmpty())
        return {};
    for (const auto& [place, page] : tilesAround(currentPage())) {
        // What lies beyond the chapters, covers or nothing, is as it will be.
        const bool isDone = page.isNormal() && (page.chUrl.isEmpty() || m_pages.contains(page.chUrl));
        if (!isDone && !m_failed.contains(page.chUrl))
            return page.chIdx;
    }
    return {};
}

PageTask<> Read3rdContent::loadMissing()
{
    while (const auto index = missingChapter()) {
        m_loadingChapter = index;
        const BookPtr book = m_book;
        // Another one may stand there when its load ends.
        ChapterPtr chapter;
        try {
            co_await loadToc(*index);
            chapter = chapterAt(*index);
            if (chapter)
                co_await loadChapter(chapter, *index);
        } catch (...) {
            qWarning().noquote().nospace() << "paginate(" << *index << ") failed: " << currentErrorText();
        }
        const QString url = chapter ? chapter->url : QString();
        // The reader may have gone on with the library's newer copy meanwhile: nothing of that one has failed.
        if (book == m_book && !m_pages.contains(url))
            m_failed.insert(url);
        showTiles();
    }
    m_loadingChapter.reset();
}

PageTask<> Read3rdContent::loadChapter(ChapterPtr chapter, qint64 index)
{
    const BookPtr book = m_book;
    const auto isInView = [&] {
        const ChapterPtr current = chapterAt(book->durChapterIndex);
        return current && current->url == chapter->url;
    };
    chapter->index = index;
    try {
        co_await withTimeout(BookOnRead::api_getChapterContent(book, chapter), 30s);
    } catch (const TimeoutError&) {
        qWarning().nospace() << "api_getChapterContent(" << index << ") timeout";
        // A chapter beside it doesn't cancel what the chapter in view waits for.
        if (!isInView())
            co_return;
        BookOnRead::resetNetwork(*book);
        emit waitEnded();
    }
    // Nobody waits for the chapters beside it yet.
    if (isInView())
        co_await withTimeout(BookOnRead::api_tryWeb(book, chapter), 60s);
    if (isTooLong(*chapter)) {
        if (isInView() && !m_asked) {
            m_asked = chapter->url;
            emit lengthAsked(chapter->url, chapter->showContent().size());
        }
        co_return;
    }

    // The words of the place may have been kept in the other script.
    co_await SimpleOpenCC::init();
    const ReaderPages pages = co_await paginateChapter(chapter, index);
    if (pages.isEmpty())
        co_return;
    emit waitEnded();
    if (PrefsOther::lastRead().isEmpty())
        PrefsOther::lastRead.set(book->bookUrl);
    if (!isInView())
        co_return;
    m_place.findWords(chapter->url, [&] { return textOf(*chapter); });
    if (m_place.pendingProgress) {
        const auto page = pageIdxAtProgress(pages, *std::exchange(m_place.pendingProgress, {}));
        m_place.set(chapter->url, pages[page.value_or(0)].start);
    }
}

PageTask<> Read3rdContent::prepareChapter(qint64 index)
{
    const ChapterPtr chapter = chapterAt(index);
    if (!chapter || m_pages.contains(chapter->url))
        co_return;
    chapter->index = index;
    try {
        co_await withTimeout(BookOnRead::api_getChapterContent(m_book, chapter), kPatience);
    } catch (...) {
        // The chapter's page waits for the text, or says what is wrong.
        co_return;
    }
    if (!isTooLong(*chapter))
        co_await paginateChapter(chapter, index);
}

bool Read3rdContent::isTooLong(const Chapter& chapter) const
{
    // Addresses of pictures aren't laid out, however long they are.
    return m_book->type != BookType::comic && chapter.showContent().size() > kLongChapter && !m_accepted.contains(chapter.url);
}

void Read3rdContent::answerLength(const QString& chapter, bool isAccepted)
{
    if (isAccepted) {
        m_accepted.insert(chapter);
        m_failed.remove(chapter);
    }
    m_asked.reset();
    setTiles();
}

const QList<ReaderLine>& Read3rdContent::splitChapter(Chapter& chapter)
{
    QList<ReaderLine>& lines = m_lines[chapter.url];
    if (lines.isEmpty())
        lines = ReaderUtils::generateLines(chapter.showTitle(), chapter.showContent(), PrefsReadLayout::highlightTalk());
    return lines;
}

PageTask<ReaderPages> Read3rdContent::textPages(ChapterPtr chapter, qint64 index)
{
    const PageStyle style = m_theme.pageStyle();
    ReaderPageData like = pageOf(*chapter, index, m_book->chapters.size());
    like.columnSize = m_frame.columnSize();
    if (like.columnSize.width() <= 0 || like.columnSize.height() <= 0)
        co_return ReaderPages();
    const auto layOut = [=, title = chapter->showTitle(), text = chapter->showContent(), talks = PrefsReadLayout::highlightTalk(),
                            splitsTitle = PrefsReadLayout::splitChTitle(), perPage = m_frame.columns()] {
        const QList<ReaderLine> lines = ReaderUtils::generateLines(title, text, talks, splitsTitle);
        const QList<TextColumn> columns = ReaderUtils::paginate(lines, style, like.columnSize);
        const qint64 total = lines.isEmpty() ? 0 : lines.last().range.end;
        return std::pair(lines, pagesOfColumns(columns, like, perPage, total));
    };
    const int generation = m_generation;
    const auto [lines, pages] = co_await runOnPool(layOut, &layoutPool());
    if (generation == m_generation)
        m_lines[chapter->url] = lines;
    if (m_book->type == BookType::novel)
        chapter->textLength = lines.isEmpty() ? 0 : lines.last().range.end;
    co_return ReaderPages(pages);
}

PageTask<ReaderPages> Read3rdContent::paginateChapter(ChapterPtr chapter, qint64 index)
{
    if (const ReaderPages known = m_pages.value(chapter->url); !known.isEmpty() || chapter->showContent().isEmpty())
        co_return ReaderPages(known);
    const int generation = m_generation;
    ReaderPages pages;
    if (m_book->type != BookType::novel) {
        chapter->textLength
            = std::max(chapter->textLength, qint64(chapter->showTitle().size() + chapter->showContent().size() + 1));
        ReaderPageData page = pageOf(*chapter, index, m_book->chapters.size());
        if (m_book->type == BookType::comic) {
            const auto images = std::make_shared<QList<ReaderImage>>();
            const BookSourcePtr source = co_await BookProps::getBookSource(m_book);
            const QString address = NetworkUtils::getAbsoluteURL(m_book->bookUrl, chapter->url, false);
            const MediaHeaders headers = co_await MediaHeaders::of(source, address);
            const auto links = [text = chapter->showContent(), page = chapter->url, headers] {
                return StringExt::extractImageUrls(text, page, headers);
            };
            for (const auto& [url, headers] : co_await runOnPool(links))
                images->append({url, {headers.begin(), headers.end()}});
            page.imageColumns = images;
            if (!images->isEmpty())
                pages.append(page);
        } else {
            const QString address = NetworkUtils::getAbsoluteURL(m_book->bookUrl, chapter->url, false);
            const QString shown = co_await runOnPool([text = chapter->showContent(), address, label = Trans::tr("tts_play")] {
                return SafeHtml::from(text, address, label);
            });
            page.htmlColumns = std::make_shared<const QStringList>(QStringList {shown});
            pages.append(page);
        }
    }
    if (pages.isEmpty())
        pages = co_await textPages(chapter, index);
    // The layout may have changed meanwhile.
    if (generation != m_generation)
        co_return ReaderPages();
    if (!pages.isEmpty())
        m_pages[chapter->url] = pages;
    co_return ReaderPages(pages);
}

PageTask<> Read3rdContent::cleanChapter(ChapterPtr chapter)
{
    if (chapter->url == m_place.chapter())
        m_place.rememberWords();
    m_lines.remove(chapter->url);
    m_pages.remove(chapter->url);
    m_oldPages.remove(chapter->url);
    co_await ChapterOnRead::clearCache(chapter);
}

void Read3rdContent::retry()
{
    m_failed.clear();
    setTiles();
}

void Read3rdContent::rePaginate()
{
    m_place.hold();
    ++m_generation;
    m_loadingChapter.reset();
    m_lines.clear();
    // While a page moves, those of its own layout come next.
    if (const auto shown = getCurData(); shown && m_flip.isMoving() && isOneOf(*shown, m_oldPages.value(shown->chUrl)))
        m_pages.remove(shown->chUrl);
    m_oldPages.insert(std::exchange(m_pages, {}));
    setTiles();
}

// What was left behind is loaded again when the reader comes back.
void Read3rdContent::forgetFarChapters()
{
    const qint64 current = m_book->durChapterIndex;
    QSet<QString> near;
    for (qint64 index = current - kNear; index <= current + kNear; ++index) {
        if (const ChapterPtr chapter = chapterAt(index))
            near.insert(chapter->url);
    }
    const auto isFar = [&](const auto& entry) { return !near.contains(entry.key()); };
    m_lines.removeIf(isFar);
    m_pages.removeIf(isFar);
    m_oldPages.removeIf(isFar);
}

// --- The places

ReaderPages Read3rdContent::shownPages(const QString& chapter) const
{
    const ReaderPages pages = m_pages.value(chapter);
    return pages.isEmpty() ? m_oldPages.value(chapter) : pages;
}

ReaderPageData Read3rdContent::getPageData(qint64 index, qint64 page) const
{
    const qint64 total = m_book->totalChapterNum;
    const bool hasCovers = PrefsReadControl::cover();
    ReaderPageData data;
    data.chIdx = index;
    data.chTotal = std::max<qint64>(total, 1);
    if (total > 0 && (index < 0 || index >= total)) {
        data.chIdx = index < 0 ? -1 : data.chTotal;
        if (hasCovers)
            data.fabric = index < 0 ? BookFabric::cover : BookFabric::backCover;
        return data;
    }
    if (const ChapterPtr chapter = total > 0 ? chapterAt(index) : nullptr) {
        if (const ReaderPages pages = shownPages(chapter->url); !pages.isEmpty()) {
            ReaderPageData known = pages[std::clamp<qint64>(page, 0, pages.size() - 1)];
            known.chIdx = index;
            known.chTotal = data.chTotal;
            return known;
        }
        data.chUrl = chapter->url;
        data.chTitle = chapter->title;
    }
    data.state = ReaderPageState::loading;
    data.wantedPage = page;
    return data;
}

ReaderPageData Read3rdContent::getPageDataAround(const ReaderPageData& page, bool backwards) const
{
    const qint64 next = page.pageIdx + (backwards ? -1 : 1);
    if (!page.isNormal() || page.fabric != BookFabric::content || next < 0 || next >= page.pageTotal)
        return backwards ? getPageData(page.chIdx - 1, kLastPage) : getPageData(page.chIdx + 1, 0);
    // The next page is one of the same layout, although a newer one may be there.
    const ReaderPages old = m_oldPages.value(page.chUrl);
    if (!isOneOf(page, old))
        return getPageData(page.chIdx, next);
    ReaderPageData known = old[next];
    known.chIdx = page.chIdx;
    known.chTotal = page.chTotal;
    return known;
}

QList<Read3rdContent::Tile> Read3rdContent::tilesAround(const ReaderPageData& page) const
{
    const ReaderPageData before = getPageDataAround(page, true), after = getPageDataAround(page, false);
    return {{0, page}, {-1, before}, {-2, getPageDataAround(before, true)}, {1, after}, {2, getPageDataAround(after, false)}};
}

// How many pages follow on that side, at most 2. Nothing lies beyond the covers.
int Read3rdContent::reachFrom(const ReaderPageData& page, bool backwards) const
{
    const qint64 total = m_book->totalChapterNum;
    const bool hasCovers = PrefsReadControl::cover();
    ReaderPageData last = page;
    for (int count = 0; count < 2; ++count) {
        const bool isEnd = backwards ? last.fabric == BookFabric::cover : last.fabric == BookFabric::backCover;
        const ReaderPageData next = getPageDataAround(last, backwards);
        const bool isInside = next.chIdx >= 0 && next.chIdx < total;
        if (total <= 0 || isEnd || (!isInside && !hasCovers))
            return count;
        last = next;
    }
    return 2;
}

ReaderPageData Read3rdContent::currentPage() const
{
    const BookPtr book = m_book;
    const ChapterPtr chapter = chapterAt(book->durChapterIndex);
    const auto exact = chapter ? m_place.pageIn(shownPages(chapter->url)) : std::nullopt;
    ReaderPageData page = getPageData(book->durChapterIndex, exact.value_or(book->durChapterPos));
    if (!page.isNormal() && m_failed.contains(page.chUrl) && m_asked != page.chUrl)
        page.state = ReaderPageState::error;
    return page;
}

void Read3rdContent::setTiles()
{
    showTiles();
    // What the reader is about to see comes before what was wanted until now.
    const auto missing = missingChapter();
    if (missing && !(m_loading.isRunning() && missing == m_loadingChapter))
        m_loading.now();
}

void Read3rdContent::showTiles()
{
    const BookPtr book = m_book;
    followAddresses();
    if (!PrefsReadControl::cover()) {
        const qint64 last = book->totalChapterNum > 0 ? book->totalChapterNum - 1 : book->durChapterIndex;
        book->durChapterIndex = std::max<qint64>(std::min(book->durChapterIndex, last), 0);
    }
    const auto shown = getCurData();
    // A page that moves stays as it is, and so do those around it. Pages that move by themselves never rest.
    const bool isHeld = shown && m_flip.isMoving() && !m_flip.isAutoReading();
    if (!isHeld) {
        m_place.hold();
        m_place.findSought(m_pages.value(m_place.chapter()));
    }
    ReaderPageData page = isHeld ? *shown : currentPage();
    page.chIdx = indexOf(page.chUrl, page.chIdx);
    if (!isHeld) {
        m_place.follow(page);
        if (page.isNormal())
            book->durChapterPos = page.pageIdx;
    }
    for (const auto& [place, data] : tilesAround(page))
        m_flip.setTileAt(place, data);
    m_flip.setReach(reachFrom(page, true), reachFrom(page, false));
    setCurPage(page);
    if (isHeld)
        return;

    const bool isNew = page.columns && (!shown || shown->columns != page.columns);
    if (isNew && m_flip.scrolls())
        m_place.scrollTo(page);
    const bool isSameChapter = shown && shown->chUrl == page.chUrl;
    if (isNew && isSameChapter && (m_flip.scrolls() || page.end > shown->end))
        m_flip.delayTurns();
    // The page's number may be new.
    if (page.isNormal())
        save();
    // The chapters around aren't loaded before the one in view is there: it would have to wait for them.
    if (page.isNormal() && std::exchange(m_preloadedAt, page.chIdx) != page.chIdx) {
        forgetFarChapters();
        start(BookOnRead::preloadAt(book, page.chIdx), QStringLiteral("loading chapters ahead"));
    }
}

void Read3rdContent::onPageChanged()
{
    if (hasEnded())
        return;
    // The page that has turned in is one of the list before.
    const bool isReaddressed = takeAddresses();
    const auto page = getCurData();
    if (!page)
        return;
    const BookPtr book = m_book;
    const qint64 index = indexOf(page->chUrl, page->chIdx);
    // A new list would lead back to the former one's name. Turned to before the list was there, the chapter has none yet.
    if (std::exchange(book->durChapterIndex, index) != index) {
        const ChapterPtr chapter = chapterAt(index);
        book->durChapterTitle = chapter ? chapter->title : QString();
    }
    book->durChapterPos = page->isNormal() ? page->pageIdx : page->wantedPage;
    m_place.follow(*page);
    m_place.pendingProgress.reset();
    // What went wrong may have passed.
    m_failed.remove(page->chUrl);
    if (isReaddressed)
        rePaginate();
    else
        setTiles();
}

void Read3rdContent::setCurPage(const ReaderPageData& page)
{
    if (page == m_curPage)
        return;
    m_curPage = page;
    emit pageChanged();
    // Whether the movement ends there or not.
    const bool isLast = page.isNormal() && page.fabric == BookFabric::content && page.pageIdx >= page.pageTotal - 1;
    const ChapterPtr chapter = isLast ? chapterAt(page.chIdx) : nullptr;
    if (chapter && chapter->isRead < 1)
        start(Dbm::chapter().read(chapter), QStringLiteral("marking a chapter as read"));
}

void Read3rdContent::save()
{
    if (!m_place.isStored())
        start(read(), QStringLiteral("saving the position"));
}

// The screen may be gone after the first wait.
Task<> Read3rdContent::read()
{
    // The library knows its title, which finds it where the list has other numbers.
    if (isAwaited()) {
        m_place.putOff();
        co_return;
    }
    co_await m_place.store();
    start(BookUtils::exportReadRecord(), QStringLiteral("exporting reading positions"));
}

}
