#include "books/file_downloader.h"

#include "base/file_ext.h"
#include "base/import_types.h"
#include "base/regex.h"
#include "base/screen.h"
#include "books/readability.h"
#include "net/hosts.h"
#include "rules/source_hosts.h"
#include "settings/own_path.h"
#include "store/dbm.h"
#include "store/down_task_dbm.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>

namespace reader {

using namespace std::chrono_literals;

namespace {

// The pages show what a download does twice a second.
constexpr qint64 kReportInterval = 500;
// A rate from before a longer rest says nothing about this one.
constexpr qint64 kLongestSample = 60'000;

// For speeds: the clock may be set back meanwhile.
qint64 now() { return QDeadlineTimer::current().deadline(); }

// An answer without end would fill the disk. Models, films and archives may be large; lists, books, fonts and pictures aren't.
qint64 largestOf(const QString& fileName)
{
    using enum ImportType;
    for (const ImportType type : {book, source, font, image, theme}) {
        if (FileExt::belongTo(fileName, ImportTypes::extensions(type)))
            return 200 << 20;
    }
    return qint64(4) << 30;
}

bool isOfKnownKind(const QString& fileName) { return FileExt::belongTo(fileName, ImportTypes::supportedExtensions()); }

// What an answer calls its file, the best name first: cloud disks and short links tell it only there.
QStringList namesIn(const HttpResponse& response)
{
    static const Regex encoded(u"filename\\*\\s*=[^';]*'[^';]*'([^;\\s\"]+)"_qs, Regex::IgnoreCase);
    static const Regex plain(u"filename\\s*=\\s*(?:\"([^\"]+)\"|([^;]+))"_qs, Regex::IgnoreCase);
    const QString header = response.header(u"content-disposition"_qs);
    QStringList names;
    for (const Regex* form : {&encoded, &plain}) {
        if (const auto match = form->match(header))
            names += match->text(1) + match->text(2);
    }
    // A page that stands in place of the file may name it in its address: "login?next=/a.epub".
    if (!response.header(u"content-type"_qs).startsWith(u"text/html", Qt::CaseInsensitive))
        names += response.finalUrl;
    return names;
}

// Waits for the disk twice a second for each download: nobody waits for that.
void note(const DownTaskPtr& task) { start(Dbm::downTask().update(task), QStringLiteral("store how far a download is")); }

}

Task<> FileDownloader::start()
{
    if (!m_isLoaded)
        co_await m_load.run([this] { return load(); });
}

Task<> FileDownloader::load()
{
    m_tasks = co_await Dbm::downTask().gets();
    for (const DownTaskPtr& task : m_tasks) {
        if (task->status == DownStatus::running || task->status == DownStatus::enqueued)
            task->status = DownStatus::paused;
    }
    m_isLoaded = true;
}

DownTaskPtr FileDownloader::taskOf(const QString& url) const
{
    // After a restart a task has its stored form.
    const QString stored = DownTaskDbm::storedUrl(url);
    const auto task
        = std::ranges::find_if(m_tasks, [&](const DownTaskPtr& task) { return DownTaskDbm::storedUrl(task->url) == stored; });
    return task == m_tasks.end() ? nullptr : *task;
}

QStringList FileDownloader::names() const
{
    QStringList names;
    for (const DownTaskPtr& task : m_tasks)
        names += task->fileName;
    return names;
}

Task<bool> FileDownloader::hasTask(QString url)
{
    co_await start();
    co_return taskOf(url) != nullptr;
}

Task<bool> FileDownloader::enqueue(QString url, QString fileName, bool isChosen)
{
    co_await start();
    if (const DownTaskPtr known = taskOf(url)) {
        known->isChosen = isChosen;
        if (isNotFinalState(known->status))
            co_return false;
        known->url = url;
        known->createAt = QDateTime::currentMSecsSinceEpoch();
        co_await resume(known);
        co_return true;
    }
    const DownTaskPtr task = DownTask::fromUrl(url, names(), fileName);
    task->isChosen = isChosen;
    m_tasks += task;
    const CancelToken cancel = task->cancelToken;
    try {
        co_await Dbm::downTask().add(task);
    } catch (...) {
        m_tasks.removeOne(task);
        throw;
    }
    // The task may have been paused or removed meanwhile.
    if (!cancel.isCancelled())
        co_await resume(task);
    co_return true;
}

Task<> FileDownloader::change(DownTaskPtr task, DownStatus status)
{
    task->status = status;
    task->speed = 0;
    m_onUpdate(task);
    co_await Dbm::downTask().update(task);
}

Task<> FileDownloader::pause(DownTaskPtr task)
{
    task->cancelToken.cancel();
    co_await change(task, DownStatus::paused);
}

Task<> FileDownloader::resume(DownTaskPtr task)
{
    begin(task);
    co_await change(task, DownStatus::running);
}

void FileDownloader::begin(const DownTaskPtr& task)
{
    task->cancelToken.cancel();
    task->cancelToken = CancelToken();
    task->completedUnitCount = 0;
    task->progress = -1;
    task->speed = 0;
    task->speedSampleTime = now();
    task->transfer = share<void>(transfer(task, task->cancelToken, task->transfer));
}

Task<> FileDownloader::transfer(DownTaskPtr task, CancelToken cancel, std::optional<Deferred<>> previous)
{
    // The transfer before cleans up the file in which this one will grow.
    if (previous)
        co_await *previous;
    else
        co_await roundRobin();
    if (cancel.isCancelled())
        co_return;
    DownStatus status = DownStatus::complete;
    try {
        HttpRequest request;
        request.url = task->url;
        request.stallTimeout = 60s;
        // Many sites give files to members only, and know them by cookie and name.
        request.useCookies = true;
        if (const auto visitor = Readability::visitorAt(task->url))
            request.headers.emplace_back(u"User-Agent"_qs, *visitor);
        request.maxBody = largestOf(task->fileName);
        request.cancel = cancel;
        request.onProgress = [this, task, cancel](qint64 received, qint64 total) {
            if (!cancel.isCancelled())
                report(task, received, total);
        };
        const HttpResponse response = co_await save(task, std::move(request));
        if (!isOfKnownKind(task->fileName) && !cancel.isCancelled())
            co_await takeName(task, namesIn(response));
        const qint64 size = QFileInfo(task->filePath()).size();
        task->completedUnitCount = task->totalUnitCount = size;
        task->progress = 1;
    } catch (...) {
        if (!cancel.isCancelled())
            qWarning().noquote() << "downloading" << task->url + ':' << currentErrorText();
        task->failure = Screen::shared().reasonOf(std::current_exception());
        status = DownStatus::failed;
    }
    // Whoever has stopped it has said how the task stands.
    if (cancel.isCancelled())
        co_return;
    cancel.cancel();
    try {
        co_await change(task, status);
    } catch (...) {
        printFailure(QStringLiteral("store how a download ended"), std::current_exception());
    }
}

// Without its kind the file couldn't be imported.
Task<> FileDownloader::takeName(DownTaskPtr task, QStringList sent)
{
    for (const QString& name : sent) {
        const QString free = DownTask::fromUrl(name, names())->fileName;
        if (isOfKnownKind(free) && co_await rename(task, free))
            co_return;
    }
}

// Links lead anywhere: into the local network only where the user has sent the program himself, or lets it.
Task<HttpResponse> FileDownloader::save(DownTaskPtr task, HttpRequest request)
{
    const QString own = hosts::hostOf(task->url);
    const bool isGiven = task->isChosen && hosts::isLocalHost(own);
    const int refusals = m_refusals;
    const auto closed = std::make_shared<std::optional<LocalServer>>();
    request.mayBeLocal = [=, open = m_open](const LocalServer& server) {
        const bool isOpen = SourceHosts::s_reachAll || (isGiven && server.host == own) || open.contains(server);
        if (!isOpen && server.host == own)
            *closed = server;
        return isOpen;
    };
    std::exception_ptr refusal;
    try {
        co_return co_await http::save(request, task->filePath());
    } catch (...) {
        refusal = std::current_exception();
    }
    if (!*closed)
        std::rethrow_exception(refusal);
    const LocalServer server = **closed;
    auto turn = co_await m_questions.turn();
    // A list may name every device at home: one no is for all that were on their way.
    if (!m_open.contains(server) && refusals == m_refusals) {
        if (co_await SourceHosts::ask(task->fileName, server))
            m_open += server;
        else
            ++m_refusals;
    }
    turn.reset();
    if (!m_open.contains(server))
        std::rethrow_exception(refusal);
    request.mayBeLocal = [server](const LocalServer& other) { return other == server; };
    co_return co_await http::save(request, task->filePath());
}

void FileDownloader::report(const DownTaskPtr& task, qint64 received, qint64 total)
{
    const qint64 time = now();
    const qint64 elapsed = time - task->speedSampleTime;
    if (elapsed < kReportInterval)
        return;
    const double speed = double(received - task->completedUnitCount) * 1000 / double(elapsed);
    const bool isFirst = task->speed <= 0 || elapsed > kLongestSample;
    task->speed = isFirst ? speed : (3 * task->speed + speed) / 4;
    task->speedSampleTime = time;
    task->completedUnitCount = received;
    task->totalUnitCount = total;
    task->progress = total > 0 ? std::min(1.0, double(received) / double(total)) : -1;
    note(task);
    m_onUpdate(task);
}

Task<> FileDownloader::remove(QList<DownTaskPtr> tasks)
{
    QStringList ids;
    for (const DownTaskPtr& task : tasks) {
        task->cancelToken.cancel();
        if (isNotFinalState(task->status))
            task->status = DownStatus::paused;
        ids += task->id;
    }
    // Until a transfer has cleaned up, its name isn't free.
    for (const DownTaskPtr& task : tasks) {
        if (task->transfer)
            co_await *task->transfer;
    }
    co_await Dbm::downTask().removeIds(ids);
    m_tasks.removeIf([&](const DownTaskPtr& task) { return ids.contains(task->id); });
}

Task<bool> FileDownloader::rename(DownTaskPtr task, QString fileName)
{
    const QFileInfo target(QFileInfo(task->filePath()).dir(), fileName);
    const bool isTaken = std::ranges::any_of(m_tasks,
        [&](const DownTaskPtr& other) { return other != task && other->folder == task->folder && other->fileName == fileName; });
    // Doesn't replace a file.
    if (!isPlainName(fileName) || isTaken || !QFile::rename(task->filePath(), target.filePath()))
        co_return false;
    const QString old = std::exchange(task->fileName, fileName);
    try {
        if (co_await Dbm::downTask().rename(task->id, fileName) > 0)
            co_return true;
    } catch (...) {
        printFailure(QStringLiteral("rename a download"), std::current_exception());
    }
    QFile::rename(task->filePath(), QFileInfo(target.dir(), old).filePath());
    task->fileName = old;
    co_return false;
}

}
