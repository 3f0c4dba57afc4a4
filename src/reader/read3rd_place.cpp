#include "reader/read3rd_place.h"

#include "books/same_words.h"
#include "reader/pages/column_painter.h"
#include "reader/save_place.h"

#include <QScopedValueRollback>

namespace reader {

namespace {

// Pages that scroll show the first column's lines at the top.
std::optional<ColumnPainter> stripOf(const ReaderPageData& page, const PageStyle& style)
{
    if (!page.columns || page.columns->isEmpty() || page.columns->first().isEmpty())
        return {};
    return ColumnPainter(page.columns->first(), style, page.columnSize, true);
}

}

Read3rdPlace::Read3rdPlace(const BookPtr& book, FlipController& flip, const Read3rdTheme& theme)
    : m_book(book)
    , m_flip(flip)
    , m_theme(theme)
{
    connect(&flip, &FlipController::moved, this, [this] {
        if (!m_flip.scrolls() || m_isPlacing)
            return;
        m_isScrolled = true;
        // A place that still moves is saved when it rests.
        if (!m_flip.isMoving())
            m_moves.soon();
    });
}

void Read3rdPlace::recall()
{
    const auto place = BookProps::place(*m_book);
    restore(place.value_or(BookProps::Place()));
    if (!place)
        m_offset.reset();
    m_saved = now();
    m_reachedAt = m_book->durChapterTime;
}

void Read3rdPlace::follow(const ReaderPageData& page)
{
    // The chapters aren't there yet.
    if (!page.isNormal() && page.chUrl.isEmpty())
        return;
    if (m_sought && m_sought->first != page.chUrl)
        m_sought.reset();
    const bool isSameChapter = m_chapter.isEmpty() || page.chUrl == m_chapter;
    const bool isElsewhere = !isSameChapter
        || (page.columns && m_offset && (*m_offset < page.start || *m_offset >= std::max(page.end, page.start + 1)));
    m_chapter = page.chUrl;
    if (isElsewhere)
        m_offset.reset();
    if (!m_offset && page.isNormal() && page.fabric == BookFabric::content)
        m_offset = page.start;
    // Turned while the new text is on its way.
    if (isElsewhere && m_before)
        m_before = isSameChapter ? inView(page) : std::nullopt;
}

void Read3rdPlace::set(const QString& chapter, qint64 offset)
{
    m_chapter = chapter;
    m_offset = offset;
    m_isScrolled = false;
    m_before.reset();
}

void Read3rdPlace::restore(const BookProps::Place& place)
{
    set(place.chapterUrl, place.start);
    if (!place.words.isEmpty())
        m_before = place;
}

void Read3rdPlace::readdress(const QHash<QString, QString>& urls)
{
    rememberWords();
    m_chapter = urls.value(m_chapter, m_chapter);
    if (m_before)
        m_before->chapterUrl = m_chapter;
    // Nobody has turned a page: another device may know a newer one.
    if (m_saved)
        m_saved->url = urls.value(m_saved->url, m_saved->url);
}

void Read3rdPlace::hold()
{
    const auto page = m_flip.tileAt(0);
    if (!std::exchange(m_isScrolled, false) || !page || page->chUrl != m_chapter)
        return;
    const auto strip = stripOf(*page, m_theme.pageStyle());
    if (!strip)
        return;
    // A line that is cut at the edge counts as in view, but not by a hair. Below the last one there may be nothing.
    const qint64 first = strip->offsetAt({0, m_flip.offset() * page->columnSize.height() + 1});
    m_offset = std::clamp(first, page->start, std::max(page->start, page->end - 1));
    if (m_before)
        m_before = inView(*page);
}

std::optional<BookProps::Place> Read3rdPlace::inView(const ReaderPageData& page) const
{
    if (!page.columns || !m_offset || page.chUrl != m_chapter || *m_offset < page.start || *m_offset > page.end)
        return {};
    BookProps::Place place {m_chapter, *m_offset, {}, page.total};
    ReaderPageData last = page;
    for (int next = 1; last.columns; ++next) {
        for (const TextColumn& column : *last.columns) {
            for (const ReaderLine& line : column)
                place.words += line.text.mid(std::max<qint64>(*m_offset - line.range.start, 0));
        }
        const auto behind = m_flip.tileAt(next);
        // Only pages of the same layout go on with the text.
        if (!behind || behind->chUrl != m_chapter || behind->total != last.total || behind->pageIdx != last.pageIdx + 1)
            break;
        last = *behind;
    }
    return place;
}

BookProps::Place Read3rdPlace::rememberWords()
{
    hold();
    // Another change may follow before the new text is there.
    if (const auto page = m_flip.tileAt(0); page && !m_before)
        m_before = inView(*page);
    return m_before.value_or(BookProps::Place {m_chapter, m_offset.value_or(0)});
}

void Read3rdPlace::findWords(const QString& chapter, const ChapterText& text)
{
    const auto before = std::exchange(m_before, {});
    if (!before || !m_offset || chapter != m_chapter)
        return;
    m_offset = foundIn(text(), *before);
    // Nobody has turned a page: another device may know a newer one.
    if (m_saved && m_saved->url == chapter && m_saved->offset == before->start)
        m_saved->offset = m_offset;
}

void Read3rdPlace::seek(const QString& chapter, PageFinder find) { m_sought = {chapter, std::move(find)}; }

void Read3rdPlace::findSought(const ReaderPages& pages)
{
    if (!m_sought || pages.isEmpty() || pages.first().chUrl != m_sought->first)
        return;
    const qint64 page = std::exchange(m_sought, {})->second(pages);
    const bool hasPictures = pages.first().imageColumns != nullptr;
    set(pages.first().chUrl, hasPictures ? page : pages[std::clamp<qint64>(page, 0, pages.size() - 1)].start);
}

std::optional<qint64> Read3rdPlace::pageIn(const ReaderPages& pages) const
{
    if (!m_offset || pages.isEmpty() || (!m_chapter.isEmpty() && pages.first().chUrl != m_chapter))
        return {};
    return pageAt(pages, *m_offset);
}

void Read3rdPlace::scrollTo(const ReaderPageData& page)
{
    const auto strip = stripOf(page, m_theme.pageStyle());
    const QList<QRectF> lines = strip && m_offset ? strip->rectsOf({*m_offset, *m_offset + 1}) : QList<QRectF>();
    const bool isFirst = lines.isEmpty() || *m_offset == page.start;
    // Else the place would become the line's beginning, and creep back with every layout.
    const QScopedValueRollback placing(m_isPlacing, true);
    m_flip.setOffset(isFirst ? 0 : lines.first().top() / page.columnSize.height());
}

double Read3rdPlace::wayOn(bool backwards) const
{
    const double offset = m_flip.offset();
    if (!m_flip.scrolls() || m_flip.isMoving() || offset <= 0)
        return 1;
    // The view shows the end of one page and the beginning of the next.
    const auto stripAt = [&](int place) {
        const auto page = m_flip.tileAt(place);
        return page ? stripOf(*page, m_theme.pageStyle()) : std::nullopt;
    };
    const double height = std::max(1.0, m_flip.size().height()), edge = offset * height;
    const auto strip = stripAt(backwards ? 0 : 1);
    // Covers, and chapters that aren't there yet, come whole.
    if (!strip)
        return backwards ? offset : 1 - offset;
    // Behind a chapter's last line there is nothing to see.
    if (!backwards)
        return 1 - offset + strip->restBelow(edge).value_or(height) / height;
    // The line that was cut becomes the last one of a view whose first one is whole, too.
    const double last = strip->restAbove(edge);
    const auto above = stripAt(-1);
    return 1 + offset - std::max(last, above ? above->restAbove(last) : 0) / height;
}

Read3rdPlace::Saved Read3rdPlace::now()
{
    hold();
    const Book& book = *m_book;
    return {book.durChapterIndex, std::min(book.durChapterPos, kLastPage), m_chapter, m_offset};
}

void Read3rdPlace::take(Saved place)
{
    // Pages get other numbers with each layout. The first one finds the place of a page that was known by its number alone.
    // Its chapter's address comes with the list.
    const auto isElsewhere = [&] {
        if (!m_saved->offset)
            return !place.offset && (m_saved->chapter != place.chapter || m_saved->page != place.page);
        return m_saved->url != place.url || m_saved->offset != place.offset;
    };
    if (m_saved && isElsewhere())
        m_reachedAt = QDateTime::currentMSecsSinceEpoch();
    m_saved = std::move(place);
}

Task<> Read3rdPlace::store()
{
    take(now());
    const auto& [chapter, page, url, offset] = *m_saved;
    auto place = m_before;
    if (const auto shown = m_flip.tileAt(0); shown && !place)
        place = inView(*shown);
    if (!place && offset)
        place = {url, *offset};
    if (place)
        place->words.truncate(kKeptWords);
    return savePlace(m_book, chapter, page, place, m_reachedAt);
}

PageTask<> Read3rdPlace::tellMoved()
{
    emit moved();
    co_return;
}

void Read3rdPlace::note(const QString& chapter, int offset)
{
    if (chapter != m_chapter)
        return;
    m_offset = offset;
    m_moves.soon();
}

}
