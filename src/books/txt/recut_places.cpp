/*
 * Carries places from a former division of a text into chapters over to the present one. The
 * constructor pairs the chapters that are still there, and the moves of reader, listener and
 * bookmarks go through find(). This takes the paired chapter or, where that is gone, a position
 * reckoned from the text offsets, and lets a match of the remembered words overrule both.
 */
#include "books/txt/recut_places.h"

#include "books/same_chapter.h"

namespace reader {

namespace {

// As the reader shows them.
QStringList textsOf(const QList<ChapterPtr>& chapters)
{
    // One text for each chapter in the same order, so that an index into these is a chapter
    // number.
    QStringList texts;
    for (const ChapterPtr& chapter : chapters)
        texts += chapter->title + '\n' + chapter->content.value_or(QString()) + '\n';
    return texts;
}

}

RecutPlaces::RecutPlaces(const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool hasPlace)
    : m_before(fieldsOf(before))
    , m_chapters(fieldsOf(now))
    , m_words(before.isEmpty() && !hasPlace ? QStringList() : textsOf(now))
{
    if (before.isEmpty())
        return;
    for (const auto& [present, former] : formerPlaces(before, now).asKeyValueRange()) {
        m_numbers[former] = present;
        m_formerUrls[now[present]->url] = before[former]->url;
    }
}

bool RecutPlaces::areFormer(const QList<ChapterPtr>& chapters) const
{
    // Lists of different length are never equal here, and a changed offset is enough to make them
    // differ.
    return std::ranges::equal(chapters, m_before, [](const ChapterPtr& chapter, const ChapterFields& former) {
        return std::tie(chapter->url, chapter->title, chapter->start, chapter->end)
            == std::tie(former.url, former.title, former.start, former.end);
    });
}

std::optional<qint64> RecutPlaces::numberOf(qint64 chapter, const QString& title) const
{
    // This is the one way to an empty result, so whoever gets one knows that the number lies
    // within the former chapters. inText() relies on that.
    if (chapter < m_before.size() && (title.isEmpty() || title == m_before[chapter].title))
        return m_numbers.contains(chapter) ? std::optional(m_numbers[chapter]) : std::nullopt;
    // A damaged list may lack it, and on another computer there was none.
    qint64 nearest = -1;
    // For chapter 10, a title found at 7 and 12 gives 12. Of two equally near ones the earlier
    // stays.
    for (qint64 i = 0; i < m_chapters.size(); ++i) {
        const bool isNearer = nearest < 0 || std::abs(i - chapter) < std::abs(nearest - chapter);
        nearest = isNearer && m_chapters[i].title == title ? i : nearest;
    }
    return nearest < 0 ? std::min<qint64>(chapter, m_chapters.size() - 1) : nearest;
}

RecutPlaces::Spot RecutPlaces::inText(qint64 chapter, qint64 start) const
{
    // Say the place was 1050, and the nearest kept chapter above ended at 1000 and now ends at
    // 1200. The place moves to 1250, but never behind the start of the next kept chapter.
    qint64 place = m_before[chapter].start + start;
    // What was there around it still is, and tells what has come or gone elsewhere.
    for (qint64 i = chapter - 1; i >= 0; --i) {
        if (m_numbers.contains(i)) {
            const qint64 end = m_chapters[m_numbers[i]].end;
            place = std::max(place + end - m_before[i].end, end);
            break;
        }
    }
    for (qint64 i = chapter + 1; i < m_before.size(); ++i) {
        if (m_numbers.contains(i)) {
            place = std::min(place, m_chapters[m_numbers[i]].start);
            break;
        }
    }
    // Finds the first chapter that ends behind the place, which needs them in the order of the
    // text. With ends at 1200, 1240 and 1800, 1250 falls into the third. A place behind all of
    // them goes to the last chapter, and one in a gap to the start of the next.
    const auto found = std::ranges::upper_bound(m_chapters, place, {}, &ChapterFields::end);
    const qint64 number = std::min<qint64>(found - m_chapters.begin(), m_chapters.size() - 1);
    const ChapterFields& now = m_chapters[number];
    return {number, {.start = std::max<qint64>(place - now.start, 0), .length = now.end - now.start}};
}

RecutPlaces::Spot RecutPlaces::find(qint64 chapter, const QString& title, const BookProps::Place& place) const
{
    const auto number = numberOf(chapter, title);
    Spot spot = number ? Spot {*number, place} : inText(chapter, place.start);
    if (const auto found = m_words.find(place.words, title, {spot.chapter, spot.place.start}, number.has_value()))
        spot = {found->chapter, {.start = found->start, .length = found->length}};
    // Set last, since a match has replaced the whole spot and brings neither address nor words.
    spot.place.chapterUrl = m_chapters[spot.chapter].url;
    spot.place.words = place.words;
    return spot;
}

void RecutPlaces::move(BookFields& book) const
{
    // The book is open at its cover.
    if (book.durChapterIndex < 0 || BookProps::isUntouched(book))
        return;
    // Behind the last page. What is new comes next.
    const qint64 count = m_before.isEmpty() ? m_chapters.size() : m_before.size();
    if (book.durChapterIndex >= count && book.durChapterTitle.isEmpty()) {
        // With 10 former chapters and the last of them still at index 9, the reader goes to 10,
        // the first new one. If that last one is gone, it is the end of the present list.
        book.durChapterIndex = m_numbers.value(count - 1, m_chapters.size() - 1) + 1;
        return;
    }
    // Place, number and spot all depend on the old index and title, so they are fetched before
    // these are overwritten.
    const auto place = BookProps::place(book);
    const auto number = numberOf(book.durChapterIndex, book.durChapterTitle);
    const Spot spot = find(book.durChapterIndex, book.durChapterTitle, place.value_or(BookProps::Place()));
    book.durChapterIndex = spot.chapter;
    book.durChapterTitle = m_chapters[spot.chapter].title;
    // Where no words are known, a page of the same chapter is.
    if (spot.chapter != number)
        book.durChapterPos = 0;
    if (place || spot.chapter != number)
        BookProps::setPlace(book, spot.place);
}

void RecutPlaces::move(SpeechRecord& record, BookFields& book) const
{
    const auto heard = BookProps::heard(book, record.progress);
    const auto number = numberOf(record.chapterIdx, {});
    if (!heard && number) {
        record.chapterIdx = *number;
        return;
    }
    const ChapterFields former = m_before.value(record.chapterIdx);
    // A progress of 0.25 in 2000 characters is a start of 500. Afterwards it is divided by the
    // length of the new spot, at least 1, as that may be zero.
    const qint64 start = qint64(record.progress * double(former.end - former.start));
    const Spot spot = find(record.chapterIdx, {}, heard.value_or(BookProps::Place {.start = start}));
    record.chapterIdx = spot.chapter;
    record.progress = double(spot.place.start) / double(std::max<qint64>(spot.place.length, 1));
    if (heard)
        BookProps::setHeard(book, spot.place);
}

// The pages of bookmarks have numbers that only the reader knows. It finds them by their words, and lists them in this order.
void RecutPlaces::move(QList<Bookmark>& bookmarks) const
{
    constexpr qint64 usualPage = 500;
    QSet<Bookmark> taken;
    for (Bookmark& bookmark : bookmarks) {
        // The cover.
        if (bookmark.chapterIndex < 0)
            continue;
        const auto number = numberOf(bookmark.chapterIndex, bookmark.chapterName);
        const Spot spot = find(
            bookmark.chapterIndex, bookmark.chapterName, {.start = bookmark.chapterPos * usualPage, .words = bookmark.content});
        if (spot.chapter != number)
            bookmark.chapterPos = spot.place.start / usualPage;
        bookmark.chapterIndex = spot.chapter;
        bookmark.chapterName = m_chapters[spot.chapter].title;
        // Bookmarks that have become equal are kept apart: the later one moves on a page at a time
        // until it differs.
        while (taken.contains(bookmark))
            ++bookmark.chapterPos;
        taken.insert(bookmark);
    }
}

void RecutPlaces::move(PlacesInChapters& places) const
{
    move(places.book);
    if (places.heard)
        move(*places.heard, places.book);
    move(places.bookmarks);
}

}
