// The user's feeds as a list that is searched, filtered and managed. The feed tab and their own page show the same one.
#pragma once

#include "model/rss_source.h"
#include "screens/source/source_scope.h"
#include "ui/lists/list_editor.h"

#include <qqmlregistration.h>

namespace reader {

inline const QString& feedUrl(const RssSourcePtr& source) { return source->sourceUrl; }
using RssSourceList = RecordList<RssSourcePtr, &feedUrl>;

class RssSourceService : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::SourceScope* scope READ scope CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // What can be done with the whole list.
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)
    // The feeds of the list that are switched on.
    Q_PROPERTY(reader::RecordModel* enabled READ enabled CONSTANT)
    // The groups of all feeds; the empty text stands for feeds without one.
    Q_PROPERTY(QStringList groups READ groups NOTIFY groupsChanged)

public:
    static RssSourceService& shared();

    RssSourceList* list() { return &m_list; }
    ListEditor* editor() { return &m_editor; }
    SourceScope* scope() { return &m_scope; }
    Reload* reload() { return &m_reload; }
    RssSourceList* enabled() { return &m_enabled; }
    const QStringList& groups() const { return m_groups; }
    Actions menu();

    // The page of the feeds has opened or closed: all but the keyword begins anew. Without the page there are no messages.
    void setShown(bool shown);

    Q_INVOKABLE void toggle(const QString& url, bool enabled);
    // Shows its articles, or its page when it has just one.
    Q_INVOKABLE void open(const QString& url);
    // What can be done with one feed.
    Q_INVOKABLE QList<reader::Action> actions(const QString& url);

signals:
    void groupsChanged();

private:
    RssSourceService();
    PageTask<> load();
    Actions bulkActions();
    Task<> store(QString url, bool enabled);
    using Change = std::function<Task<qint64>(QStringList urls)>;
    Task<> changeSelected(Change change);
    Task<> moveSelected();
    Task<> exportSelected();
    // Asks first.
    Task<> removeSelected();
    Task<qint64> remove(QStringList urls);

    RssSourceList m_list;
    RssSourceList m_enabled;
    QStringList m_groups;
    Reload m_reload {this, &RssSourceService::load, QStringLiteral("loading the feeds")};
    SourceScope m_scope;
    // The query whose feeds the list shows.
    SourceScope::Query m_loaded;
    Subscription m_changes;
    ListEditor m_editor {m_list, [this] { return bulkActions(); }};
    bool m_isShown = false;
};

}
