// One section of the filter panel over the lists of book sources and feeds: at most one choice at a time.
#pragma once

#include <QList>
#include <QString>

namespace reader {

struct FilterItem {
    // The key of the text shown.
    QString label;
    // A condition over the source table's columns, or a sort directive: `sort:"column"`, `sort desc:"column"`.
    QString value;
};

struct FilterGroup {
    // The key of the section's title.
    QString title;
    // The value of the chosen item; empty when none is.
    QString selected;
    QList<FilterItem> items;

    // Chooses an item, or none when it is the chosen one.
    void tap(const FilterItem& item) { selected = item.value == selected ? QString() : item.value; }
};

}
