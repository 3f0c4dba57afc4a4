// What narrows a list of book sources or feeds: words, groups and a filter.
#pragma once

#include "base/reload.h"
#include "base/subscription.h"
#include "ui/lists/list_filter.h"

#include <qqmlregistration.h>

namespace reader {

class SourceScope : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(reader::ListFilter* filter READ filter CONSTANT)
    // Part of a name, an address or a group.
    Q_PROPERTY(QString keyword READ keyword NOTIFY changed)
    // The chosen groups; none: all. The empty text stands for sources without one.
    Q_PROPERTY(QStringList groups READ groups NOTIFY changed)

public:
    enum class Of { books, feeds };

    // Each change but that of the filter loads the list anew.
    SourceScope(Of kind, QList<FilterGroup> filters, Reload& reload);

    struct Query {
        QStringList filters;
        QStringList groups;
        QString keyword;
        bool operator==(const Query&) const = default;
    };
    Query query() const { return {m_filter.values(), m_groups, m_keyword}; }

    ListFilter* filter() { return &m_filter; }
    const QString& keyword() const { return m_keyword; }
    const QStringList& groups() const { return m_groups; }
    Q_INVOKABLE void search(const QString& text);
    Q_INVOKABLE void setGroups(const QStringList& groups);
    // Only these groups are there. A chosen one whose last source has moved or gone would hide all others. True when that loads
    // the list anew.
    bool dropGroupsBut(const QStringList& known);
    // Lets the user choose the groups.
    Task<> chooseGroups();

signals:
    void changed();

private:
    Of m_kind;
    ListFilter m_filter;
    QString m_keyword;
    QStringList m_groups;
    Reload& m_reload;
    Subscription m_renames;
};

}
