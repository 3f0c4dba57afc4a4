#include "store/database.h"

namespace reader::store {

Database::Worker::Worker(Opener opener, Job afterOpening) : m_opener(std::move(opener)), m_afterOpening(std::move(afterOpening))
{
    m_pool.setMaxThreadCount(1);
    m_pool.setExpiryTimeout(-1);
}

Deferred<> Database::Worker::submit(Job job)
{
    const auto ticket = ++m_lastTicket;
    return runOnPool([this, ticket, job = std::move(job)] { job(connection(ticket)); }, &m_pool);
}

Deferred<> Database::Worker::close()
{
    return runOnPool(
        [this] {
            m_isClosed = true;
            m_connection.reset();
        },
        &m_pool);
}

Connection& Database::Worker::connection(quint64 ticket)
{
    if (m_isClosed)
        throw Error(QStringLiteral("the database is closed"));
    if (m_connection)
        return *m_connection;
    if (m_failure && ticket <= m_failedUpTo)
        std::rethrow_exception(m_failure);
    try {
        m_connection = m_opener();
        m_failure = nullptr;
    } catch (...) {
        m_failure = std::current_exception();
        m_failedUpTo = m_lastTicket;
        throw;
    }
    if (m_afterOpening)
        m_pool.start([this] {
            if (m_connection)
                m_afterOpening(*m_connection);
        });
    return *m_connection;
}

Database::Database(Opener opener, Job afterOpening)
    : m_worker(std::make_shared<Worker>(std::move(opener), std::move(afterOpening)))
{
}

Database::~Database() { m_worker->finish(); }

Task<> Database::close()
{
    const auto worker = m_worker;
    co_await worker->close();
}

}
