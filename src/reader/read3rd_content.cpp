#include "reader/read3rd_content.h"

#include "base/enum_names.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/same_words.h"
#include "reader/reader3rd_logic.h"
#include "rules/image_links.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr qint64 kLongChapter = 50'000;
constexpr qint64 kAskAgainAfter = 5'000;

// Laying out on one thread of its own keeps its fonts in memory.
QThreadPool& layoutPool()
{
    static QThreadPool* const pool = [] {
        auto* pool = new QThreadPool;
        pool->setMaxThreadCount(1);
        pool->setExpiryTimeout(-1);
        return pool;
    }();
    return *pool;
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

}

Read3rdContent::Read3rdContent(Reader3rdLogic& reader) : ReaderPart(reader), m_flip(reader.flip)
{
    connect(&m_flip, &FlipController::pageChanged, this, &Read3rdContent::onPageChanged);
}

ChapterPtr Read3rdContent::chapterAt(qint64 index) const
{
    return m_reader.book()->chapters.value(index >= 0 ? index : m_reader.book()->chapters.size());
}

ChapterPtr Read3rdContent::curChapter() const
{
    const ChapterPtr chapter = chapterAt(m_reader.curPage().chIdx);
    return chapter ? chapter : std::make_shared<Chapter>();
}

bool Read3rdContent::isCover(qint64 index) const
{
    return PrefsReadControl::cover() && (index == -1 || index == m_reader.book()->totalChapterNum);
}

void Read3rdContent::syncChapterCount()
{
    const BookPtr book = m_reader.book();
    if (!book->chapters.isEmpty())
        book->totalChapterNum = book->chapters.size();
}

void Read3rdContent::dropTocWait()
{
    if (m_tocLoad)
        m_tocLoad->resolve();
    m_tocLoad.reset();
}

// Until the table of contents reaches that far, or the wait takes too long.
PageTask<> Read3rdContent::loadToc(qint64 index)
{
    const auto isThere = [this, index] { return index < m_reader.book()->chapters.size(); };
    syncChapterCount();
    if (!m_reader.book()->chapters.isEmpty() && isThere())
        co_return;
    if (m_tocLoad && !m_tocLoad->isDone()) {
        const Deferred<> load = *m_tocLoad;
        co_await load;
        if (isThere())
            co_return;
    }

    const Deferred<> loaded;
    m_tocLoad = loaded;
    const BookPtr book = m_reader.book();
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
    QTimer::singleShot(15s, this, [loaded] {
        if (!loaded.isDone())
            qWarning() << "_getChapters wait timeout";
        loaded.resolve();
    });
    co_await loaded;
    syncChapterCount();
}

PageTask<> Read3rdContent::paginate(qint64 index)
{
    const int generation = m_generation;
    // Another book or layout loads its chapters itself, and so does the first size of the window.
    const auto isAwaited = [=, this] {
        return generation == m_generation && !m_flip.size().isEmpty() && index == m_reader.book()->durChapterIndex
            && !isCover(index);
    };
    // What went wrong may have passed.
    if (!co_await tryChapter(index) && isAwaited())
        co_await tryChapter(index);
    if (!isAwaited())
        co_return;
    const ChapterPtr chapter = chapterAt(index);
    if (!chapter || pagesOf(*chapter).isEmpty())
        setErrorTile(index);
}

// False when something failed that shouldn't. A text that is long in coming doesn't hold up other chapters.
PageTask<bool> Read3rdContent::tryChapter(qint64 index)
{
    try {
        const ChapterPtr chapter = co_await loadChapter(index);
        if (chapter) {
            const auto turn = co_await m_paginations.turn();
            co_await layOutChapter(chapter, index);
        }
        co_return true;
    } catch (...) {
        qWarning().noquote().nospace() << "paginate(" << index << ") failed: " << currentErrorText();
    }
    co_return false;
}

// Null when there is nothing to lay out.
PageTask<ChapterPtr> Read3rdContent::loadChapter(qint64 index)
{
    co_await loadToc(index);
    const BookPtr book = m_reader.book();
    if (isCover(index) && !book->chapters.isEmpty()) {
        if (index == book->durChapterIndex)
            start(setTiles(), QStringLiteral("showing a cover"));
        co_return ChapterPtr();
    }
    const ChapterPtr chapter = chapterAt(index);
    if (!chapter) {
        setErrorTile(index);
        co_return ChapterPtr();
    }
    chapter->index = index;

    try {
        co_await withTimeout(BookOnRead::api_getChapterContent(book, chapter), 30s);
    } catch (const TimeoutError&) {
        qWarning().nospace() << "api_getChapterContent(" << index << ") timeout";
        // One beside it doesn't cancel what the chapter in view waits for.
        if (book != m_reader.book() || index != book->durChapterIndex)
            co_return ChapterPtr();
        BookOnRead::resetNetwork(*book);
        m_reader.m_longLoadTimer.stop();
        setErrorTile(index);
        co_return ChapterPtr();
    }
    if (book != m_reader.book())
        co_return ChapterPtr();
    if (!chapter->showContent().isEmpty())
        co_return ChapterPtr(chapter);
    setErrorTile(index);
    co_return ChapterPtr();
}

