// What the tests of the database files share.
#pragma once

#include "store/reader_database.h"
#include "support/outcome.h"

#include <QMutex>
#include <QTemporaryDir>
#include <QTest>

#include <optional>

namespace reader::store {

template <typename F> auto runNow(Database& database, F job) { return await(database.run(std::move(job))); }

// What the job fails with; empty when it succeeds.
template <typename F> QString failureOf(Database& database, F job) { return reader::failureOf(database.run(std::move(job))); }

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
