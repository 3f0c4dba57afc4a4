/*
 * Checks, on real files in a home of the tests' own, how the library's folder com.mirt.reader
 * comes about inside the documents folder, and when it must not. A data row names files: make()
 * creates them, FsEntities::initDirs() runs, and files() lists what lies there afterwards, to be
 * compared with the expected list. The rest covers a library that has gone missing, the paths that
 * count for synchronisation, and folders made on first use. The tests share one documents folder
 * and what FsEntities remembers about it, so init() resets both before each.
 */
#include "settings/folder.h"
#include "settings/folder_error.h"

#include <QDir>
#include <QTest>

using namespace reader;

class FolderTest : public QObject {
    Q_OBJECT

    const QDir documents {FsEntities::documentsPath()};

    // Each file gets its own name as content. A failed QVERIFY returns from make() alone: the
    // caller runs on, though the test already counts as failed.
    void make(const QStringList& files)
    {
        for (const QString& name : files) {
            // For "book/a.txt" this makes "book"; for "PrefsBox.gs" the path is ".", which brings
            // back the documents folder itself after init() has removed it.
            QVERIFY(documents.mkpath(QFileInfo(name).path()));
            QFile file(documents.filePath(name));
            QVERIFY(file.open(QFile::WriteOnly));
            file.write(name.toUtf8());
        }
    }

    // Lists files only, so an empty folder that was left behind doesn't show up here and needs a
    // check of its own.
    QStringList files() const
    {
        QStringList names;
        // A std::function, because the lambda calls itself by name for each subfolder.
        const std::function<void(QString)> collect = [&](const QString& folder) {
            // Hidden entries are listed too, so that a leftover can't go unnoticed. Without
            // NoDotAndDotDot the recursion would never end.
            for (const auto& entry : QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
                if (entry.isDir())
                    collect(entry.filePath());
                else
                    names << documents.relativeFilePath(entry.filePath());
            }
        };
        collect(documents.path());
        // Sorts by character code, capitals first: "PrefsBox.gs" comes before
        // "com.mirt.reader/PrefsBox.gs". The expected lists have to be written in this order.
        names.sort();
        return names;
    }

private slots:
    void init()
    {
        // The test's own home, never the user's.
        QVERIFY(documents.path().contains("/tests/home/"));
        // Must stay below the check: a failed QVERIFY leaves init() before anything is deleted.
        QDir(documents).removeRecursively();
        // Otherwise initDirs() could miss the library of the test before, whose folder has just
        // been removed, and throw LibraryAwayError.
        FsEntities::leaveLibrary();
    }