PageTask<> Read3rdContent::layOutChapter(ChapterPtr chapter, qint64 index)
{
    const BookPtr book = m_reader.book();
    const qint64 length = chapter->showContent().size();
    // One that was accepted isn't asked about again, neither when it was wanted twice nor for another layout.
    if (length > kLongChapter && m_acceptedChapter != chapter->url) {
        if (!co_await acceptsLength(index, length))
            co_return setErrorTile(index);
        m_acceptedChapter = chapter->url;
    }

    const ReaderPages pages = co_await paginateChapter(chapter, index);
    if (book != m_reader.book() || pages.isEmpty())
        co_return;
    m_reader.m_longLoadTimer.stop();
    if (PrefsOther::lastRead().isEmpty())
        PrefsOther::lastRead.set(book->bookUrl);
    if (index != book->durChapterIndex)
        co_return;
    if (m_anchor && m_anchor->chapterUrl == chapter->url && !m_oldText.isEmpty())
        m_anchor->start
            = placeOfWords(std::exchange(m_oldText, {}), m_anchor->start, ReaderUtils::textOfLines(splitChapter(*chapter)));
    book->durChapterPos = wantedPage(pages, *chapter);
    // It waits for paginations itself.
    start(setTiles(), QStringLiteral("showing a chapter"));
}

// Asks the user about a chapter that takes long to lay out; one beside the current one stays as it is.
PageTask<bool> Read3rdContent::acceptsLength(qint64 index, qint64 length)
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    if (index != m_reader.book()->durChapterIndex || now - m_overlengthAskedAt < kAskAgainAfter)
        co_return false;
    m_overlengthAskedAt = now;
    co_return co_await m_reader.events.overlengthDialog(length);
}

qint64 Read3rdContent::wantedPage(const ReaderPages& pages, const Chapter& chapter) const
{
    const auto pageAt = [&](qint64 offset) {
        const auto later = std::ranges::upper_bound(pages, offset, {}, &ReaderPageData::start);
        return std::max<qint64>(later - pages.begin() - 1, 0);
    };
    if (m_reader.pendingProgress) {
        const qint64 page
            = m_reader.action.pageIdxAtProgress(chapter, *m_reader.pendingProgress).value_or(m_reader.book()->durChapterPos);
        m_reader.pendingProgress.reset();
        return page;
    }
    if (m_anchor && m_anchor->chapterUrl == chapter.url)
        return pageAt(m_anchor->start);
    return std::min<qint64>(m_reader.book()->durChapterPos, pages.size() - 1);
}

const QList<ReaderLine>& Read3rdContent::splitChapter(Chapter& chapter)
{
    QList<ReaderLine>& lines = m_lines[chapter.url];
    if (lines.size() <= 2)
        lines = ReaderUtils::generateLines(chapter.showTitle(), chapter.showContent(), PrefsReadLayout::highlightTalk());
    if (m_reader.isTextBook())
        chapter.textLength = lines.isEmpty() ? 0 : lines.last().range.end;
    return lines;
}

PageTask<ReaderPages> Read3rdContent::textPages(ChapterPtr chapter, qint64 index)
{
    const QSizeF size = m_reader.frame.calcContentSize();
    const PageStyle style = m_reader.theme.pageStyle();
    const QSizeF column = style.columnSize(size);
    if (m_flip.size().isEmpty() || column.width() <= 0 || column.height() <= 0)
        co_return ReaderPages();
    const QList<ReaderLine> lines = splitChapter(*chapter);
    const auto columns = co_await runOnPool([=] { return ReaderUtils::paginate(lines, style, column); }, &layoutPool());
    ReaderPageData like = pageOf(*chapter, index, m_reader.book()->chapters.size());
    like.columnSize = column;
    co_return pagesOfColumns(columns, like, style.columns(size), lines.isEmpty() ? 0 : lines.last().range.end);
}

