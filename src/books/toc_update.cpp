/*
 * Puts fetched chapter lists into reading order and judges whether a new list may replace the
 * stored one. The static functions look at one list alone, by the numbers in its titles. An object
 * compares two lists: its constructor pairs new chapters with former ones once, and the questions
 * are answered from these pairs, the addresses and the titles, without changing anything.
 */
#include "books/toc_update.h"

#include "books/same_chapter.h"

namespace reader {

namespace {

std::optional<double> numberOf(const ChapterPtr& chapter) { return numberIn(chapter->title); }

bool isNumbered(const ChapterPtr& chapter) { return numberOf(chapter).has_value(); }

bool isFirst(const ChapterPtr& chapter) { return numberOf(chapter) == 1; }

}

QList<ChapterPtr> TocUpdate::inPlace(const QList<ChapterPtr>& listed)
{
    // The second pass keeps a chapter just at the index noted here, so an address listed at 0 and
    // 7 stays at 7.
    QHash<QString, qsizetype> last;
    for (qsizetype i = 0; i < listed.size(); ++i)
        last[listed[i]->url] = i;
    QList<ChapterPtr> chapters;
    for (qsizetype i = 0; i < listed.size(); ++i) {
        if (last[listed[i]->url] == i)
            chapters += listed[i];
    }

    const auto first = std::ranges::find_if(chapters, isFirst);
    const auto newest = std::find_if(chapters.begin(), first, isNumbered);
    if (newest == first || first == chapters.end())
        return chapters;
    QList<double> above, below;
    for (auto chapter = newest; chapter != chapters.end(); ++chapter) {
        if (const auto number = numberOf(*chapter))
            (chapter < first ? above : below) += *number;
    }
    // What counts up there is a volume, or extras.
    const auto second = std::ranges::find_if(below, [](double number) { return number != 1; });
    // The numbers above have to count down and lie over all those below, where 2 has to follow 1.
    // That holds for 12, 11 above 1 to 10. In 3, 2, 1 nothing follows the 1, so a list that counts
    // down is left as it is.
    const bool isNewest = std::ranges::is_sorted(above, std::greater()) && above.last() > std::ranges::max(below)
        && second != below.end() && *second == 2;
    if (!isNewest)
        return chapters;
    const auto end = std::find_if(std::make_reverse_iterator(first), chapters.rend(), isNumbered).base();
    // Where none is missing between, they go on the list. Otherwise their place may be on a page that is still to come.
    if (above.first() == std::ranges::max(below) + double(above.size())) {
        // 12, 11 above 1 to 10 come here, since 12 is 10 + 2, and end up as 11, 12 behind the 10.
        // 15, 14 would be erased.
        std::reverse(newest, end);
        std::rotate(newest, end, chapters.end());
    } else {
        chapters.erase(newest, end);
    }
    return chapters;
}

QList<ChapterPtr> TocUpdate::begun(QList<ChapterPtr> chapters)
{
    // Titles without a number count as infinite. In 10, 9, 8 nothing numbered follows the lowest,
    // so the result is empty. Of 12, a notice, 1, 2 just the 12 goes.
    const auto lowest
        = std::ranges::min_element(chapters, {}, [](const auto& each) { return numberOf(each).value_or(INFINITY); });
    if (lowest == chapters.end() || std::none_of(lowest + 1, chapters.end(), isNumbered))
        return {};
    chapters.erase(std::remove_if(chapters.begin(), lowest, isNumbered), lowest);
    return chapters;
}

// The parameters have been moved from when the pairs are made, so these use the members, which
// must stay declared before m_former and m_held.
TocUpdate::TocUpdate(const BookFields& book, QList<ChapterPtr> before, QList<ChapterPtr> now)
    : m_place(book.durChapterIndex)
    , m_before(std::move(before))
    , m_now(std::move(now))
    , m_former(formerPlaces(m_before, m_now))
    , m_held(m_former.cbegin(), m_former.cend())
{
}

bool TocUpdate::isOfBook() const
{
    // Opening a book fetches so many of whatever stands there.
    constexpr int opened = 3;
    const auto count
        = [this](auto mark) { return std::ranges::count_if(m_before, [=](const auto& each) { return (*each).*mark > 0; }); };
    const bool isBegun = m_place >= opened || count(&Chapter::isRead) > 0 || count(&Chapter::isGain) > opened;
    // Once begun, a book needs half of its chapters again: of 100 former ones 50 suffice, 49
    // don't.
    return !m_now.isEmpty() && (!isBegun || m_held.size() * 2 >= m_before.size());
}

bool TocUpdate::isBetter() const
{
    QSet<QString> urls;
    for (const ChapterPtr& chapter : m_before)
        urls += chapter->url;
    const bool hasNews = std::ranges::any_of(m_now, [&](const ChapterPtr& chapter) { return !urls.contains(chapter->url); });
    const auto former = formerUrls();
    const bool hasMoved = std::ranges::any_of(
        m_now, [&](const auto& chapter) { return former.value(chapter->url, chapter->url) != chapter->url; });
    // Older versions of the program have put some chapters into the wrong order. Some sites count down now and then.
    const auto isOrder = [this](auto begin, auto end) {
        return std::equal(m_now.begin(), m_now.end(), begin, end, [](const auto& a, const auto& b) { return a->url == b->url; });
    };
    const bool isReordered = !hasNews && m_now.size() == m_before.size() && !isOrder(m_before.begin(), m_before.end())
        && !isOrder(m_before.rbegin(), m_before.rend());
    const bool hasOthers = m_held.size() * 2 < m_now.size();
    const bool isWhole = m_now.size() >= m_before.size() || hasOthers || (hasMoved && lacksNoticesOnly());
    return isWhole && (hasNews || hasMoved || isReordered);
}

bool TocUpdate::lacksNoticesOnly() const
{
    // A single numbered chapter that is gone means no. Numbers must also stand in more than half
    // of the titles, such as 6 of 10, or they tell nothing about the rest.
    qsizetype numbered = 0;
    for (qsizetype i = 0; i < m_before.size(); ++i) {
        const bool isChapter = isNumbered(m_before[i]);
        if (isChapter && !m_held.contains(i))
            return false;
        numbered += isChapter;
    }
    return numbered * 2 > m_before.size();
}

bool TocUpdate::holdsEnd() const
{
    constexpr qsizetype last = 3;
    // With three former chapters or fewer the bound is not above zero, and any held one will do.
    const auto isLast = [this](qsizetype place) { return place >= m_before.size() - last; };
    return m_before.isEmpty() ? !m_now.isEmpty() : std::ranges::any_of(m_held, isLast);
}

QHash<QString, QString> TocUpdate::formerUrls() const
{
    QHash<QString, QString> urls;
    for (const auto& [place, former] : m_former.asKeyValueRange())
        urls[m_now[place]->url] = m_before[former]->url;
    return urls;
}

}
