// The user's book sources as a list that is searched, filtered and managed, and the two long jobs that go through them.
// It outlives its page: the jobs go on, and the next opening finds keyword, groups and selection as they were.
#pragma once

#include "screens/source/source_check.h"
#include "screens/source/source_list.h"
#include "screens/source/source_scope.h"
#include "screens/source/speed_test.h"
#include "ui/lists/list_editor.h"

#include <qqmlregistration.h>

namespace reader {

class SourceService : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::SourceScope* scope READ scope CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(reader::SourceCheck* check READ check CONSTANT)
    // What can be done with the whole list.
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)
    // Of the job under way, 0 to 1.
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)

public:
    static SourceService& shared();

    SourceList* list() { return &m_list; }
    ListEditor* editor() { return &m_editor; }
    SourceScope* scope() { return &m_scope; }
    Reload* reload() { return &m_reload; }
    SourceCheck* check() { return &m_check; }
    SpeedTest* speedTest() { return &m_speedTest; }
    Actions menu();
    bool isBusy() const { return m_check.isRunning() || m_speedTest.isRunning(); }
    double progress() const { return m_check.isOpen() ? m_check.progress() : m_speedTest.progress(); }

    // The page of the sources has opened or closed. Without it there are no messages, apart from the report of a mass test.
    void setShown(bool shown);

    Q_INVOKABLE void toggle(const QString& url, bool enabled) { m_list.toggle(url, enabled); }
    // What can be done with one source.
    Q_INVOKABLE QList<reader::Action> actions(const QString& url);
    // Asks which sources are to be tested.
    Q_INVOKABLE void openCheck();

signals:
    void progressChanged();

private:
    SourceService();
    PageTask<> load();
    Actions bulkActions();

    // The listed ones with the weight.
    QStringList urlsWhere(const std::function<bool(qint64 weight)>& fits) const;
    Task<> checkAll();
    Task<> checkUnknown();
    Task<> checkInvalid();
    Task<> askForCheck();

    // Writes, and shows the change before the next load.
    Task<> changeOne(QString url, Task<qint64> write, std::function<void(SourceFace&)> change);
    // Asks first.
    Task<> removeSelected();
    Task<qint64> remove(QStringList urls);
    using Change = std::function<Task<qint64>(QStringList urls)>;
    Task<> changeSelected(Change change);
    Task<> exportSelected();
    Task<> moveSelected();

    SourceList m_list;
    Reload m_reload {this, &SourceService::load, QStringLiteral("loading the sources")};
    SourceScope m_scope;
    SourceCheck m_check;
    SpeedTest m_speedTest;
    ListEditor m_editor {m_list, [this] { return bulkActions(); }};
    bool m_isShown = false;
};

}
