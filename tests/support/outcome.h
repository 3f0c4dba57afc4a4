// Runs the event loop until a task ends.
#pragma once

#include "base/page_task.h"

#include <QEventLoop>

namespace reader {

// What the task gives; its error is thrown on.
template <typename T> T await(Task<T> task)
{
    const Deferred<T> result = share<T>(std::move(task));
    const auto loop = std::make_shared<QEventLoop>();
    const auto leave = [](Deferred<T> result, std::shared_ptr<QEventLoop> loop) -> Task<> {
        try {
            co_await result;
        } catch (...) {
        }
        loop->quit();
    };
    if (!result.isDone()) {
        leave(result, loop);
        loop->exec();
    }
    // The task itself may have the program end.
    while (!result.isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return result.operator co_await().await_resume();
}

// What the task fails with; empty when it succeeds.
template <typename T> QString failureOf(Task<T> task)
{
    try {
        await(std::move(task));
        return {};
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    }
}

// Until it ends, with its page or by itself; an error is printed.
inline void await(const PageTask<>& task)
{
    start(task, QStringLiteral("what the test waits for"));
    while (task.isRunning())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

}
