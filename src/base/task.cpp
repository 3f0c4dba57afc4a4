/*
 * Moves work into later turns of the application's event loop and turns exceptions into log lines.
 * sleepFor() and roundRobin() wait on a Deferred that a timer or a posted function resolves, and
 * post() runs its work inside guarded().
 */
#include "base/task.h"

#include <QDebug>

#include <cxxabi.h>

namespace reader {

QString currentErrorText()
{
    // Thrown again to sort it by type; with no exception being handled this would end the process.
    try {
        throw;
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    } catch (...) {
        const auto* type = abi::__cxa_current_exception_type();
        return QString::fromLatin1(type ? type->name() : "unknown error");
    }
}

void post(std::function<void()> function)
{
    // After the application object has gone there is no loop left to run anything.
    if (auto* application = QCoreApplication::instance())
        QMetaObject::invokeMethod(
            application, [function = std::move(function)] { guarded("posted work", function); }, Qt::QueuedConnection);
}

void guarded(const char* operation, const std::function<void()>& function)
{
    try {
        function();
    } catch (...) {
        qWarning().noquote() << "-->" << operation << "failed:" << currentErrorText();
    }
}

void printFailure(const QString& operation, const std::exception_ptr& error)
{
    // Rethrown inside guarded(), whose catch block makes it the current error for
    // currentErrorText().
    guarded(operation.toUtf8(), [&] { std::rethrow_exception(error); });
}

Task<> sleepFor(std::chrono::milliseconds time)
{
    const Deferred<> woken;
    QTimer::singleShot(time, qApp, [woken] { woken.resolve(); });
    co_await woken;
}

Task<> roundRobin()
{
    const Deferred<> turn;
    post([turn] { turn.resolve(); });
    co_await turn;
}

}
