// The mass test: reads a chapter through each source, notes how well that worked, and disables or deletes those that fail.
#pragma once

#include "base/executors.h"
#include "model/book_source.h"
#include "screens/source/source_run.h"

#include <qqmlregistration.h>
#include <QObject>

#include <memory>

namespace reader {

// What a mass test has found out so far.
struct SourceStatistic {
    int normal = 0;
    int slow = 0;
    int unresponsive = 0;
    int invalid = 0;
    int deleted = 0;
    int disabled = 0;
    int discovery = 0;
    int disabledDiscovery = 0;
    // May not enter the local network yet. They aren't among the total.
    int barred = 0;
    int done = 0;
    int total = 0;

    QString resultDescription() const;
    QString progressDescription() const;
};

class SourceCheck : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    // A run is under way, or paused.
    Q_PROPERTY(bool open READ isOpen NOTIFY changed)
    Q_PROPERTY(QString description READ description NOTIFY changed)

public:
    SourceCheck();

    bool isOpen() const { return bool(m_run); }
    bool isRunning() const { return m_run && !m_run->isPaused(); }
    double progress() const { return m_run ? m_run->progress() : 0; }
    SourceStatistic statistic() const;
    QString description() const { return statistic().progressDescription(); }

    // The sources join the run under way, which then goes on if it was paused. Unless it runs, the user is asked what becomes of
    // those of them that fail.
    Task<> add(QStringList urls);
    // Those of the sources that the run under way has nothing to do with yet.
    QStringList untested(const QStringList& urls) const;
    void pause();
    void terminate();
    void withdraw(const QStringList& urls);

signals:
    void changed();
    // A failed source was deleted.
    void removed(const QString& url);

private:
    struct Choice {
        bool deletesFailed = false;
        bool disablesSlow = false;
    };
    // The state of one run.
    struct State {
        Choice choice;
        // The choices by source: what joins a paused run gets one of its own.
        QHash<QString, Choice> choices;
        SourceStatistic statistic;
        // The sources under check, as they were read.
        QHash<QString, BookSourceFields> checked;
    };

    static Task<std::optional<Choice>> ask(qsizetype count);
    void begin(const Choice& choice);
    void resume();
    void end();
    static Task<bool> check(QPointer<SourceCheck> self, std::shared_ptr<State> state, QString url, CancelToken cancel);
    // Cancels checks with rules that the user has changed.
    Task<> review();

    std::shared_ptr<State> m_state;
    std::unique_ptr<SourceRun> m_run;
    DebounceExecutor m_reviews {std::chrono::milliseconds(300), std::chrono::seconds(1)};
    Subscription m_edits;
};

}
