// Fetches files into the program's folders and keeps the list of them. Belongs to the interface thread.
#pragma once

#include "base/executors.h"
#include "model/down_task.h"
#include "net/http_client.h"

#include <QList>

#include <functional>

namespace reader {

class FileDownloader {
public:
    // Told each change of a task, also while it grows.
    explicit FileDownloader(std::function<void(const DownTaskPtr&)> onUpdate) : m_onUpdate(std::move(onUpdate)) { }

    // Reads the list, once; everything else waits for it. What the program's end has cut off is paused.
    Task<> start();
    const QList<DownTaskPtr>& allTasks() const { return m_tasks; }

    // Whether the list has the address.
    Task<bool> hasTask(QString url);
    // What has ended is fetched anew, in place of its file. False for an address on its way.
    Task<bool> enqueue(QString url, QString fileName, bool isChosen);
    Task<> pause(DownTaskPtr task);
    // Loads the file from its beginning.
    Task<> resume(DownTaskPtr task);
    // Removes the tasks with their files.
    Task<> remove(QList<DownTaskPtr> tasks);
    // Gives the file another name. False when that is impossible: the name has to be plain, and free in the folder.
    Task<bool> rename(DownTaskPtr task, QString fileName);

private:
    DownTaskPtr taskOf(const QString& url) const;
    QStringList names() const;
    Task<> load();
    Task<> change(DownTaskPtr task, DownStatus status);
    void begin(const DownTaskPtr& task);
    Task<> transfer(DownTaskPtr task, CancelToken cancel, std::optional<Deferred<>> previous);
    Task<HttpResponse> save(DownTaskPtr task, HttpRequest request);
    Task<> takeName(DownTaskPtr task, QStringList sent);
    void report(const DownTaskPtr& task, qint64 received, qint64 total);

    std::function<void(const DownTaskPtr&)> m_onUpdate;
    SharedLoad<> m_load;
    bool m_isLoaded = false;
    QList<DownTaskPtr> m_tasks;
    // About the local network: where links may lead there, and how many times the user has said no.
    SerialExecutor m_questions;
    QList<LocalServer> m_open;
    int m_refusals = 0;
};

}
