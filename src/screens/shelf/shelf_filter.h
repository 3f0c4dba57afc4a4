// Narrows the shelf to books of a group, a length or an age: one choice at most of each kind.
#pragma once

#include "model/book_group.h"
#include "model/fetch.h"
#include "model/filter_group.h"

#include <QObject>
#include <QVariant>

namespace reader {

class ShelfFilter : public QObject {
    Q_OBJECT
    // {title, items: [{label, chosen}]} each; titles and labels are keys of texts.
    Q_PROPERTY(QVariantList sections READ sections NOTIFY sectionsChanged)
    Q_PROPERTY(bool active READ isActive NOTIFY changed)

public:
    ShelfFilter();

    void setGroups(const QList<BookGroupPtr>& groups);
    QVariantList sections() const;
    bool isActive() const;
    Q_INVOKABLE void tap(int section, int item);
    Q_INVOKABLE void clear();

    void applyTo(BookFetch& fetch) const;

signals:
    void sectionsChanged();
    // Other books pass.
    void changed();

private:
    void tell();

    // The first one holds the ids of groups, the others conditions.
    QList<FilterGroup> m_sections;
};

}
