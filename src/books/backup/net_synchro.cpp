/*
 * Holds what synchronising has in common for all kinds of net disks: state, turns, progress and
 * messages, while subclasses do the traffic. begin() comes first, because awaitOthers() watches
 * the cancel token made there. awaitOthers() then takes s_running, which lets one run work at a
 * time, and end() must follow, or the others would wait on. transfer() takes the files one by one
 * and gathers what became of them in an Outcome.
 */
#include "books/backup/net_synchro.h"

#include "base/screen.h"
#include "base/string_ext.h"
#include "books/backup/web_dav_sync.h"
#include "net/nm.h"
#include "settings/trans.h"

namespace reader {

namespace {

// For those without an account of this kind.
class ICloudSync : public NetSynchro {
public:
    ICloudSync() : NetSynchro(WebDavItem::icloud()) { }
    Task<QList<LibraryFile>> getRemoteFiles() override { co_return QList<LibraryFile>(); }

protected:
    Task<QByteArray> readId() override { co_return QByteArray(); }
    Task<QList<LibraryFile>> setup() override
    {
        throw Error(Trans::tr("common_unsupported"));
        // Never reached, but it makes this a coroutine, so that the error arrives through the task
        // and not at the call.
        co_return QList<LibraryFile>();
    }
    Task<> makeFolder(QString) override { co_return; }
    Task<LibraryFile> uploadFile(QString, QString, Progress) override { co_return LibraryFile(); }
    Task<QList<LibraryFile>> getWaitingFiles() override { co_return QList<LibraryFile>(); }
    Task<> dropWaiting(QList<LibraryFile>, bool) override { co_return; }
    Task<> takeOver(QList<LibraryFile>, FilesByPath, Progress) override { co_return; }
    Task<> downloadFile(LibraryFile, QString, Progress) override { co_return; }
    bool endsAll(const std::exception_ptr&) const override { return true; }
};

// Of two libraries that come and go at once, each disk would get a part.
const NetSynchro* s_running = nullptr;

}

std::shared_ptr<NetSynchro> NetSynchro::of(const WebDavItem& account)
{
    // One object for each account id, kept until the program ends. A changed account is taken over
    // only while nothing runs; otherwise a later call does it.
    static QHash<qint64, std::shared_ptr<NetSynchro>> synchros;
    auto& synchro = synchros[account.id];
    if (!synchro && account.id == WebDavItem::icloud().id)
        synchro = std::make_shared<ICloudSync>();
    else if (!synchro)
        synchro = std::make_shared<WebDavSync>(account);
    else if (!synchro->isRunning() && synchro->account().toJson() != account.toJson()) {
        synchro->m_account = account;
        synchro->connectAnew({});
    }
    return synchro;
}

bool NetSynchro::isAnyUploading() { return s_running && s_running->isUploading(); }

QString NetSynchro::reasonOf(const std::exception_ptr& error)
{
    try {
        // Thrown again because only a catch can tell the error's type.
        std::rethrow_exception(error);
    } catch (const HttpError& http) {
        // This computer's disk may be the full one.
        return http.kind == HttpErrorKind::unknown ? http.message() : NM::errorMessageOf(http);
    } catch (...) {
        return Screen::shared().reasonOf(error);
    }
}

void NetSynchro::tellFailure(const char* title, const std::exception_ptr& error, const QString& more)
{
    printFailure(QString::fromLatin1(title), error);
    Screen::shared().toast(Trans::tr(title) + u": "_qs + reasonOf(error) + more, ToastKind::error, std::chrono::seconds(6));
}

NetSynchro::NetSynchro(WebDavItem account) : m_account(std::move(account)), m_items(DocItem::presets())
{
    // The logins of sites stay on this device.
    m_items.removeIf([](const DocItem& item) { return item.path == u".cookies"; });
}

void NetSynchro::begin(bool& isRunning)
{
    isRunning = true;
    // A cancelled token stays cancelled and would stop the new run at once. The connection gets
    // the same token, so cancel() reaches its requests too.
    m_cancel = CancelToken();
    m_progress = 0;
    m_done = m_count = 0;
    m_isWaiting = false;
    connectAnew(m_cancel);
    emit changed();
}

void NetSynchro::cancel()
{
    if (isRunning())
        m_cancel.cancel();
}

void NetSynchro::end()
{
    // Else nobody could look at the disk any more.
    if (m_cancel.isCancelled())
        connectAnew({});
    // A run that was cancelled while it waited for its turn comes here as well, and must not free
    // the turn of another.
    if (s_running == this)
        s_running = nullptr;
    m_isUploading = m_isDownloading = false;
    emit changed();
}

Task<> NetSynchro::awaitOthers()
{
    // Looks again every 200 ms. A cancelled run throws before it takes the turn. Nothing is
    // awaited between the last look and the assignment, so no other run on this thread can get in
    // between.
    while (s_running) {
        co_await sleepFor(std::chrono::milliseconds(200));
        m_cancel.throwIfCancelled();
    }
    s_running = this;
    emit changed();
}

Task<> NetSynchro::findNotes()
{
    const QByteArray id = co_await readId();
    // The account is copied before the work goes to the pool, where m_account must not be read
    // while it may change here.
    m_disk = co_await runOnPool([=, account = m_account] { return DiskNotes::nameOfDisk(id, account); });
}

void NetSynchro::setWaiting(bool isWaiting)
{
    if (std::exchange(m_isWaiting, isWaiting) != isWaiting)
        emit changed();
}

QString NetSynchro::step() const
{
    // A run without the turn shows as queued. With the turn, waiting goes before the count, which
    // reads like "3 / 10" and is empty while there are no files.
    if (s_running != this)
        return isRunning() ? Trans::tr("status_download_enqueued") : QString();
    if (m_isWaiting)
        return Trans::tr("backup_netdisk_waiting");
    return m_count > 0 ? QStringLiteral("%1 / %2").arg(m_done).arg(m_count) : QString();
}

std::shared_ptr<MyProgress> NetSynchro::newProgress()
{
    const auto root = std::make_shared<MyProgress>(QStringLiteral("sync_root"));
    // The root keeps this callback, so a strong pointer in it would keep the root alive forever.
    root->setOnChange([this, root = std::weak_ptr(root)] {
        if (const auto all = root.lock()) {
            m_progress = all->progress();
            emit changed();
        }
    });
    return root;
}

QString NetSynchro::Outcome::reasons() const
{
    QStringList reasons;
    for (const auto& [path, reason] : failed.asKeyValueRange())
        reasons += path + u": "_qs + reason;
    return StringExt::firstLines(reasons);
}

void NetSynchro::tellResult(const char* title, const Outcome& outcome) const
{
    QString text = Trans::tr(title) + u": "_qs
        + Trans::tr("backup_netdisk_result",
            {{"m", QString::number(outcome.done.size())}, {"n", QString::number(outcome.failed.size())}});
    if (!outcome.note.isEmpty())
        text += '\n' + outcome.note;
    // Failures come before cancelling: a cancelled run in which files failed still shows the error
    // with its reasons.
    if (outcome.failed.isEmpty())
        return Screen::shared().toast(text, outcome.isCancelled ? ToastKind::info : ToastKind::success);
    Screen::shared().toast(text + '\n' + outcome.reasons(), ToastKind::error, std::chrono::seconds(8));
}

Task<> NetSynchro::transfer(
    QList<LibraryFile> files, std::shared_ptr<MyProgress> progress, Transfer transfer, std::shared_ptr<Outcome> outcome)
{
    // The least weight of a file in the progress. One of 1,000 bytes counts as 102,400, so that
    // many small files move it visibly; one of 1,000,000 counts as it is. All steps are added
    // before the first transfer, so the total doesn't grow on the way.
    constexpr qint64 kSmallest = 102'400;
    std::vector<std::shared_ptr<MyProgress>> steps;
    for (const LibraryFile& file : files)
        steps.push_back(
            progress->addChild(std::make_shared<MyProgress>(file.path.section(u'/', -1), std::max(file.size, kSmallest))));
    m_count = files.size();
    m_done = 0;
    for (qsizetype i = 0; i < files.size() && !m_cancel.isCancelled(); ++i) {
        const auto step = steps[size_t(i)];
        try {
            outcome->done += co_await transfer(files[i], [step](double share) { step->setValue(share); });
        } catch (...) {
            // Asked first, since cancelling can end a transfer with an error that isn't the file's
            // failure. Errors that concern the whole disk go on to the caller, who keeps the
            // shared outcome; others are noted, and the next file follows.
            if (m_cancel.isCancelled())
                break;
            if (endsAll(std::current_exception()))
                throw;
            qWarning().noquote() << "--> left out" << files[i].path + ':' << currentErrorText();
            outcome->failed[files[i].path] = reasonOf(std::current_exception());
        }
        // Failed files count too: ten files with two failures end at "10 / 10".
        m_done = i + 1;
        step->setValue(1);
        emit changed();
    }
    outcome->isCancelled = m_cancel.isCancelled();
}

}
