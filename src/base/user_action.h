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

// Lets the task run. What fails in it is printed, and said once on the screen, by the key of the action's text. `putBack` then
// undoes what a page has shown already.
template <typename T> void startForUser(Task<T> task, QString action, std::function<void()> putBack = {})
{
    const auto report = [](Task<T> task, QString action, std::function<void()> putBack) -> Task<> {
        try {
            co_await task;
        } catch (...) {
            printFailure(action, std::current_exception());
            detail::tellFailure(action, std::current_exception());
            if (putBack)
                putBack();
        }
    };
    report(std::move(task), std::move(action), std::move(putBack));
}
template <typename T> void startForUser(PageTask<T> task, QString action)
{
    start(task, action);
    task.whenDone([action](const std::exception_ptr& error) {
        if (error)
            detail::tellFailure(action, error);
    });
}

}
