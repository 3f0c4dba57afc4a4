/*
 * Runs jobs on one worker thread that owns the connection and opens it when a job first needs it.
 * Jobs given to join gather in a group until the worker begins it, and then share one transaction
 * with a savepoint each. runGroup afterwards settles each member's Deferred with its own result.
 */
#include "store/database.h"

#include "store/own_file.h"
#include "store/spare_room.h"

#include <QScopeGuard>

namespace reader::store {

namespace {
// Each worker has one thread, and keeps it.
thread_local OwnFile ownFile;
}

Database::Worker::Worker(Opener opener, Job afterOpening) : m_opener(std::move(opener)), m_afterOpening(std::move(afterOpening))
{
    // A single thread that never expires runs the jobs in order and keeps the thread-local ownFile
    // in step with the connection.
    m_pool.setMaxThreadCount(1);
    m_pool.setExpiryTimeout(-1);
}

Deferred<> Database::Worker::submit(Job job)
{
    const auto ticket = ++m_lastTicket;
    return runOnPool(
        [this, ticket, job = std::move(job)] {
            const auto end = qScopeGuard(SpareRoom::giveBack);
            try {
                job(connection(ticket));
            } catch (...) {
                ownFile.look(std::current_exception());
                throw;
            }
        },
        &m_pool);
}

Deferred<> Database::Worker::whileClosed(std::function<void()> job)
{
    return runOnPool(
        [this, job = std::move(job)] {
            // The next submitted job opens the file again, unlike after close.
            m_connection.reset();
            ownFile.forget();
            job();
        },
        &m_pool);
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
    if (m_connection && ownFile.isLost())
        m_connection.reset();
    if (m_connection)
        return *m_connection;
    // Jobs that were waiting when opening failed get the same error without another attempt. If
    // job 1 fails while 3 is the last ticket, 2 and 3 fail too, and 4 tries anew.
    if (m_failure && ticket <= m_failedUpTo)
        std::rethrow_exception(m_failure);
    try {
        ownFile.awaitReturn();
        m_connection = m_opener();
        ownFile.opened(*m_connection);
        m_failure = nullptr;
    } catch (...) {
        m_failure = std::current_exception();
        m_failedUpTo = m_lastTicket;
        throw;
    }
    // Queued as a task of its own, so it runs behind jobs that already wait. The connection may be
    // gone by then.
    if (m_afterOpening)
        m_pool.start([this] {
            if (m_connection)
                m_afterOpening(*m_connection);
        });
    return *m_connection;
}

struct Database::Group {
    struct Member {
        Job job;
        Deferred<> ended;
        std::exception_ptr error;
    };

    std::mutex mutex;
    std::vector<Member> members;
    bool hasBegun = false;

    void run(Connection& connection);
};

void Database::Group::run(Connection& connection)
{
    {
        // From here on join adds no more members, so the list can be walked without the lock.
        const std::lock_guard lock(mutex);
        hasBegun = true;
    }
    const auto runMember = [&](Member& member) {
        member.error = nullptr;
        try {
            connection.transaction([&] { member.job(connection); });
        } catch (...) {
            member.error = std::current_exception();
            ownFile.look(member.error);
        }
    };
    try {
        connection.transaction([&] {
            for (Member& member : members) {
                runMember(member);
                // A full disk, say, undoes everything at once.
                if (!connection.isInTransaction())
                    throw Error(QStringLiteral("the common transaction was lost"));
            }
        });
    } catch (...) {
        // The common transaction failed, so nothing of it was kept. Each member runs again in its
        // own transaction, which means that a job may run twice and must bear that. runMember
        // clears the error of the first round.
        std::ranges::for_each(members, runMember);
    }
}

Deferred<> Database::join(Job job)
{
    const Deferred<> ended;
    if (m_group) {
        // The same lock guards hasBegun in run: a job either gets in before the group begins or
        // starts a new group.
        const std::lock_guard lock(m_group->mutex);
        if (!m_group->hasBegun) {
            m_group->members.push_back({std::move(job), ended, nullptr});
            return ended;
        }
    }
    m_group = std::make_shared<Group>();
    m_group->members.push_back({std::move(job), ended, nullptr});
    start(runGroup(m_worker, m_group), QStringLiteral("jobs of the database"));
    return ended;
}

// Both pointers are taken by value, so worker and group outlive a Database that is destroyed
// meanwhile.
Task<> Database::runGroup(std::shared_ptr<Worker> worker, std::shared_ptr<Group> group)
{
    std::exception_ptr failure;
    try {
        co_await worker->submit([group](Connection& connection) { group->run(connection); });
    } catch (...) {
        failure = std::current_exception();
        // The file couldn't be opened: whoever comes now begins anew.
        const std::lock_guard lock(group->mutex);
        // run may not have been reached, and join must not add to the list while it is walked
        // below.
        group->hasBegun = true;
    }
    for (const auto& member : group->members) {
        if (const auto error = failure ? failure : member.error)
            member.ended.reject(error);
        else
            member.ended.resolve();
    }
}

Database::Database(Opener opener, Job afterOpening)
    : m_worker(std::make_shared<Worker>(std::move(opener), std::move(afterOpening)))
{
}

Database::~Database() { m_worker->finish(); }

Task<> Database::whileClosed(std::function<void()> job)
{
    // Jobs that join from now on form a new group and can't slip into one that was queued before
    // this job.
    m_group.reset();
    const auto worker = m_worker;
    co_await worker->whileClosed(std::move(job));
}

Task<> Database::close()
{
    const auto worker = m_worker;
    co_await worker->close();
}

}
