// What the user asked for: in place of start(), so that a failure isn't only printed.
#pragma once

#include "base/cancel_token.h"
#include "base/page_task.h"
#include "base/screen.h"

namespace reader {

namespace detail {
inline void tellFailure(const QString& action, const std::exception_ptr& error)
{
    try {
        std::rethrow_exception(error);
    } catch (const CancelledError&) {
    } catch (...) {
        Screen::shared().tellFailure(action, error);
    }
}
}

// Lets it run. What fails in it is printed, and said once on the screen, where the action has the name of its text's key.
template <typename T> void startForUser(Task<T> task, QString action)
{
    const auto report = [](Task<T> task, QString action) -> Task<> {
        try {
            co_await task;
        } catch (...) {
            printFailure(action, std::current_exception());
            detail::tellFailure(action, std::current_exception());
        }
    };
    report(std::move(task), std::move(action));
}
template <typename T> void startForUser(const PageTask<T>& task, QString action)
{
    start(task, action, [action](const std::exception_ptr& error) {
        if (error)
            detail::tellFailure(action, error);
    });
}

}
