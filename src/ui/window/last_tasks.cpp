/*
 * Starts every added task at once, prints the failure of each by its name so that none stops the
 * others, and gives up waiting after one second.
 */
#include "ui/window/last_tasks.h"

#include <QDebug>

namespace reader {

namespace {

struct LastTask {
    QString operation;
    std::function<Task<>()> run;
};

QList<LastTask>& tasks()
{
    static QList<LastTask> tasks;
    return tasks;
}

Task<> printing(LastTask task)
{
    try {
        co_await task.run();
    } catch (...) {
        printFailure(task.operation, std::current_exception());
    }
}

Task<> runAll()
{
    // All are started before the first is awaited, so they share the one second: a slow task
    // doesn't keep the next from beginning.
    QList<Deferred<>> running;
    for (const LastTask& task : std::as_const(tasks()))
        running.append(share<void>(printing(task)));
    for (const Deferred<>& each : std::as_const(running))
        co_await each;
}

Task<> runInTime()
{
    try {
        co_await withTimeout<void>(runAll(), std::chrono::seconds(1));
    } catch (const TimeoutError&) {
        qWarning().noquote() << "--> the program doesn't wait for its last tasks any longer";
    }
}

}

void LastTasks::add(QString operation, std::function<Task<>()> task) { tasks().append({std::move(operation), std::move(task)}); }

Task<> LastTasks::run()
{
    static SharedLoad<> load;
    ThinkingTime::end();
    return load.run(runInTime);
}

}