PageTask<ReaderPages> Read3rdContent::paginateChapter(ChapterPtr chapter, qint64 index)
{
    if (const ReaderPages known = m_pages.value(chapter->url); !known.isEmpty() || chapter->showContent().isEmpty())
        co_return ReaderPages(known);
    const int generation = m_generation;
    ReaderPages pages;
    if (!m_reader.isTextBook()) {
        chapter->textLength
            = std::max(chapter->textLength, qint64(chapter->showTitle().size() + chapter->showContent().size() + 1));
        ReaderPageData page = pageOf(*chapter, index, m_reader.book()->chapters.size());
        if (m_reader.book()->type == BookType::comic) {
            const auto images = std::make_shared<QList<ReaderImage>>();
            for (const auto& [url, headers] : co_await runOnPool(
                     [text = chapter->showContent(), page = chapter->url] { return StringExt::extractImageUrls(text, page); }))
                images->append({url, {headers.begin(), headers.end()}});
            page.imageColumns = images;
            if (!images->isEmpty())
                pages.append(page);
        } else {
            page.htmlColumns = std::make_shared<const QStringList>(QStringList {chapter->showContent()});
            pages.append(page);
        }
    }
    if (pages.isEmpty())
        pages = co_await textPages(chapter, index);
    // The layout may have changed meanwhile.
    if (generation != m_generation)
        co_return ReaderPages();
    m_pages[chapter->url] = pages;
    m_oldPages.remove(chapter->url);
    co_return ReaderPages(pages);
}

void Read3rdContent::renumber()
{
    const BookPtr book = m_reader.book();
    const qint64 place = BookOnRead::placeOf(*book, m_reader.curPage().chUrl);
    if (place < 0 || place == m_reader.curPage().chIdx)
        return;
    QHash<QString, qint64> places;
    for (qsizetype i = 0; i < book->chapters.size(); ++i)
        places[book->chapters[i]->url] = i;
    for (auto* layouts : {&m_pages, &m_oldPages}) {
        for (auto pages = layouts->begin(); pages != layouts->end(); ++pages) {
            for (ReaderPageData& each : *pages)
                each.chIdx = places.value(pages.key(), each.chIdx);
        }
    }
    book->durChapterIndex = place;
    start(setTiles(), QStringLiteral("showing a chapter in another place"));
}

void Read3rdContent::cleanPagination(bool cleanTiles)
{
    m_lines.clear();
    if (cleanTiles) {
        m_oldPages.clear();
        m_preloadedAt.reset();
        m_anchor.reset();
        m_oldText.clear();
        m_flip.clearTiles();
    } else {
        m_oldPages.insert(m_pages);
    }
    m_pages.clear();
}

std::optional<BookProps::Place> Read3rdContent::currentPlace() const
{
    const auto page = getCurData();
    if (!page || !page->isNormal() || !page->columns)
        return std::nullopt;
    return m_anchor.value_or(BookProps::Place {page->chUrl, page->start});
}

void Read3rdContent::rememberWords()
{
    const auto place = currentPlace();
    // Another change may follow before the new text is there.
    if (!place || !m_oldText.isEmpty())
        return;
    m_anchor = place;
    m_oldText = ReaderUtils::textOfLines(m_lines.value(place->chapterUrl));
}

void Read3rdContent::recallPlace() { m_anchor = BookProps::place(*m_reader.book()); }

PageTask<> Read3rdContent::cleanChapter(ChapterPtr chapter)
{
    m_lines.remove(chapter->url);
    m_pages.remove(chapter->url);
    m_oldPages.remove(chapter->url);
    co_await ChapterOnRead::clearCache(chapter);
}

PageTask<> Read3rdContent::rePaginate()
{
    ++m_generation;
    if (m_reader.bookUrl().isEmpty())
        co_return;
    if (const auto place = currentPlace())
        m_anchor = place;
    cleanPagination();
    co_await setTiles();
}

std::optional<ReaderPageData> Read3rdContent::getCurData() const { return m_flip.tileAt(0); }

ReaderPageData Read3rdContent::getPageData(qint64 index, qint64 page) const
{
    const qint64 total = m_reader.book()->totalChapterNum;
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
        ReaderPages pages = pagesOf(*chapter);
        if (pages.isEmpty())
            pages = m_oldPages.value(chapter->url);
        if (!pages.isEmpty())
            return pages[std::clamp<qint64>(page, 0, pages.size() - 1)];
        data.chUrl = chapter->url;
        data.chTitle = chapter->title;
    }
    data.state = ReaderPageState::loading;
    data.wantedPage = page;
    return data;
}

ReaderPageData Read3rdContent::getPageDataAround(const ReaderPageData& page, bool backwards) const
{
    if (page.isNormal() && page.fabric == BookFabric::content) {
        const qint64 next = page.pageIdx + (backwards ? -1 : 1);
        if (next >= 0 && next < page.pageTotal)
            return getPageData(page.chIdx, next);
    }
    return backwards ? getPageData(page.chIdx - 1, kLastPage) : getPageData(page.chIdx + 1, 0);
}