    void startMovesAnOlderInstallation_data()
    {
        QTest::addColumn<QStringList>("before");
        QTest::addColumn<QStringList>("after");
        const auto row = [](const char* name, const QStringList& before, const QStringList& after) {
            QTest::newRow(name) << before << after;
        };
        // A folder called "book" is no sign of an older installation by itself, so nothing moves.
        row("the user's own folders stay", {"book/mine.txt", "music/song.mp3"}, {"book/mine.txt", "music/song.mp3"});
        // Only the app's own names move; "mine" stays where it is.
        row("an older installation", {"PrefsBox.gs", "book/a.txt", "mine/b.txt", "theme/c.json"},
            {"com.mirt.reader/PrefsBox.gs", "com.mirt.reader/book/a.txt", "com.mirt.reader/theme/c.json", "mine/b.txt"});
        row("an older installation that lost its main file", {"PrefsBox.bak", "data/reader.db"},
            {"com.mirt.reader/PrefsBox.bak", "com.mirt.reader/data/reader.db"});
        // One part had reached the moving folder, the other still lies in the old place; both have
        // to end up in the library.
        row("a move cut short", {"com.mirt.reader.moving/book/a.txt", "PrefsBox.gs", "data/reader.db"},
            {"com.mirt.reader/PrefsBox.gs", "com.mirt.reader/book/a.txt", "com.mirt.reader/data/reader.db"});
        // Here PrefsBox.gs has already reached the moving folder, so what lies outside is left
        // alone: book/new.txt stays.
        row("a move cut short at its end",
            {"com.mirt.reader.moving/PrefsBox.gs", "com.mirt.reader.moving/book/a.txt", "book/new.txt"},
            {"book/new.txt", "com.mirt.reader/PrefsBox.gs", "com.mirt.reader/book/a.txt"});
        row("a move cut short, then an older version", {"com.mirt.reader.moving/book/a.txt", "com.mirt.reader/PrefsBox.gs"},
            {"com.mirt.reader/PrefsBox.gs", "com.mirt.reader/book/a.txt"});
        // Once the library has its PrefsBox.gs, files of the same names beside it are neither
        // moved in nor written over it.
        row("a later start", {"com.mirt.reader/PrefsBox.gs", "PrefsBox.gs", "font/a.ttf"},
            {"PrefsBox.gs", "com.mirt.reader/PrefsBox.gs", "font/a.ttf"});
    }
    void startMovesAnOlderInstallation()
    {
        QFETCH(QStringList, before);
        QFETCH(QStringList, after);
        make(before);
        FsEntities::initDirs();
        QCOMPARE(files(), after);
        // files() wouldn't show this folder if it were left behind empty.
        QVERIFY(!documents.exists("com.mirt.reader.moving"));
        // Of these three bits none may be set: the group and others can't list the folders, and
        // others can't enter them.
        for (const QString& path : {FsEntities::rootPath(), FsEntities::supportPath(), FsEntities::tempPath()})
            QCOMPARE(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther | QFile::ExeOther), QFile::Permissions());
    }

    // The system names another documents folder than before, and the library's disk isn't there.
    void aLibraryThatIsAwayIsNotReplaced()
    {
        const QString note = FsEntities::supportPath() + "/documents-folder";
        const QString before = documents.path() + "/elsewhere";
        // Makes the library known, so that its absence further down is a loss and not a first
        // start.
        FsEntities::initDirs();
        // Its folder was renamed, or is the empty mount point of its disk.
        QDir(documents).removeRecursively();
        QVERIFY_THROWS_EXCEPTION(LibraryAwayError, FsEntities::initDirs());
        // No empty library may appear in place of the missing one.
        QVERIFY(!QFileInfo::exists(FsEntities::rootPath()));
        // Nor does another one there take its place, perhaps an old one.
        for (const QStringList& there : {QStringList(), QStringList {"com.mirt.reader/PrefsBox.gs"}}) {
            QDir(documents).removeRecursively();
            make(there);
            QFile file(note);
            // Writes the note by hand so that it names a folder that doesn't exist. The path in it
            // is relative to the home folder.
            QVERIFY(file.open(QFile::WriteOnly) && file.write(QDir::home().relativeFilePath(before).toUtf8() + "\n1") > 0);
            // Flushes the buffered text; initDirs() might otherwise read an empty note.
            file.close();
            try {
                FsEntities::initDirs();
                QFAIL("it begins without the library");
            } catch (const LibraryAwayError& away) {
                // The error carries both places: where the library should be, and where one would
                // lie in the present documents folder.
                QCOMPARE(away.path, before + "/com.mirt.reader");
                QCOMPARE(away.other, FsEntities::rootPath());
            }
            // The refusal leaves the disk as it was: nothing is moved, added or removed.
            QCOMPARE(files(), there);
        }
        // Giving up the missing library is what lets initDirs() accept the present folder without
        // throwing.
        FsEntities::leaveLibrary();
        FsEntities::initDirs();
        QVERIFY(QFileInfo(FsEntities::rootPath()).isDir());
    }

    // The answer depends on the path; the test creates none of these files.
    void filesThatTakePartInSynchronisation_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("takesPart");
        const QString root = FsEntities::rootPath() + '/';
        QTest::newRow("database") << root + "data/reader.db" << true;
        QTest::newRow("preferences") << root + "PrefsBox.gs" << true;
        QTest::newRow("reading record") << root + "read_record.json" << true;
        QTest::newRow("file in place of a folder") << root + "book" << false;
        QTest::newRow("folder of another name") << root + "books/a.txt" << false;
        QTest::newRow("folder in place of the preferences") << root + "PrefsBox.gs/a" << false;
        QTest::newRow("cookies") << root + ".cookies/a" << false;
        QTest::newRow("avatar") << kAvatarFile() << false;
        // The right folder name isn't enough: the path has to lie below the library's root.
        QTest::newRow("outside") << FsEntities::documentsPath() + "/book/a.txt" << false;
    }
    void filesThatTakePartInSynchronisation()
    {
        QFETCH(QString, path);
        QTEST(FsEntities::canNetSync(path), "takesPart");
    }

    void foldersAppearOnFirstUse()
    {
        FsEntities::initDirs();
        // Asking for a path in the folder creates the folder, but not the file.
        const QString path = Folder::temp().filePath("export.txt");
        QCOMPARE(path, FsEntities::tempPath() + "/reader/export.txt");
        QVERIFY(QFileInfo(QFileInfo(path).path()).isDir());
        // The answer is no, yet asking has made the folder "font".
        QVERIFY(!Folder::font().existsSync("a.ttf"));
        QVERIFY(QFileInfo(FsEntities::rootPath() + "/font").isDir());
        // Not while the library's disk is away.
        QVERIFY(QDir(FsEntities::rootPath()).removeRecursively());
        // With the root gone the same question must create nothing, or an empty library would
        // stand where the missing one belongs.
        QVERIFY(!Folder::font().existsSync("a.ttf"));
        QVERIFY(!QFileInfo::exists(FsEntities::rootPath()));
    }
};

QTEST_GUILESS_MAIN(FolderTest)
#include "folder_test.moc"
