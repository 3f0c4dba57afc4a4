#include "screens/shelf/shelf_filter.h"

#include <QDateTime>

#include <algorithm>

namespace reader {

namespace {

// "@days" stands for the moment so many days ago. A book that was only put on the shelf has that moment as its time of reading.
QList<FilterGroup> allSections()
{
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
                {"shelf_filter_readE0", "dur_chapter_time IN (0, create_time)"},
                {"shelf_filter_readL1", "dur_chapter_time <> create_time AND dur_chapter_time >= @1"},
                {"shelf_filter_readL7", "dur_chapter_time <> create_time AND dur_chapter_time >= @7"},
                {"shelf_filter_readL30", "dur_chapter_time <> create_time AND dur_chapter_time >= @30"},
                {"shelf_filter_readG30", "dur_chapter_time <> create_time AND dur_chapter_time BETWEEN 1 AND @30"},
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
    constexpr qint64 day = 86'400'000;
    const auto mark = condition.indexOf('@');
    if (mark < 0)
        return condition;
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
        if (group->groupId >= 0)
            items.append({group->groupName, QString::number(group->groupId)});
    }
    FilterGroup& section = m_sections.first();
    if (std::ranges::equal(items, section.items, {}, &FilterItem::value, &FilterItem::value)
        && std::ranges::equal(items, section.items, {}, &FilterItem::label, &FilterItem::label))
        return;
    section.items = items;
    if (std::ranges::find(items, section.selected, &FilterItem::value) == items.end())
        section.selected.clear();
    emit sectionsChanged();
}

void ShelfFilter::applyTo(BookFetch& fetch) const
{
    if (const QString group = m_sections.first().selected; !group.isEmpty())
        fetch.group = group.toLongLong();
    for (const FilterGroup& section : m_sections.mid(1)) {
        if (!section.selected.isEmpty())
            fetch.conditions.append(withTimes(section.selected));
    }
}

}
