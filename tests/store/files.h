// What the tests of the database files share.
#pragma once

#include "store/reader_database.h"

#include <QMutex>
#include <QTemporaryDir>
#include <QTest>

#include <optional>

namespace reader::store {

// Waits for the task; QCoro's own wait never ends for one that fails.
template <typename T> T finish(Task<T> task)
{
    const auto result = share<T>(std::move(task));
    while (!result.isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    std::optional<T> value;
    std::exception_ptr error;
    const auto take = [](Deferred<T> result, std::optional<T>* value, std::exception_ptr* error) -> Task<> {
        try {
            value->emplace(co_await result);
        } catch (...) {
            *error = std::current_exception();
        }
    };
    take(result, &value, &error);
    if (error)
        std::rethrow_exception(error);
    return std::move(*value);
}

template <typename F> auto runNow(Database& database, F job)
{
    if constexpr (std::is_void_v<std::invoke_result_t<F, Connection&>>)
        finish(database.run([job](Connection& c) { return job(c), true; }));
    else
        return finish(database.run(std::move(job)));
}

// What the job fails with; empty when it succeeds.
template <typename F> QString failureOf(Database& database, F job)
{
    try {
        runNow(database, std::move(job));
        return {};
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    }
}

// The lines that the program prints while it lives.
class Log {
public:
    Log()
    {
        s_lines = &m_lines;
        m_previous = qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& line) {
            const QMutexLocker lock(&s_mutex);
            s_lines->append(line);
        });
    }
    ~Log() { qInstallMessageHandler(m_previous); }
    QStringList lines() const
    {
        const QMutexLocker lock(&s_mutex);
        return m_lines;
    }
    int count(const QString& part) const { return int(lines().filter(part).size()); }

private:
    inline static QMutex s_mutex;
    inline static QStringList* s_lines = nullptr;
    QStringList m_lines;
    QtMessageHandler m_previous;
};

}
