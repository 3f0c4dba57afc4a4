#include "books/file_care.h"

#include "base/events.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "base/version.h"
#include "books/book_format.h"
#include "books/book_services.h"
#include "books/book_utils.h"
#include "books/file_chapters.h"
#include "books/file_copy.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/down_task_dbm.h"
#include "store/search_book_dbm.h"

#include <QDir>
#include <QDirIterator>
#include <QSet>

namespace reader {

namespace {

constexpr qint64 kCacheDays = 8;

// The version and build that ran last.
class LastRun {
public:
    LastRun(QString version, qint64 build) : m_version(std::move(version)), m_build(build) { }

    bool isBelow(const QString& version) const { return Version {m_version} < Version {version}; }
    bool isBelow(const QString& version, qint64 build) const { return m_version == version && m_build < build; }
    bool isOther(const QString& version, qint64 build) const { return isBelow(version) || m_build != build; }

private:
    QString m_version;
    qint64 m_build;
};

void removeFromRoot(const QStringList& names)
{
    const QDir root(FsEntities::rootPath());
    for (const QString& name : names) {
        const QFileInfo entry(root.filePath(name));
        if (!entry.exists())
            continue;
        qInfo().noquote() << "remove:" << entry.filePath();
        if (entry.isDir() && !entry.isSymLink())
            QDir(entry.filePath()).removeRecursively();
        else
            QFile::remove(entry.filePath());
    }
}

// What former versions unpacked for their web pages. Downloads may lie in one of these folders, too.
Task<> removeWebBundle()
{
    QStringList names {u"web"_qs, u"own"_qs, u"reader"_qs, u"assets"_qs, u"index.html"_qs, u"favicon.ico"_qs};
    for (const DownTaskPtr& download : co_await Dbm::downTask().gets())
        names.removeAll(download->folder);
    co_await runOnPool([names] { removeFromRoot(names); });
}

// Deletes all that lies in the folder but the entry of that name.
void emptyFolder(const QString& folder, const QString& spared, const std::function<void(double)>& report)
{
    constexpr auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    QFileInfoList entries = QDir(folder).entryInfoList(everything);
    entries.removeIf([&](const QFileInfo& entry) { return entry.fileName() == spared; });
    QStringList files;
    for (const QFileInfo& entry : entries) {
        if (!entry.isDir() || entry.isSymLink()) {
            files += entry.filePath();
            continue;
        }
        QDirIterator inner(entry.filePath(), QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
        while (inner.hasNext())
            files += inner.next();
    }
    for (qsizetype i = 0; i < files.size(); ++i) {
        QFile::remove(files[i]);
        if (i % 100 == 0)
            report(double(i) / double(files.size()));
    }
    bool isGone = true;
    for (const QFileInfo& entry : entries)
        isGone &= entry.isDir() && !entry.isSymLink() ? QDir(entry.filePath()).removeRecursively()
                                                      : !QFileInfo::exists(entry.filePath());
    if (!isGone)
        qWarning().noquote() << "--> some cached files can't be deleted";
}

void deleteOldFiles(const QString& folder, const QDateTime& now)
{
    QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        QFile file(entries.next());
        const qint64 age = entries.fileInfo().lastModified().msecsTo(now);
        if (age >= kCacheDays * 86'400'000 && !file.remove())
            qWarning().noquote() << "--> delete expired cache error:" << file.fileName() << file.errorString();
    }
}

}

Task<bool> shareFile(QString path)
{
    const QString target = co_await Screen::shared().pickTarget(Trans::tr("common_saveFile"), QFileInfo(path).fileName());
    // A large one takes a while to go, too.
    co_await runOnPool([=] {
        const auto drop = qScopeGuard([=] { QFile::remove(path); });
        if (!target.isEmpty())
            copyFile(path, target);
    });
    co_return !target.isEmpty();
}

Task<> versionCheck()
{
    const QString version = QCoreApplication::applicationVersion();
    const LastRun last(PrefsSystem::lastVersion(), PrefsSystem::lastBuildNumber().toLongLong());
    if (last.isBelow(u"2.2.1"_qs))
        PrefsReadControl::speechVoice.set({});
    if (last.isBelow(u"2.2.9"_qs) || last.isBelow(u"2.2.9"_qs, 6)) {
        co_await Dbm::bookSource().resetAllWeight();
        co_await Dbm::searchBook().deleteAll();
    }
    if (last.isBelow(u"3.0.0"_qs) || last.isBelow(u"3.9.0"_qs, 9)) {
        PrefsSystem::lightSeedColor.set(Color::fromArgb(0xFF674F55));
        PrefsSystem::algorithm.set(PksAlgorithm::chroma);
    }
    // Shelves that stand already mark new chapters in another way since then.
    if (last.isBelow(u"3.0.3"_qs) || last.isBelow(u"3.9.0"_qs, 18))
        Event::bus().fire(ShelfEvent {});
    if (last.isOther(version, kBuildNumber))
        co_await removeWebBundle();
    PrefsSystem::lastVersion.set(version);
    PrefsSystem::lastBuildNumber.set(QString::number(kBuildNumber));
}

Task<> removeReaderTheme()
{
    co_await runOnPool([folder = Folder::theme().directory()] {
        qInfo().noquote() << "remove assets:" << folder;
        if (!QDir(folder).removeRecursively())
            throw Error(QStringLiteral("some themes can't be deleted"));
    });
}

Task<> optimizeUserData(std::shared_ptr<MyProgress> progress)
{
    const auto kilobytes = [](const QString& path) { return QFileInfo(path).size() / 1024; };
    const qint64 size
        = kilobytes(Folder::data().filePath(u"reader.sqlite"_qs)) + kilobytes(Folder::content().filePath(u"content.sqlite"_qs));
    const auto addStep = [&](const char* name, qint64 weight) {
        return progress->addChild(std::make_shared<MyProgress>(QString::fromLatin1(name), std::max<qint64>(weight, 1000)));
    };
    const auto histories = addStep("prepare_1", size), unlinked = addStep("prepare_3", size / 10);
    try {
        co_await Dbm::book().removeExpiredHistories(histories);
    } catch (...) {
        qWarning().noquote() << "--> prepare removeExpiredHistories:" << currentErrorText();
        histories->setValue(1);
    }
    try {
        co_await Dbm::book().removeUnlinkDatas(unlinked);
    } catch (...) {
        qWarning().noquote() << "--> prepare removeUnlinkDatas:" << currentErrorText();
        unlinked->setValue(1);
    }
}

Task<> clearCache(std::shared_ptr<MyProgress> progress)
{
    const auto step = std::make_shared<MyProgress>(QStringLiteral("clear_cache"), 100);
    if (progress)
        progress->addChild(step);
    const QString spared = BookServices::clearBrowserCache() ? QString::fromLatin1(BookServices::browserCache) : QString();
    co_await runOnPool([folder = FsEntities::cachePath(), spared, step] {
        emptyFolder(folder, spared, [step](double share) { post([=] { step->setValue(share); }); });
    });
    step->setValue(1);
}

Task<> cleanUpExpiredCacheFiles()
{
    co_await runOnPool([] {
        QStringList folders {FsEntities::cachePath(), Folder::temp().directory()};
        // A program that was killed leaves what it had unpacked, speech models above all.
        const QDir models(Folder::onnx().directory());
        for (const QString& name : models.entryList({QStringLiteral(".import-*")}, QDir::Dirs | QDir::Hidden))
            folders += models.filePath(name);
        for (const QString& folder : std::as_const(folders))
            deleteOldFiles(folder, QDateTime::currentDateTime());
    });
}

Task<qint64> scanAndShiftLocalBooks()
{
    QList<BookPtr> found;
    for (const QString& name : QDir(Folder::book().directory()).entryList(QDir::Files)) {
        if (const BookFormat* format = BookFormat::of(familyOfFile(name))) {
            const QString decoded = StringExt::urlDecoded(name);
            found.append(format->newBook(Folder::book().existsSync(decoded) ? decoded : name));
        }
    }
    QSet<QString> known;
    for (const BookPtr& book : co_await Dbm::book().gets())
        known.insert(book->bookUrl);
    QList<BookPtr> missing = found;
    missing.removeIf([&](const BookPtr& book) { return known.contains(book->bookUrl); });
    co_await BookUtils::shifts(missing, true);
    FileChapters::cutOthers();
    co_return qint64(found.size());
}

}
