// Which records of a long list are shown: those that fit a keyword, the choices of the filter panel, and groups.
//
//   ListFilter m_filter {{{"source_status", {}, {{"source_enabled", "enabled == 1"}, …}}, …}};
//   m_list.setRecords(co_await Dbm::bookSource().getFaces(m_filter.values(), m_filter.groups(), m_filter.keyword()));
#pragma once

#include "model/filter_group.h"

#include <QObject>
#include <QVariant>

namespace reader {

class ListFilter : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString keyword READ keyword WRITE setKeyword NOTIFY changed)
    // The panel: whether it is open, its sections, of {title, items} each, all of them keys of texts, and the place of the
    // chosen item in each; -1 for none.
    Q_PROPERTY(bool shown MEMBER m_shown NOTIFY shownChanged)
    Q_PROPERTY(QVariantList sections READ sections CONSTANT)
    Q_PROPERTY(QList<int> chosen READ chosen NOTIFY chosenChanged)
    Q_PROPERTY(bool active READ isActive NOTIFY chosenChanged)

public:
    explicit ListFilter(QList<FilterGroup> choices) : m_choices(std::move(choices)) { }

    const QString& keyword() const { return m_keyword; }
    void setKeyword(const QString& keyword);

    QVariantList sections() const;
    QList<int> chosen() const;
    bool isActive() const { return !values().isEmpty(); }
    // The chosen value of each section that has one.
    QStringList values() const;
    // The list follows at its next load.
    Q_INVOKABLE void tap(int section, int item);
    // Closes the panel, and has the list loaded.
    Q_INVOKABLE void confirm();
    // Chooses nothing.
    Q_INVOKABLE void reset();

    // None: all groups. The empty text stands for records without one.
    const QStringList& groups() const { return m_groups; }
    void setGroups(const QStringList& groups);

signals:
    // Other records pass.
    void changed();
    void chosenChanged();
    void shownChanged();

private:
    QString m_keyword;
    QList<FilterGroup> m_choices;
    QStringList m_groups;
    bool m_shown = false;
};

}
