// What narrows a list: some kinds of choice, at most one item of each.
//
//   ListFilter m_filter {{{"source_status", {}, {{"source_enabled", "enabled == 1"}, …}}, …}};
//   Q_PROPERTY(reader::ListFilter* filter READ filter CONSTANT)
//   Dbm::bookSource().gets(m_filter.values())
//
// FilterPanel shows it over a list.
#pragma once

#include "model/filter_group.h"

#include <QObject>
#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

class ListFilter : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // {title, items} each, all of them keys of texts.
    Q_PROPERTY(QVariantList sections READ sections NOTIFY sectionsChanged)
    // The place of the chosen item in each section; -1 for none.
    Q_PROPERTY(QList<int> chosen READ chosen NOTIFY changed)
    Q_PROPERTY(bool active READ isActive NOTIFY changed)

public:
    explicit ListFilter(QList<FilterGroup> sections) : m_sections(std::move(sections)) { }

    QVariantList sections() const;
    QList<int> chosen() const;
    bool isActive() const { return !values().isEmpty(); }
    // Of the chosen items.
    QStringList values() const;
    Q_INVOKABLE void tap(int section, int item);
    Q_INVOKABLE void clear();

signals:
    void sectionsChanged();
    // Other records pass the filter now.
    void changed();

protected:
    QList<FilterGroup> m_sections;
};

}
