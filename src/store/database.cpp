#include "store/database.h"

namespace reader::store {

Database::Worker::Worker(Opener opener) : m_opener(std::move(opener))
{
    m_pool.setMaxThreadCount(1);
    m_pool.setExpiryTimeout(-1);
}

Deferred<> Database::Worker::submit(std::function<void(Connection&)> job)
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
        return *m_connection;
    } catch (...) {
        m_failure = std::current_exception();
        m_failedUpTo = m_lastTicket;
        throw;
    }
}

Database::Database(Opener opener) : m_worker(std::make_shared<Worker>(std::move(opener))) { }

Database::~Database() { m_worker->finish(); }

Task<> Database::close()
{
    const auto worker = m_worker;
    co_await worker->close();
}

}
