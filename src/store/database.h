// A SQLite file with a worker of its own, on which all its statements run in the order of the calls.
//
//     const auto books = co_await db.run([=](Connection& c) { return c.select(tables::books, where("shelf = 1")); });
//
// A job runs whole: no other statement slips in between. It works on values, since records, preferences and events
// belong to the interface thread. Its result or exception comes back there, and the events that go with a write are
// fired there once it has succeeded:
//
//     return db.execute({"UPDATE books SET read_config = ? WHERE book_url = ?", config, url}, ShelfEvent {{url}});
#pragma once

#include "store/connection.h"

#include "base/events.h"

#include <QThreadPool>

#include <atomic>

namespace reader::store {

class Database {
public:
    // Runs on the worker at the first job, and again at a later one after it has failed.
    using Opener = std::function<std::unique_ptr<Connection>()>;

    using Job = std::function<void(Connection&)>;

    // What comes after the opening runs behind the jobs that waited for it.
    explicit Database(Opener opener, Job afterOpening = {});
    // Waits for the jobs under way, so that no write is lost.
    virtual ~Database();
    Q_DISABLE_COPY_MOVE(Database)

    template <typename F, typename... E> Task<std::invoke_result_t<F, Connection&>> run(F job, E... events)
    {
        m_group.reset();
        return runOn<F, E...>(
            [worker = m_worker](Job job) { return worker->submit(std::move(job)); }, std::move(job), std::move(events)...);
    }

    // The same for small jobs that come in numbers. Each commit waits for the disk: jobs that wait at the same time share
    // one. One that fails is undone by itself. A job may run twice, when the common commit fails.
    template <typename F, typename... E> Task<std::invoke_result_t<F, Connection&>> runTogether(F job, E... events)
    {
        return runOn<F, E...>([this](Job job) { return join(std::move(job)); }, std::move(job), std::move(events)...);
    }

    // One statement as a job. Returns how many rows it changed.
    template <typename... E> Task<qint64> execute(Sql sql, E... events)
    {
        return run([sql = std::move(sql)](Connection& c) { return c.execute(sql); }, std::move(events)...);
    }

    // Runs the job on the worker while the file is closed: it may be replaced there. Jobs that come meanwhile wait, and open
    // the file anew.
    Task<> whileClosed(std::function<void()> job);
    // Ends the jobs under way and frees the file. Later jobs fail.
    Task<> close();

private:
    class Worker {
    public:
        Worker(Opener opener, Job afterOpening);
        Deferred<> submit(Job job);
        Deferred<> whileClosed(std::function<void()> job);
        Deferred<> close();
        void finish() { m_pool.waitForDone(); }

    private:
        Connection& connection(quint64 ticket);

        Opener m_opener;
        Job m_afterOpening;
        std::unique_ptr<Connection> m_connection;
        bool m_isClosed = false;
        std::atomic<quint64> m_lastTicket = 0;
        // Why the last opening failed. The jobs that waited for it fail with it, later ones try again.
        std::exception_ptr m_failure;
        quint64 m_failedUpTo = 0;
        QThreadPool m_pool;
    };

    // Jobs that share a transaction, until the worker begins with them or another job comes between.
    struct Group;
    Deferred<> join(Job job);
    static Task<> runGroup(std::shared_ptr<Worker> worker, std::shared_ptr<Group> group);

    // The submitter hands the job to the worker, and holds that, so that calls under way outlive the object.
    template <typename F, typename... E>
    static Task<std::invoke_result_t<F, Connection&>> runOn(std::function<Deferred<>(Job)> submit, F job, E... events)
    {
        using T = std::invoke_result_t<F, Connection&>;
        if constexpr (std::is_void_v<T>) {
            co_await submit(std::move(job));
            (Event::bus().fire(std::move(events)), ...);
        } else {
            const auto result = std::make_shared<std::optional<T>>();
            co_await submit([job = std::move(job), result](Connection& c) mutable { result->emplace(job(c)); });
            (Event::bus().fire(std::move(events)), ...);
            co_return std::move(**result);
        }
    }

    std::shared_ptr<Worker> m_worker;
    std::shared_ptr<Group> m_group;
};

}
