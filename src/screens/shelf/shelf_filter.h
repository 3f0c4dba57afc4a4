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
    // {title, items} each, all of them keys of texts.
    Q_PROPERTY(QVariantList sections READ sections NOTIFY sectionsChanged)
    // The place of the chosen item in each section; -1 for none.
    Q_PROPERTY(QList<int> chosen READ chosen NOTIFY changed)
    Q_PROPERTY(bool active READ isActive NOTIFY changed)

public:
    ShelfFilter();

    void setGroups(const QList<BookGroupPtr>& groups);
    QVariantList sections() const;
    QList<int> chosen() const;
    bool isActive() const;
    Q_INVOKABLE void tap(int section, int item);
    Q_INVOKABLE void clear();

    void applyTo(BookFetch& fetch) const;

signals:
    void sectionsChanged();
    // Other books pass.
    void changed();

private:
    // The first one holds the ids of groups, the others conditions.
    QList<FilterGroup> m_sections;
};

}
