#include "books/toc_update.h"

#include "base/regex.h"
#include "books/book_on_read.h"
#include "books/same_chapter.h"
#include "model/book_names.h"
#include "model/headings.h"

namespace reader {

namespace {

// Sites list their latest chapters above all others, too. Of each address the last one counts, as in the table.
QList<ChapterPtr> distinct(const QList<ChapterPtr>& chapters)
{
    QHash<QString, qsizetype> last;
    last.reserve(chapters.size());
    for (qsizetype i = 0; i < chapters.size(); ++i)
        last[chapters[i]->url] = i;
    if (last.size() == chapters.size())
        return chapters;
    QList<ChapterPtr> result;
    for (qsizetype i = 0; i < chapters.size(); ++i) {
        if (last[chapters[i]->url] == i)
            result.append(chapters[i]);
    }
    return result;
}

}

TocUpdate::TocUpdate(std::shared_ptr<const Book> draft)
    : m_draft(std::move(draft))
    , m_name(BookNames::ofSite(*m_draft))
    , m_old(m_draft->chapters)
    , m_isOnline(BookOnRead::isWeb(*m_draft))
{
    for (const ChapterPtr& chapter : m_old)
        m_known[chapter->url] = chapter;
}

void TocUpdate::find(const QList<ChapterPtr>& chapters, bool isWhole)
{
    m_given = chapters;
    const QList<ChapterPtr> sure = isWhole ? chapters : sureOf(chapters);
    m_isWhole = sure.size() == chapters.size();
    m_found = distinct(sure);
    mark();
}

bool TocUpdate::complete()
{
    if (m_isWhole)
        return false;
    find(withNewestLast(distinct(m_given)), true);
    return true;
}

void TocUpdate::mark()
{
    findMoved();
    for (qsizetype i = 0; i < m_found.size(); ++i) {
        Chapter& chapter = *m_found[i];
        chapter.index = i;
        const ChapterPtr old = m_known.value(m_moved.value(chapter.url, chapter.url));
        // The new one may have got its own meanwhile.
        if (old) {
            chapter.isGain = std::max(chapter.isGain, old->isGain);
            chapter.isRead = std::max(chapter.isRead, old->isRead);
        }
        if (!m_known.contains(chapter.url))
            m_newUrls.insert(chapter.url);
    }
}

bool TocUpdate::isBetter() const
{
    // Who has chapters to read can wait until all can be told apart.
    if (!m_isWhole && !isFirst())
        return false;
    const bool isShorter = m_found.size() - m_above < m_old.size();
    return !m_found.isEmpty() && (!m_newUrls.isEmpty() || isMended()) && (!isShorter || hasMoved()) && !isAnotherPage();
}

// Older versions of the program have put some chapters into the wrong order, and a complete book gets no new ones.
bool TocUpdate::isMended() const
{
    if (!m_isOnline || m_found.size() != m_old.size() || std::ranges::equal(m_found, m_old, {}, &Chapter::url, &Chapter::url))
        return false;
    const auto stepsBack = [](const QList<ChapterPtr>& chapters) {
        std::optional<double> last;
        return std::ranges::count_if(chapters, [&](const ChapterPtr& chapter) {
            const auto number = numberIn(chapter->title);
            return number && std::exchange(last, number) > number;
        });
    };
    return stepsBack(m_found) < stepsBack(m_old);
}

// The old addresses lead nowhere any more. A list that goes to the end lacks nothing but notices, of which one may be the last.
// The newest chapters may stand above it, too: they don't say where it ends.
bool TocUpdate::hasMoved() const
{
    const auto isKnown = [&](const ChapterPtr& chapter) { return m_known.contains(chapter->url); };
    if (m_moved.size() * 5 < m_old.size() * 4 || std::ranges::any_of(m_found, isKnown))
        return false;
    const auto numbered = [](const QList<ChapterPtr>& chapters) {
        return std::ranges::count_if(chapters, [](const ChapterPtr& chapter) { return numberIn(chapter->title).has_value(); });
    };
    const auto isMoved = [&](const ChapterPtr& chapter) { return m_moved.contains(chapter->url); };
    const ChapterPtr last = *std::find_if(m_found.crbegin(), m_found.crend(), isMoved);
    return numbered(m_found) - m_above >= numbered(m_old)
        && std::ranges::count(m_old.last(std::min<qsizetype>(m_old.size(), 3)), m_moved[last->url], &Chapter::url) > 0;
}

void TocUpdate::check() const
{
    if (m_found.isEmpty())
        throw Error(QStringLiteral("no chapters found"));
    if (isAnotherPage())
        throw Error(QStringLiteral("another page in place of the book's"));
}

// Sites answer with a page about maintenance, a login, or their front page: it shares no chapter with the book. One that is
// as long is taken all the same, unless it would take away what somebody has read or cached.
bool TocUpdate::isAnotherPage() const
{
    const auto isKnown = [&](const ChapterPtr& chapter) { return m_known.contains(chapter->url); };
    if (!m_isOnline || m_old.isEmpty() || std::ranges::any_of(m_found, isKnown))
        return false;
    // Under another name only such titles count that few novels have.
    const QString name = BookNames::ofSite(*m_draft);
    const bool hasOtherName = !name.contains(m_name) && (name.isEmpty() || !m_name.contains(name));
    const auto isMoved = [&](const ChapterPtr& chapter) {
        return m_moved.contains(chapter->url) && !(hasOtherName && isNumberAlone(chapter->title));
    };
    if (std::ranges::count_if(m_found, isMoved) * 2 > std::min(m_found.size(), m_old.size()))
        return false;
    const auto used
        = std::ranges::count_if(m_old, [](const auto& chapter) { return chapter->isGain > 0 || chapter->isRead > 0; });
    // Opening a book fetches as many of whatever stands there.
    constexpr int opened = 3;
    const bool isBegun = used >= opened || m_draft->durChapterIndex >= opened;
    return m_found.size() < m_old.size() || (used >= opened && used * 2 > m_old.size()) || (isBegun && hasOtherName);
}

bool TocUpdate::wasCached() const
{
    return m_isOnline && !m_old.isEmpty()
        && std::ranges::all_of(m_old, [](const auto& chapter) { return chapter->isGain > 0 || chapter->isVolume > 0; });
}

qint64 TocUpdate::placeIn(const Book& book, const QString& url) const
{
    qint64 place = -1;
    for (const QString& each : {url, m_moved.key(url), m_moved.value(url)})
        place = place < 0 ? BookOnRead::placeOf(book, each) : place;
    return place;
}

QString TocUpdate::summary() const
{
    return u"%1 -> %2, %3, %4"_qs.arg(m_old.size()).arg(m_found.size()).arg(m_newUrls.size()).arg(m_draft->bookUrl);
}

// Some sites give their chapters new addresses, a few of them each day: the titles stay.
void TocUpdate::findMoved()
{
    m_moved.clear();
    const auto isKnown = [&](const ChapterPtr& chapter) { return m_known.contains(chapter->url); };
    if (!m_isOnline || std::ranges::all_of(m_found, isKnown))
        return;
    QSet<QString> urls;
    for (const ChapterPtr& chapter : m_found)
        urls.insert(chapter->url);
    if (std::ranges::all_of(m_old, [&](const ChapterPtr& chapter) { return urls.contains(chapter->url); }))
        return;
    matchHeadings(urls, [](const Chapter& chapter) { return chapter.title; });
    // They may be written otherwise, too. Of a list that still grows that can't be said.
    if (m_isWhole)
        matchHeadings(urls, [](const Chapter& chapter) { return plainTitle(chapter.title); });
}

void TocUpdate::matchHeadings(const QSet<QString>& urls, QString (*titleOf)(const Chapter&))
{
    const QStringList matched = m_moved.values();
    const QSet<QString> taken(matched.begin(), matched.end());
    QHash<Heading, QString> left;
    Headings before, now;
    for (const ChapterPtr& chapter : m_old) {
        const Heading heading = before.next(titleOf(*chapter));
        if (!urls.contains(chapter->url) && !taken.contains(chapter->url))
            left[heading] = chapter->url;
    }
    if (left.isEmpty())
        return;
    QList<Heading> headings;
    for (const ChapterPtr& chapter : m_found)
        headings += now.next(titleOf(*chapter));
    for (qsizetype i = 0; i < m_found.size(); ++i) {
        // Where another one has the same title now, nobody can tell which is which.
        const QString& title = headings[i].first;
        const QString& url = m_found[i]->url;
        const bool isNew = !m_known.contains(url) && !m_moved.contains(url) && !title.isEmpty();
        if (isNew && left.contains(headings[i]) && before.count(title) == now.count(title))
            m_moved[url] = left[headings[i]];
    }
}

// The newest chapters may stand above the first one only: the page that has them in their place didn't come, or has none yet.
QList<ChapterPtr> TocUpdate::withNewestLast(const QList<ChapterPtr>& chapters)
{
    const auto number = [this](const ChapterPtr& chapter) { return numberOf(*chapter); };
    const auto first = std::ranges::min_element(chapters, {}, [&](const auto& each) { return number(each).value_or(INFINITY); });
    if (first == chapters.end())
        return chapters;
    const auto last = number(*std::max_element(first, chapters.end(), [&](auto& a, auto& b) { return number(a) < number(b); }));
    // Where the others count down, so does the whole list.
    if (last == number(*first))
        return chapters;
    // A prologue stands before the first one, and notices among the newest.
    auto own = first;
    while (own != chapters.begin() && !(number(own[-1]) > last))
        --own;
    QList<ChapterPtr> newest(chapters.begin(), own);
    if (std::ranges::any_of(newest, [&](const auto& each) { return number(each) && number(each) <= last; }))
        return chapters;
    m_above = newest.size();
    if (m_above > 1 && number(newest.last()) < number(*std::ranges::max_element(newest, {}, number)))
        std::ranges::reverse(newest);
    return QList<ChapterPtr>(own, chapters.end()) + newest;
}

std::optional<double> TocUpdate::numberOf(const Chapter& chapter)
{
    const auto known = m_numbers.constFind(chapter.url);
    return known == m_numbers.cend() ? *m_numbers.insert(chapter.url, numberIn(chapter.title)) : *known;
}

// How far a list can be read whose further pages are still to come. Above the first chapter many sites show their newest ones,
// which only the whole list tells apart; others count down. None while that can't be said.
QList<ChapterPtr> TocUpdate::sureOf(const QList<ChapterPtr>& chapters)
{
    const auto number = [this](const ChapterPtr& chapter) { return numberOf(*chapter); };
    static const Regex opening(
        u"^\\s*(?:序(?:[章言幕\\s:：]|$)|楔子|引子|引言|前言|(?:prologue|preface|foreword|introduction)\\b)"_qs,
        Regex::IgnoreCase);
    const auto first = chapters.isEmpty() ? std::nullopt : number(chapters.first());
    if (!first)
        return !chapters.isEmpty() && opening.hasMatch(chapters.first()->title) ? chapters : QList<ChapterPtr>();
    const auto lowest = std::ranges::min_element(chapters, {}, [&](const auto& each) { return number(each).value_or(INFINITY); });
    if (number(*lowest) == first)
        return chapters;
    return lowest + 1 == chapters.end() ? QList<ChapterPtr>() : chapters.sliced(lowest - chapters.begin());
}

}
