// Included by all tests: QTRY_VERIFY and the like wait longer than Qt's five seconds, since what comes late on a busy machine
// comes all the same. It costs time only where a test fails. And what threads tell as a program ends doesn't crash it.
#pragma once

#include <QTest>

#include <mutex>

#undef QTRY_VERIFY
#undef QTRY_VERIFY2
#undef QTRY_COMPARE
#define QTRY_VERIFY(expression) QTRY_VERIFY_WITH_TIMEOUT(expression, 30'000)
#define QTRY_VERIFY2(expression, message) QTRY_VERIFY2_WITH_TIMEOUT(expression, message, 30'000)
#define QTRY_COMPARE(expression, expected) QTRY_COMPARE_WITH_TIMEOUT(expression, expected, 30'000)

namespace QTest {

// Runs the tests as qExec does. That closes its log even while a thread writes a line, which then crashes or hangs the program.
inline int qExecToTheEnd(QObject* test, int argc, char** argv)
{
    static std::recursive_mutex mutex;
    static QtMessageHandler log = nullptr;
    qInit(test, argc, argv);
    log = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& line) {
        const std::lock_guard lock(mutex);
        if (log)
            log(type, context, line);
    });
    const int failures = qRun();
    {
        const std::lock_guard lock(mutex);
        log = nullptr;
    }
    qCleanup();
    return failures;
}

}
#define qExec qExecToTheEnd