// How many pages follow on that side, at most 2. Nothing lies beyond the covers.
int Read3rdContent::reachFrom(const ReaderPageData& page, bool backwards) const
{
    const qint64 total = m_reader.book()->totalChapterNum;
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

PageTask<> Read3rdContent::setTiles(bool load)
{
    const BookPtr book = m_reader.book();
    if (book->bookUrl.isEmpty())
        co_return;
    if (!PrefsReadControl::cover()) {
        const qint64 last = book->totalChapterNum > 0 ? book->totalChapterNum - 1 : book->durChapterIndex;
        book->durChapterIndex = std::max<qint64>(std::min(book->durChapterIndex, last), 0);
    }
    const ReaderPageData page = getPageData(book->durChapterIndex, book->durChapterPos);
    if (page.isNormal() && !m_oldPages.contains(page.chUrl))
        book->durChapterPos = page.pageIdx;

    const ReaderPageData before = getPageDataAround(page, true), after = getPageDataAround(page, false);
    // Not before the chapter in view is there: it would have to wait for the others.
    if (load && page.isNormal() && std::exchange(m_preloadedAt, page.chIdx) != page.chIdx)
        start(BookOnRead::preloadAt(book, page.chIdx), QStringLiteral("loading chapters ahead"));
    // What couldn't be loaded says so until somebody tries again.
    const auto shown = m_flip.tileAt(0);
    const bool isFailed
        = !load && !page.isNormal() && shown && shown->state == ReaderPageState::error && shown->chIdx == page.chIdx;
    if (!isFailed)
        m_flip.setTileAt(0, page);
    m_flip.setTileAt(-1, before);
    m_flip.setTileAt(-2, getPageDataAround(before, true));
    m_flip.setTileAt(1, after);
    m_flip.setTileAt(2, getPageDataAround(after, false));
    m_flip.setReach(reachFrom(page, true), reachFrom(page, false));
    if (!isFailed)
        m_reader.setCurPage(page);
    if (!load || !m_reader.theme.isReady())
        co_return;

    // Those within two pages, the one in view first.
    QList<qint64> missing;
    for (const int place : {0, -1, -2, 1, 2}) {
        const auto tile = m_flip.tileAt(place);
        // What lies beyond the chapters, covers or nothing, is as it will be.
        const bool isDone = !tile || (tile->isNormal() && tile->chUrl.isEmpty()) || !m_pages.value(tile->chUrl).isEmpty();
        if (!isDone && !missing.contains(tile->chIdx))
            missing.append(tile->chIdx);
    }
    for (const qint64 index : std::as_const(missing)) {
        co_await paginate(index);
        // Without a table of contents there is nothing around.
        if (book != m_reader.book() || book->chapters.isEmpty())
            co_return;
        if (index == page.chIdx)
            continue;
        // The neighbours' pages take the place of what stood in for them, but not under a turn.
        while (m_flip.isTurning() && !m_flip.isAutoReading())
            co_await sleepFor(20ms);
        co_await setTiles(false);
    }
}

void Read3rdContent::setErrorTile(qint64 index)
{
    if (index != m_reader.book()->durChapterIndex)
        return;
    const ChapterPtr chapter = chapterAt(index);
    ReaderPageData page = pageOf(chapter ? ChapterFields(*chapter) : ChapterFields(), index, m_reader.book()->totalChapterNum);
    page.state = m_reader.theme.isReady() ? ReaderPageState::error : ReaderPageState::loading;
    page.wantedPage = m_reader.book()->durChapterPos;
    m_flip.setTileAt(0, page);
    m_reader.setCurPage(page);
}

void Read3rdContent::onPageChanged()
{
    const auto page = getCurData();
    if (!page || hasEnded())
        return;
    m_anchor.reset();
    m_oldText.clear();
    const BookPtr book = m_reader.book();
    book->durChapterIndex = page->chIdx;
    book->durChapterPos = page->isNormal() ? page->pageIdx : page->wantedPage;
    start(setTiles(), QStringLiteral("showing the pages around"));
    const ChapterPtr chapter = chapterAt(page->chIdx);
    start(read(chapter ? chapter : std::make_shared<Chapter>(), page->chIdx, std::min(book->durChapterPos, kLastPage)),
        QStringLiteral("saving the position"));
    // The reader opened on a cover, which has no place for it.
    if (const auto progress = std::exchange(m_reader.pendingProgress, std::nullopt))
        m_reader.toChapterAtProgress(page->chIdx, *progress);
}

Task<> Read3rdContent::read(ChapterPtr chapter, qint64 index, qint64 page)
{
    const BookPtr book = m_reader.book();
    if (index < (PrefsReadControl::cover() ? -1 : 0))
        index = chapter->index;
    const ReaderPages pages = pagesOf(*chapter);
    co_await Dbm::book().read(book, index, page, currentPlace());
    start(BookUtils::exportReadRecord(), QStringLiteral("exporting reading positions"));
    if (!pages.isEmpty() && page >= pages.size() - 1 && chapter->isRead < 1)
        co_await Dbm::chapter().read(chapter);
}

}
