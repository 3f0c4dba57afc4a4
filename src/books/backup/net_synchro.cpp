#include "books/backup/net_synchro.h"

#include "base/screen.h"
#include "books/backup/backup_file.h"
#include "books/backup/takeover.h"
#include "books/backup/web_dav_sync.h"
#include "books/file_care.h"
#include "net/nm.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "store/reader_database.h"

#include <QDir>
#include <QFile>

#include <sys/stat.h>

namespace reader {

namespace {

// By which a file is known on both sides.
std::pair<qint64, qint64> keyOf(const LibraryFile& file) { return {file.size, file.modified.toMSecsSinceEpoch()}; }

QHash<QString, LibraryFile> byPath(const QList<LibraryFile>& files)
{
    QHash<QString, LibraryFile> known;
    for (const LibraryFile& file : files)
        known[file.path] = file;
    return known;
}

bool isSynchronised(const QString& path)
{
    return LibraryFiles::isPart(path) && FsEntities::canNetSync(LibraryFiles::placeOf(path));
}

// The files of one side that the other lacks, or has otherwise.
QList<LibraryFile> different(QList<LibraryFile> files, const QHash<QString, LibraryFile>& others, const QStringList& prefixes)
{
    files.removeIf([&](const LibraryFile& file) {
        const auto other = others.constFind(file.path);
        const bool isSame = other != others.cend() && keyOf(*other) == keyOf(file);
        return isSame || !isSynchronised(file.path) || !(prefixes.isEmpty() || LibraryFiles::hasPrefix(file.path, prefixes));
    });
    return files;
}

bool isDatabase(const QString& path) { return path == LibraryFiles::dataFile || path == LibraryFiles::contentFile; }

std::shared_ptr<store::ReaderDatabase> databaseOf(const QString& path)
{
    return path == LibraryFiles::dataFile ? Dbm::dataDatabase() : Dbm::contentDatabase();
}

// Gives the file the time that it has on the server, unless it has changed since it was sent.
void takeTime(const QString& path, const Dbm::FileState& sent, const QDateTime& time)
{
    QFile file(path);
    struct stat now;
    if (!time.isValid() || !file.open(QIODevice::ReadOnly | QIODevice::ExistingOnly) || fstat(file.handle(), &now) != 0)
        return;
    const qint64 modified = qint64(now.st_mtim.tv_sec) * 1000 + now.st_mtim.tv_nsec / 1'000'000;
    if (now.st_size == sent.size && modified == sent.modified.toMSecsSinceEpoch())
        file.setFileTime(time, QFileDevice::FileModificationTime);
}

// For those without an account of this kind.
class ICloudSync : public NetSynchro {
public:
    ICloudSync() : NetSynchro(WebDavItem::icloud()) { }
    Task<QList<LibraryFile>> getRemoteFiles() override { co_return QList<LibraryFile>(); }

protected:
    Task<> setup() override
    {
        throw Error(Trans::tr("common_unsupported"));
        co_return;
    }
    Task<> makeFolder(QString) override { co_return; }
    Task<LibraryFile> uploadFile(QString, QString, Progress) override { co_return LibraryFile(); }
    Task<> downloadFile(LibraryFile, QString, Progress) override { co_return; }
    bool endsAll(const std::exception_ptr&) const override { return true; }
};

void tellResult(const char* title, int done, int all)
{
    const QString numbers
        = Trans::tr("backup_netdisk_result", {{"m", QString::number(done)}, {"n", QString::number(all - done)}});
    Screen::shared().toast(Trans::tr(title) + u": "_qs + numbers, done == all ? ToastKind::success : ToastKind::info);
}

// Call it inside a catch block.
void tellFailure(const char* title)
{
    qWarning().noquote() << "-->" << title << currentErrorText();
    const QString reason = NetSynchro::reasonOf(std::current_exception());
    Screen::shared().toast(Trans::tr(title) + u": "_qs + reason, ToastKind::error, std::chrono::seconds(6));
}

}

std::shared_ptr<NetSynchro> NetSynchro::of(const WebDavItem& account)
{
    static QHash<qint64, std::shared_ptr<NetSynchro>> synchros;
    auto& synchro = synchros[account.id];
    if (!synchro && account.id == WebDavItem::icloud().id)
        synchro = std::make_shared<ICloudSync>();
    else if (!synchro)
        synchro = std::make_shared<WebDavSync>(account);
    else if (!synchro->isRunning() && synchro->account().toJson() != account.toJson())
        synchro->setAccount(account);
    return synchro;
}

QString NetSynchro::reasonOf(const std::exception_ptr& error)
{
    try {
        std::rethrow_exception(error);
    } catch (const HttpError& http) {
        // It may be this disk that is full.
        return http.kind == HttpErrorKind::unknown ? http.message() : NM::errorMessageOf(http);
    } catch (...) {
        return Screen::shared().reasonOf(error);
    }
}

NetSynchro::NetSynchro(WebDavItem account) : m_account(std::move(account)), m_items(DocItem::presets())
{
    // The logins of sites stay on this device.
    m_items.removeIf([](const DocItem& item) { return item.path == u".cookies"; });
}

void NetSynchro::begin(bool& isRunning)
{
    isRunning = true;
    m_cancelRequested = false;
    m_progress = 0;
    emit changed();
}

void NetSynchro::end()
{
    m_isUploading = m_isDownloading = m_cancelRequested = false;
    emit changed();
}

std::shared_ptr<MyProgress> NetSynchro::newProgress()
{
    const auto root = std::make_shared<MyProgress>(QStringLiteral("sync_root"));
    root->setOnChange([this, root = std::weak_ptr(root)] {
        if (const auto all = root.lock()) {
            m_progress = all->progress();
            emit changed();
        }
    });
    return root;
}

Task<> NetSynchro::upload(bool optimize, QStringList prefixes)
{
    if (isRunning())
        co_return;
    begin(m_isUploading);
    Screen::shared().toast(Trans::tr("common_beginUpload"));
    try {
        co_await setup();
        const auto remote = byPath(co_await getRemoteFiles());
        const auto progress = newProgress();
        if (optimize)
            co_await this->optimize(prefixes, remote, progress);
        const auto files = co_await runOnPool([=] { return different(LibraryFiles::all(), remote, prefixes); });
        co_await makeFolders(files);
        const auto count = std::make_shared<Count>();
        co_await transfer(files, progress, [this](LibraryFile file, Progress progress) { return send(file, progress); }, count);
        tellResult("backup_netdisk_uploaded", count->done, count->all);
    } catch (...) {
        tellFailure("common_uploadFailure");
    }
    end();
}

// Whoever compacts a file gives it a new time: those that the server has already stay as they are.
Task<> NetSynchro::optimize(QStringList prefixes, QHash<QString, LibraryFile> remote, std::shared_ptr<MyProgress> progress)
{
    co_await optimizeUserData(progress);
    for (const QString& name : {LibraryFiles::dataFile, LibraryFiles::contentFile}) {
        const auto state = Dbm::FileState::of(LibraryFiles::placeOf(name));
        const bool isWanted = prefixes.isEmpty() || LibraryFiles::hasPrefix(name, prefixes);
        if (isWanted && state.size > 0 && keyOf(remote.value(name)) != keyOf({name, state.size, state.modified}))
            co_await Dbm::repair(databaseOf(name));
    }
}

Task<> NetSynchro::makeFolders(QList<LibraryFile> files)
{
    QStringList folders;
    for (const LibraryFile& file : files) {
        const QString folder = file.path.section(u'/', 0, -2);
        if (!folder.isEmpty() && !folders.contains(folder))
            folders += folder;
    }
    for (const QString& folder : folders) {
        try {
            co_await makeFolder(folder);
        } catch (...) {
            if (endsAll(std::current_exception()))
                throw;
            qWarning().noquote() << "创建目录失败: " + folder + u", "_qs + currentErrorText();
        }
    }
}

Task<> NetSynchro::send(LibraryFile file, Progress progress)
{
    const QString place = LibraryFiles::placeOf(file.path);
    if (!isDatabase(file.path)) {
        const auto state = Dbm::FileState::of(place);
        const LibraryFile sent = co_await uploadFile(file.path, place, progress);
        co_await runOnPool([=] { takeTime(place, state, sent.modified); });
        co_return;
    }
    const DatabaseCopy copy = co_await copyDatabase(file.path);
    const LibraryFile sent = co_await uploadFile(file.path, copy.path, progress);
    // On its worker nobody writes meanwhile.
    co_await databaseOf(file.path)->run([=](store::Connection&) { takeTime(place, copy.state, sent.modified); });
}

Task<> NetSynchro::transfer(
    QList<LibraryFile> files, std::shared_ptr<MyProgress> progress, Transfer transfer, std::shared_ptr<Count> count)
{
    constexpr qint64 kSmallest = 102'400;
    std::vector<std::shared_ptr<MyProgress>> steps;
    for (const LibraryFile& file : files)
        steps.push_back(
            progress->addChild(std::make_shared<MyProgress>(file.path.section(u'/', -1), std::max(file.size, kSmallest))));
    count->all = int(files.size());
    for (qsizetype i = 0; i < files.size() && !m_cancelRequested; ++i) {
        const auto step = steps[size_t(i)];
        try {
            co_await transfer(files[i], [step](double share) { step->setValue(share); });
            ++count->done;
        } catch (...) {
            if (endsAll(std::current_exception()))
                throw;
            qWarning().noquote() << "--> left out" << files[i].path + ':' << currentErrorText();
        }
        step->setValue(1);
    }
}

Task<> NetSynchro::download(QStringList prefixes)
{
    if (isRunning())
        co_return;
    begin(m_isDownloading);
    Screen::shared().toast(Trans::tr("common_downloading"));
    const Takeover takeover(Takeover::received(m_account.id));
    const auto count = std::make_shared<Count>();
    std::exception_ptr failure;
    try {
        const auto remote = co_await getRemoteFiles();
        const auto files = co_await runOnPool([=] { return different(remote, byPath(LibraryFiles::all()), prefixes); });
        co_await takeover.prepare();
        const auto receive = [this, folder = takeover.filesFolder()](LibraryFile file, Progress progress) {
            return downloadFile(file, folder + '/' + file.path, progress);
        };
        try {
            co_await transfer(files, newProgress(), receive, count);
        } catch (...) {
            // What has come whole goes in.
            failure = std::current_exception();
        }
        if (count->done > 0)
            co_await takeover.run();
        if (failure)
            std::rethrow_exception(failure);
        tellResult("backup_netdisk_downloaded", count->done, count->all);
    } catch (...) {
        tellFailure("common_downloadFailure");
    }
    co_await takeover.drop();
    end();
}

}
