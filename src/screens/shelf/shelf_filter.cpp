/*
 * Turns the choice in each section into a part of the query for books. In the first section a
 * value is the id of a group, which setGroups fills in and applyTo puts into a field of its own.
 * In the others the value is itself an SQL condition, appended once its mark for days has become a
 * time.
 */
#include "screens/shelf/shelf_filter.h"

#include <QDateTime>

#include <algorithm>

namespace reader {

namespace {

// "@days" stands for the moment so many days ago.
QList<FilterGroup> allSections()
{
    // Being put on the shelf counts as a time of reading, but only who has opened a book has a place in it.
    const QString unread
        = u"(dur_chapter_time = 0 OR (dur_chapter_index = 0 AND dur_chapter_pos = 0 AND dur_chapter_title = ''))"_qs;
    // The brackets within unread make NOT cover the whole of it and leave the comparison of times
    // outside.
    const QString read = u"NOT "_qs + unread + u" AND dur_chapter_time "_qs;
    // The section of groups must stay first, since setGroups and applyTo find it by its place. The
    // lengths overlap: a book of 8 chapters meets the first three ranges that begin at 1.
    return {
        {"shelf_filter_group", {}, {}},
        {"shelf_filter_chapter", {},
            {
                {"shelf_filter_chapterE0", "total_chapter_num = 0"},
                {"shelf_filter_chapterL10", "total_chapter_num BETWEEN 1 AND 10"},
                {"shelf_filter_chapterL50", "total_chapter_num BETWEEN 1 AND 50"},
                {"shelf_filter_chapterL100", "total_chapter_num BETWEEN 1 AND 100"},
                {"shelf_filter_chapterG100", "total_chapter_num > 100"},
            }},
        {"shelf_filter_read", {},
            {
                {"shelf_filter_readE0", unread},
                {"shelf_filter_readL1", read + ">= @1"},
                {"shelf_filter_readL7", read + ">= @7"},
                {"shelf_filter_readL30", read + ">= @30"},
                {"shelf_filter_readG30", read + "< @30"},
            }},
        {"shelf_filter_update", {},
            {
                {"shelf_filter_updateL3", "latest_chapter_time >= @3"},
                {"shelf_filter_updateL7", "latest_chapter_time >= @7"},
                {"shelf_filter_updateL30", "latest_chapter_time >= @30"},
                {"shelf_filter_updateG30", "latest_chapter_time < @30"},
            }},
    };
}

QString withTimes(const QString& condition)
{
    // 64 bits are needed: 30 days are 2,592,000,000 milliseconds, more than a 32-bit int holds.
    constexpr qint64 day = 86'400'000;
    const auto mark = condition.indexOf('@');
    if (mark < 0)
        return condition;
    // All that follows the mark is read as the number, so it must end the condition.
    // "latest_chapter_time >= @3" ends in the present time less 259,200,000. As this is worked out
    // at each fetch, a choice left standing moves on with the clock.
    const qint64 moment = QDateTime::currentMSecsSinceEpoch() - condition.mid(mark + 1).toLongLong() * day;
    return condition.left(mark) + QString::number(moment);
}

}

// The first section holds the ids of groups, the others conditions.
ShelfFilter::ShelfFilter() : ListFilter(allSections()) { }

void ShelfFilter::setGroups(const QList<BookGroupPtr>& groups)
{
    QList<FilterItem> items;
    for (const BookGroupPtr& group : groups) {
        // Groups with negative ids are not offered here.
        if (group->groupId >= 0)
            items.append({group->groupName, QString::number(group->groupId)});
    }
    FilterGroup& section = m_sections.first();
    // The labels are compared too, since a renamed group keeps its id. Without a difference
    // nothing is announced, as each load of the shelf comes through here.
    if (std::ranges::equal(items, section.items, {}, &FilterItem::value, &FilterItem::value)
        && std::ranges::equal(items, section.items, {}, &FilterItem::label, &FilterItem::label))
        return;
    section.items = items;
    // A choice that is no longer listed would go on narrowing the shelf unseen. The shelf calls
    // applyTo later in the same load, so the cleared choice already counts there.
    if (std::ranges::find(items, section.selected, &FilterItem::value) == items.end())
        section.selected.clear();
    emit sectionsChanged();
}

void ShelfFilter::applyTo(BookFetch& fetch) const
{
    // Replaces the group that the caller has put into the fetch.
    if (const QString group = m_sections.first().selected; !group.isEmpty())
        fetch.group = group.toLongLong();
    for (const FilterGroup& section : m_sections.mid(1)) {
        if (!section.selected.isEmpty())
            fetch.conditions.append(withTimes(section.selected));
    }
}

}
