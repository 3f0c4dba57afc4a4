/*
 * Lays out files in the cache, temporary and model folders, runs the tasks that clean them and
 * checks which files are left. The slots share real folders, which initTestCase() sets up before
 * anything is written, and each awaits its task before it looks. write() makes a file of one byte
 * and gives its path, or an empty string when that fails.
 */
#include "books/book_services.h"
#include "books/file_care.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "store/dbm.h"
#include "store/down_task_dbm.h"
#include "support/outcome.h"

#include <QDir>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;

class FileCareTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { FsEntities::initDirs(); }

    // What a link in the cache leads to isn't cached, and a running browser looks after its own.
    void cache()
    {
        const QTemporaryDir elsewhere;
        const QString kept = write(elsewhere.path(), "kept");
        const QDir cache(FsEntities::cachePath());
        write(cache.filePath("pictures/a"), ".hidden");
        write(cache.path(), "loose");
        QVERIFY(QFile::link(elsewhere.path(), cache.filePath("pictures/link")));
        const QString browser = write(cache.filePath(QString::fromLatin1(BookServices::browserCache)), "page");

        // Answers as a running browser would, so that its folder has to stay. The guard puts the
        // former function back also when a failed check leaves the slot early.
        const auto isRunning = std::exchange(BookServices::clearBrowserCache, [] { return true; });
        const auto restore = qScopeGuard([&] { BookServices::clearBrowserCache = isRunning; });
        const auto progress = std::make_shared<MyProgress>();
        await(clearCache(progress));
        QCOMPARE(cache.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
            QStringList {QString::fromLatin1(BookServices::browserCache)});
        QVERIFY(QFile::exists(browser) && QFile::exists(kept));
        QCOMPARE(progress->progress(), 1.0);
    }

    // An import may be under way, and the models stay whatever their age.
    void whatAKilledProgramLeft()
    {
        const QStringList folders {Folder::temp().filePath("import-x"), Folder::onnx().filePath(".import-x")};
        // The model is old[0]. The loop then adds an old and a fresh file for each folder: old[1]
        // and fresh[0] lie in the temporary folder, old[2] and fresh[1] among the models.
        QStringList old {write(Folder::onnx().filePath("voice"), "model")}, fresh;
        for (const QString& folder : folders) {
            old += write(folder, "old");
            fresh += write(folder, "fresh");
        }
        for (const QString& path : std::as_const(old)) {
            // A file's time can be set only while it is open.
            QFile file(path);
            QVERIFY(file.open(QIODevice::ReadWrite));
            QVERIFY(file.setFileTime(QDateTime::currentDateTime().addDays(-9), QFile::FileModificationTime));
        }
        await(cleanUpExpiredCacheFiles());
        QVERIFY(QFile::exists(old[0]) && !QFile::exists(old[1]) && !QFile::exists(old[2]));
        QVERIFY(QFile::exists(fresh[0]) && QFile::exists(fresh[1]));
        for (const QString& folder : folders)
            QDir(folder).removeRecursively();
    }

    // A former version has put a download beside its web pages.
    void afterAnUpdate()
    {
        await(Prefs::setup());
        const QDir root(FsEntities::rootPath());
        // Just the second of these folders gets a record among the downloads. That saves it, while
        // the page goes.
        const QString page = write(root.filePath("web"), "a.js"), download = write(root.filePath("own"), "a.zip");
        await(Dbm::downTask().add(std::make_shared<DownTask>(DownTaskFields {.id = "1", .folder = "own", .fileName = "a.zip"})));
        QCoreApplication::setApplicationVersion("4.0.0");
        await(versionCheck());
        QVERIFY(!QFile::exists(page) && QFile::exists(download));
    }

private:
    static QString write(const QString& folder, const QString& name)
    {
        QDir().mkpath(folder);
        QFile file(folder + '/' + name);
        return file.open(QIODevice::WriteOnly) && file.write("x") == 1 ? file.fileName() : QString();
    }
};

QTEST_GUILESS_MAIN(FileCareTest)
#include "file_care_test.moc"
