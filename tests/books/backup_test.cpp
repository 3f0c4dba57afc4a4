// Backups and what becomes of them. Each device is a process of its own with its own folders, since a library is open only
// once in a program: the program starts itself as one, tells it what to do, and lets some of them die meanwhile.
#include "base/archive.h"
#include "books/backup/library_files.h"
#include "books/backup/net_synchro.h"
#include "books/backup/reinstall.h"
#include "books/backup/sync_service.h"
#include "books/backup/takeover.h"
#include "books/book_utils.h"
#include "model/txt_toc_rule.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "net/nm.h"
#include "script/js_engine.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "store/read_record_dbm.h"
#include "store/spare_room.h"
#include "store/tables.h"
#include "store/txt_toc_rule_dbm.h"
#include "store/web_dav_item_dbm.h"
#include "support/fake_screen.h"
#include "support/test_site.h"
#include "support/web_dav_disk.h"

#include <QNetworkCookie>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>
#include <cstdio>

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace reader;
using namespace std::chrono_literals;

namespace {

QByteArray s_lastName;

// Before a file gets a name that ends so, the process is killed.
void name(const char* file)
{
    if (!s_lastName.isEmpty() && QByteArrayView(file).endsWith(s_lastName))
        raise(SIGKILL);
}

}

// These come before the system's own, also for Qt and the C++ library.
extern "C" int rename(const char* from, const char* to) noexcept
{
    name(to);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}
extern "C" int linkat(int fromFolder, const char* from, int toFolder, const char* to, int flags) noexcept
{
    name(to);
    return int(syscall(SYS_linkat, fromFolder, from, toFolder, to, flags));
}

namespace {

// --- What a device does. Each command is a word with values behind it.

FakeScreen* s_screen = nullptr;

void fill(const QString& mark, int files)
{
    QList<BookPtr> books;
    for (int i = 0; i < 50; ++i)
        books += std::make_shared<Book>(BookFields {.bookUrl = "https://a/" + QString::number(i),
            .name = mark,
            .durChapterPos = i,
            .durChapterTime = QDateTime::currentMSecsSinceEpoch(),
            .shelf = true});
    finish(Dbm::book().upsertAll(books));
    finish(Dbm::content().upsert({.url = "1", .bookUrl = "https://a/1", .title = mark, .content = mark}));
    PrefsOther::lastListen.set(mark);
    CookieStore::addCookies("https://a.cn", {QNetworkCookie("login", mark.toUtf8())});
    for (int i = 0; i < files; ++i) {
        QFile file(Folder::book().filePath(QStringLiteral("%1.txt").arg(i)));
        if (file.open(QIODevice::WriteOnly))
            file.write(mark.toUtf8().repeated(30'000));
    }
}

// The marks that are in the library; one, if it is whole.
QString marks()
{
    QStringList found = store::runNow(*Dbm::dataDatabase(),
        [](store::Connection& c) { return QStringList(c.column<QString>("SELECT DISTINCT name FROM books")); });
    found += store::runNow(*Dbm::contentDatabase(),
        [](store::Connection& c) { return QStringList(c.column<QString>("SELECT DISTINCT title FROM chapter_contents")); });
    found += PrefsOther::lastListen();
    for (const auto& [name, value] : CookieStore::cookiesFor("https://a.cn"))
        found += value;
    for (const QString& name : QDir(Folder::book().directory()).entryList(QDir::Files | QDir::Hidden)) {
        QFile file(Folder::book().filePath(name));
        if (!file.open(QIODevice::ReadOnly))
            continue;
        const QString text = QString::fromUtf8(file.readAll());
        found += text.size() % 30'000 == 0 ? text.left(text.size() / 30'000) : "half";
    }
    if (qEnvironmentVariableIsSet("VERBOSE"))
        qInfo() << found;
    found.removeDuplicates();
    for (const QString& left : {Takeover::restored(), LibraryFiles::workFolder()}) {
        if (QFileInfo::exists(left))
            found += "left: " + left;
    }
    return found.join(' ');
}

// A finished book of a site, one that still runs, and a local one whose file is gone.
void fillForReinstall()
{
    const auto book = [](const char* url, const char* name, qint64 canUpdate, qint64 place) {
        const QString origin = QString::fromUtf8(url).startsWith("http") ? "https://b" : url;
        return std::make_shared<Book>(BookFields {.bookUrl = url,
            .tocUrl = "77",
            .origin = origin,
            .name = name,
            .durChapterIndex = place,
            .durChapterTime = QDateTime::currentMSecsSinceEpoch(),
            .canUpdate = canUpdate,
            .shelf = true});
    };
    const auto chapter = [](const char* book, const char* url) {
        return std::make_shared<Chapter>(ChapterFields {.url = url, .title = "一", .bookUrl = book});
    };
    finish(Dbm::book().upsertAll(
        {book("https://b/1", "done", 0, 2), book("https://b/2", "runs", 1, 5), book("gone.txt", "gone", 1, 1)}));
    finish(Dbm::chapter().upsertAll({chapter("https://b/1", "c1"), chapter("https://b/1", "c2"), chapter("https://b/2", "d1"),
        chapter("gone.txt", "g1"), chapter("gone.txt", "g2")}));
    finish(Dbm::content().upsert({.url = "g1", .bookUrl = "gone.txt", .content = "the only copy"}));
    finish(Dbm::content().upsert({.url = "c1", .bookUrl = "https://b/1", .content = "can be had again"}));
    finish(Dbm::txtTocRule().restoreAll({TxtTocRule {.id = 77, .name = "mine", .rule = "^x", .enable = 1}}));
}

QString run(const QStringList& command)
{
    const QString& what = command[0];
    if (what == "fill") {
        fill(command[1], command[2].toInt());
    } else if (what == "marks") {
        return marks();
    } else if (what == "backup") {
        s_screen->target = command[1];
        finish(SyncService::shared().backup(command[2].split(','), command.size() > 3));
    } else if (what == "reinstall") {
        s_screen->target = command[1];
        finish(SyncService::shared().backupForReinstall());
    } else if (what == "restore") {
        return failureOf(SyncService::shared().restoreZipFile(command[1], command.size() > 2));
    } else if (what == "upload" || what == "download") {
        const auto disk = NetSynchro::of({.id = 1, .url = command[1], .username = "me", .password = "pass: wörd"});
        const QStringList all {"data", "PrefsBox", "book", "content"};
        const QString end = command.value(2);
        if (!end.isEmpty())
            QObject::connect(disk.get(), &NetSynchro::changed, [disk = disk.get(), end] {
                if (end == "kill" && disk->progress() > 0.5)
                    raise(SIGKILL);
                else if (end == "cancel" && disk->progress() > 0)
                    disk->cancel();
            });
        // Cleaning up would count, too.
        finish(what == "upload" ? disk->upload(end.isEmpty(), all) : disk->download(all));
    } else if (what == "answer") {
        s_screen->answer = command[1].toInt();
    } else if (what == "questions") {
        return s_screen->take(s_screen->questions).join('|');
    } else if (what == "account") {
        finish(Dbm::webdavItem().add({.url = command[2], .name = command[1], .username = "me", .password = "pass: wörd"}));
    } else if (what == "accounts") {
        QStringList names;
        for (const WebDavItem& account : finish(Dbm::webdavItem().gets()))
            names += QString::number(account.id) + ' ' + account.name;
        return names.join(' ');
    } else if (what == "read") {
        finish(Dbm::readRecord().upsert({.deviceId = "d",
            .bookUrl = "https://a/1",
            .startTime = command[1].toLongLong(),
            .duration = command[2].toLongLong()}));
    } else if (what == "durations") {
        QStringList durations;
        for (const ReadRecord& record : finish(Dbm::readRecord().getAll()))
            durations += QString::number(record.startTime) + '=' + QString::number(record.duration);
        durations.sort();
        return durations.join(' ');
    } else if (what == "sql") {
        return store::runNow(*Dbm::dataDatabase(),
            [&](store::Connection& c) { return QStringList(c.column<QString>(store::Sql(command[1].toUtf8()))).join(' '); });
    } else if (what == "library") {
        fillForReinstall();
    } else if (what == "font") {
        QFile font(Folder::font().filePath("a.ttf"));
        if (font.open(QIODevice::WriteOnly)) {
            QByteArray noise(command[1].toInt(), 0);
            QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
            font.write(noise);
        }
    } else if (what == "limit") {
        // Like a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit {rlim_t(command[1].toInt()), RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
    } else if (what == "full") {
        store::SpareRoom::keepIn(FsEntities::rootPath());
        QFile file(Folder::doc().filePath("ballast"));
        if (file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)) {
            for (const int size : {1 << 20, 4096, 1}) {
                while (file.write(QByteArray(size, 'x')) == size) { }
            }
        }
    } else if (what == "delete") {
        return failureOf(Dbm::book().deleteAll({command[1]}));
    } else if (what == "dieAt") {
        s_lastName = command[1].toUtf8();
    } else if (what == "finishImport") {
        SyncService::shared();
        return QTest::qWaitFor([] { return !QFileInfo::exists(FsEntities::rootPath() + "/.reinstall"); }, 60'000) ? "finished"
                                                                                                                  : "";
    } else if (what == "texts") {
        return store::runNow(*Dbm::contentDatabase(), [&](store::Connection& c) {
            return QStringList(c.column<QString>("SELECT book_url || ':' || content FROM chapter_contents")).join(' ');
        });
    }
    return s_screen->take(s_screen->toasts).join('|');
}

int runDevice(const QStringList& arguments)
{
    s_screen = &FakeScreen::install();
    FsEntities::initDirs();
    Takeover::finishAll();
    finish(NM::setup());
    finish(Prefs::setup());
    JsEngine::loadPresetJs();
    for (const QString& command : arguments) {
        std::printf("> %s\n", qPrintable(run(command.split('\t')).replace('\n', ' ')));
        std::fflush(stdout);
    }
    // Whether the library that has come stays.
    if (!arguments.filter(QRegularExpression("^(restore|download)\t")).isEmpty())
        QTest::qWait(700);
    return 0;
}

class Device {
public:
    // In a home that ends with the process, on a disk of this size.
    QString runOnDisk(const char* size, const QStringList& commands)
    {
        m_arguments = {"-rm", "sh", "-c", "mount -t tmpfs -o size=\"$0\" tmpfs \"$HOME\" && exec \"$@\"", size,
            QCoreApplication::applicationFilePath()};
        const QString answer = run(commands);
        m_arguments.clear();
        return answer;
    }
    // What the last command answered.
    QString run(const QStringList& commands)
    {
        m_process.setProcessChannelMode(QProcess::SeparateChannels);
        auto environment = QProcessEnvironment::systemEnvironment();
        const QString home = m_home.path();
        environment.insert("HOME", home);
        environment.insert("TMPDIR", home);
        environment.insert("XDG_CONFIG_HOME", home + "/.config");
        environment.insert("XDG_DATA_HOME", home + "/.local/share");
        environment.insert("XDG_CACHE_HOME", home + "/.cache");
        m_process.setProcessEnvironment(environment);
        m_process.start(m_arguments.isEmpty() ? QCoreApplication::applicationFilePath() : "unshare",
            m_arguments + QStringList("--device") + commands);
        m_process.waitForFinished(120'000);
        const QByteArray log = m_process.readAllStandardError();
        if (m_process.exitCode() != 0 || qEnvironmentVariableIsSet("VERBOSE"))
            std::fputs(log.constData(), stderr);
        const auto lines = m_process.readAllStandardOutput().trimmed().split('\n');
        return lines.last().startsWith("> ") ? QString::fromUtf8(lines.last().mid(2))
            : lines.last() == ">"            ? QString()
                                             : "no answer";
    }
    QString root() const { return m_home.filePath("Documents/com.mirt.reader"); }

private:
    QTemporaryDir m_home;
    QStringList m_arguments;
    QProcess m_process;
};

const QString everything = QStringLiteral("data,PrefsBox,book,content,.cookies");

}

class BackupTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;
    QString zip(const char* name) const { return m_folder.filePath(QString::fromLatin1(name)); }

private slots:
    void initTestCase()
    {
        Device device;
        QCOMPARE(device.run({"fill\t新\t40", "backup\t" + zip("new.zip") + '\t' + everything + "\tclean"}),
            Trans::tr("backup_back_success"));
        QCOMPARE(QFile::permissions(zip("new.zip")) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        QCOMPARE(device.run({"reinstall\t" + zip("reinstall.zip")}), Trans::tr("backup_back_success"));
    }

    void restores()
    {
        Device device;
        QCOMPARE(device.run({"fill\t旧\t2", "restore\t" + zip("new.zip"), "marks"}), "新");
        // Neither does the program that ends write anything old.
        QCOMPARE(device.run({"marks"}), "新");
    }

    void killedRestore_data()
    {
        QTest::addColumn<QString>("step");
        QTest::addColumn<QString>("marks");
        QTest::newRow("half unpacked") << "com.mirt.reader.restored/files/book/17.txt" << "旧";
        QTest::newRow("complete, but nobody says so") << "com.mirt.reader.restored/ready" << "旧";
        QTest::newRow("the first one goes") << "com.mirt.reader.restored/old/data/reader.sqlite" << "新";
        QTest::newRow("nothing in its place") << "com.mirt.reader/data/reader.sqlite" << "新";
        QTest::newRow("among the books") << "com.mirt.reader/book/17.txt" << "新";
    }
    void killedRestore()
    {
        QFETCH(QString, step);
        Device device;
        device.run({"fill\t旧\t20"});
        QCOMPARE(device.run({"dieAt\t" + step, "restore\t" + zip("new.zip")}), "");
        QTEST(device.run({"marks"}), "marks");
    }

    // The desktop changed its language, and made another documents folder.
    void renamedDocuments()
    {
        Device device;
        device.run({"fill\t旧\t2"});
        const QString home = QFileInfo(device.root() + "/../..").canonicalFilePath();
        QVERIFY(QDir(home).mkpath(".config") && QDir(home).mkpath("文档"));
        QFile folders(home + "/.config/user-dirs.dirs");
        QVERIFY(folders.open(QIODevice::WriteOnly) && folders.write("XDG_DOCUMENTS_DIR=\"$HOME/文档\"\n") > 0);
        folders.close();
        QCOMPARE(device.run({"marks"}), "旧");
        // The user takes the library there.
        QVERIFY(QFile::rename(device.root(), home + "/文档/com.mirt.reader"));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    // At each of the moves.
    void cutOffMoves()
    {
        Device device;
        device.run({"fill\t旧\t4"});
        const QString staging = device.root() + ".restored";
        extractArchive(zip("new.zip"), staging + "/files");
        // Nothing says that it is complete.
        QCOMPARE(device.run({"marks"}), "旧");
        for (const QString& moved : {"data/reader.sqlite", "PrefsBox.gs", "book/3.txt"}) {
            device.run({"fill\t旧\t4"});
            extractArchive(zip("new.zip"), staging + "/files");
            QVERIFY(QFile(staging + "/ready").open(QIODevice::WriteOnly));
            QDir().mkpath(QFileInfo(staging + "/old/" + moved).path());
            QVERIFY(QFile::rename(device.root() + '/' + moved, staging + "/old/" + moved));
            QCOMPARE(device.run({"marks"}), "新");
        }
        // It was on its way back.
        device.run({"fill\t旧\t40"});
        QVERIFY(QDir().mkpath(staging + "/old/data"));
        QVERIFY(QFile::rename(device.root() + "/data/reader.sqlite", staging + "/old/data/reader.sqlite"));
        QVERIFY(QFile(staging + "/undo").open(QIODevice::WriteOnly));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    void badBackups_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("empty database") << "data/reader.sqlite" << QByteArray();
        QTest::newRow("broken database") << "data/reader.sqlite"
                                         << QByteArray("SQLite format 3\0 and then nonsense", 34).repeated(999);
        QTest::newRow("other database") << "content/content.sqlite" << QByteArray("text");
        QTest::newRow("file for a folder") << "data" << QByteArray("text");
        QTest::newRow("nothing of ours") << "etc/reader.sqlite" << QByteArray("text");
    }
    void badBackups()
    {
        QFETCH(QString, file);
        QFETCH(QByteArray, content);
        const QString source = m_folder.filePath("source"), bad = zip("bad.zip");
        QFile written(source);
        QVERIFY(written.open(QIODevice::WriteOnly) && written.write(content) == content.size());
        written.close();
        QFile::remove(m_folder.filePath("book"));
        QVERIFY(QFile::copy(source, m_folder.filePath("book")));
        writeZip(bad,
            file.startsWith("etc") ? QList<ZipFile> {{source, file}}
                                   : QList<ZipFile> {{m_folder.filePath("book"), "book/0.txt"}, {source, file}});
        Device device;
        device.run({"fill\t旧\t2"});
        QVERIFY(device.run({"restore\t" + bad}).startsWith(Trans::tr("backup_restore_unchanged")));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    void damagedZip()
    {
        QFile whole(zip("new.zip"));
        QVERIFY(whole.open(QIODevice::ReadOnly));
        QByteArray bytes = whole.readAll();
        Device device;
        device.run({"fill\t旧\t2"});
        const auto restore = [&](const QByteArray& bytes) {
            QFile damaged(zip("damaged.zip"));
            if (damaged.open(QIODevice::WriteOnly))
                damaged.write(bytes);
            damaged.close();
            return device.run({"restore\t" + zip("damaged.zip")});
        };
        QVERIFY(restore(bytes.first(bytes.size() / 2)).startsWith(Trans::tr("backup_restore_unchanged")));
        for (qsizetype i = bytes.size() / 3; i < bytes.size() / 3 + 200; ++i)
            bytes[i] = char(~bytes[i]);
        QVERIFY(restore(bytes).startsWith(Trans::tr("backup_restore_unchanged")));
        QCOMPARE(device.run({"marks"}), "旧");
    }

    void fullDisk()
    {
        Device device;
        const QString backup = zip("large.zip");
        device.run({"fill\t新\t2", "font\t2000000", "backup\t" + backup + '\t' + everything + ",font"});
        device.run({"fill\t旧\t2"});
        for (const QString& limit : {"limit\t1", "limit\t1000000"}) {
            QVERIFY(device.run({"marks", limit, "restore\t" + backup}).startsWith(Trans::tr("backup_restore_unchanged")));
            QCOMPARE(device.run({"marks"}), "旧");
            QVERIFY(device.run({limit, "backup\t" + zip("no.zip") + '\t' + everything + ",font"})
                    .contains(Trans::tr("backup_back_failure")));
            QVERIFY(!QFileInfo::exists(zip("no.zip")));
        }
    }

    // To make room.
    void deletesOnFullDisk()
    {
        if (QProcess::execute("unshare", {"-rm", "mount", "-t", "tmpfs", "tmpfs", "/mnt"}) != 0)
            QSKIP("no small disk can be made here");
        Device device;
        const QString count = "sql\tSELECT count(1) FROM books";
        QCOMPARE(device.runOnDisk("60m", {"fill\t新\t2", "full", "delete\thttps://a/1", "delete\thttps://a/2", count}), "48");
    }

    void keepsReadingTime()
    {
        Device device;
        const QString backup = zip("time.zip");
        device.run({"read\t1\t100", "read\t2\t100", "read\t3\t500", "backup\t" + backup + "\tdata,content"});
        QCOMPARE(device.run({"read\t2\t300", "read\t3\t50", "read\t4\t7", "restore\t" + backup, "durations"}),
            "1=100 2=300 3=500 4=7");
    }

    // Into a new installation.
    void reinstall()
    {
        Device device;
        const QString backup = zip("again.zip");
        QFile font(device.root() + "/font/a.ttf");
        QDir().mkpath(device.root() + "/font");
        QVERIFY(font.open(QIODevice::WriteOnly) && font.write("font") == 4);
        font.close();
        QCOMPARE(device.run({"library", "reinstall\t" + backup}), Trans::tr("backup_back_success"));
        QVERIFY(!archiveFileNames(backup).filter("sqlite").size());
        Device fresh;
        QCOMPARE(fresh.run({"restore\t" + backup + "\treinstall"}), "");
        QVERIFY(QFileInfo::exists(fresh.root() + "/font/a.ttf"));
        QVERIFY(!QFileInfo::exists(fresh.root() + "/.reinstall"));
        QCOMPARE(fresh.run({"sql\tSELECT name || dur_chapter_index FROM books ORDER BY 1"}), "done2 gone1 runs5");
        QCOMPARE(fresh.run({"sql\tSELECT book_url || url FROM chapters ORDER BY 1"}),
            "gone.txtg1 gone.txtg2 https://b/1c1 https://b/1c2");
        QCOMPARE(fresh.run({"texts"}), "gone.txt:the only copy");
        QCOMPARE(fresh.run({"sql\tSELECT id || name || enable FROM txtTocRules"}), "77mine0");
    }

    void reinstallThatFails()
    {
        Device device;
        device.run({"library"});
        // A table that can't be read is no success.
        QVERIFY(device
                .run({"sql\tDROP TABLE role_rules", "sql\tCREATE VIEW role_rules AS SELECT * FROM lost",
                    "reinstall\t" + zip("none.zip")})
                .contains(Trans::tr("backup_back_failure")));
        QVERIFY(!QFileInfo::exists(zip("none.zip")));

        const QString source = m_folder.filePath("nonsense");
        QVERIFY(QFile(source).open(QIODevice::WriteOnly));
        writeZip(zip("nonsense.zip"), {{source, ".reinstall/books.json"}});
        Device fresh;
        QVERIFY(
            fresh.run({"restore\t" + zip("nonsense.zip") + "\treinstall"}).startsWith(Trans::tr("backup_restore_incomplete")));
        QVERIFY(QFileInfo::exists(fresh.root() + "/.reinstall/books.json"));
        QVERIFY(!QFileInfo::exists(fresh.root() + "/.reinstall/unfinished"));
    }

    // It goes on by itself.
    void killedImport()
    {
        for (const char* step : {"com.mirt.reader/book/3.txt", "com.mirt.reader/.reinstall/unfinished"}) {
            Device fresh;
            fresh.run({"dieAt\t" + QString(step), "restore\t" + zip("reinstall.zip") + "\treinstall"});
            QVERIFY(QFileInfo::exists(fresh.root() + "/.reinstall/unfinished"));
            QCOMPARE(fresh.run({"finishImport"}), "finished");
            QCOMPARE(fresh.run({"sql\tSELECT count(1) FROM books"}), "50");
            QVERIFY(!QFileInfo::exists(fresh.root() + "/.reinstall"));
        }
    }

    // --- Net disks

    void synchronises()
    {
        const WebDavDisk disk(true);
        Device first, second;
        const QString uploaded = Trans::tr("common_beginUpload") + '|' + Trans::tr("backup_netdisk_uploaded") + ": ";
        const QString downloaded = Trans::tr("common_downloading") + '|' + Trans::tr("backup_netdisk_downloaded") + ": ";
        const auto result = [](int done, int failed) {
            return Trans::tr("backup_netdisk_result", {{"m", QString::number(done)}, {"n", QString::number(failed)}});
        };
        // Two databases, two files of settings, and the books.
        QCOMPARE(first.run({"fill\t新\t2", "account\tother\thttp://other", "upload\t" + disk.url()}), uploaded + result(6, 0));
        QCOMPARE(first.run({"upload\t" + disk.url()}), uploaded + result(0, 0));
        QVERIFY(QDir(disk.path()).entryList({".upload*", "*-journal"}, QDir::Files | QDir::Hidden).isEmpty());

        // What it shows right after, and after a new start. Site logins stay where they are.
        second.run({"fill\t旧\t1", "account\tdisk\t" + disk.url()});
        QCOMPARE(second.run({"download\t" + disk.url()}), downloaded + result(6, 0));
        QCOMPARE(second.run({"sql\tSELECT DISTINCT name FROM books"}), "新");
        QCOMPARE(second.run({"marks"}), "新 旧");
        // The way to this disk isn't lost with the library.
        QCOMPARE(second.run({"accounts"}), "1 other 2 disk");
        QCOMPARE(second.run({"upload\t" + disk.url()}), uploaded + result(1, 0));
        QCOMPARE(second.run({"download\t" + disk.url()}), downloaded + result(0, 0));
        QCOMPARE(second.run({"upload\t" + disk.url()}), uploaded + result(0, 0));
        second.run({"read\t9\t9"});
        QCOMPARE(second.run({"upload\t" + disk.url()}), uploaded + result(1, 0));

        // What another one has sent, or all books, don't go without a question.
        const QString cancelled = Trans::tr("common_beginUpload") + '|' + Trans::tr("backup_netdisk_uploadCancelled");
        QCOMPARE(first.run({"upload\t" + disk.url()}), cancelled);
        QCOMPARE(first.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_otherLibrary"));
        QCOMPARE(first.run({"answer\t1", "upload\t" + disk.url()}), uploaded + result(2, 0));
        // Nor what is newer than a backup that has come back.
        const QString old = zip("old.zip");
        first.run({"backup\t" + old + "\tdata", "fill\t更\t3", "answer\t1", "upload\t" + disk.url(), "restore\t" + old});
        QCOMPARE(first.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_otherLibrary"));
        Device empty;
        QCOMPARE(empty.run({"upload\t" + disk.url(), "questions"}), Trans::tr("backup_netdisk_emptyLibrary"));

        QCOMPARE(second.run({"upload\t" + disk.url().replace("disk", "none")}).startsWith(uploaded), false);
    }

    void badDisks()
    {
        TestSite site;
        QByteArray time = "Thu, 31 Dec 2026 22:04:11 GMT";
        const auto entry = [&time](const QByteArray& path, int size) {
            return "<d:response><d:href>/com.mirt.reader/" + path + "</d:href><d:propstat><d:prop><d:getcontentlength>"
                + QByteArray::number(size) + "</d:getcontentlength><d:getlastmodified>" + time
                + "</d:getlastmodified></d:prop></d:propstat></d:response>";
        };
        const auto list = [&](const QByteArray& entries) {
            TestSite::Answer answer("<d:multistatus xmlns:d=\"DAV:\">" + entries + "</d:multistatus>");
            answer.status = 207;
            return answer;
        };
        const QByteArray folder
            = "<d:response><d:href>/com.mirt.reader/</d:href><d:propstat><d:prop><d:resourcetype><d:collection/>"
              "</d:resourcetype></d:prop></d:propstat></d:response>";
        site.on("/", list({}));
        Device device;
        device.run({"fill\t旧\t2"});
        const auto download = [&](const TestSite::Answer& listing) {
            site.on("/com.mirt.reader/", listing);
            const QString answer = device.run({"download\t" + site.url()});
            return answer.section('|', 1);
        };
        const QString failed = "! " + Trans::tr("common_downloadFailure") + ": ";
        QCOMPARE(download("<html>"), failed + Trans::tr("backup_netdisk_noWebDav"));
        QCOMPARE(download(TestSite::Answer::error(401, "Unauthorized")), failed + Trans::tr("backup_netdisk_login"));

        // All or nothing. What has come is there at the next try, unless it has changed meanwhile.
        const QString kept = Trans::tr("backup_netdisk_downloadCancelled") + ' ' + Trans::tr("backup_netdisk_kept");
        const auto files = [&] { return list(folder + entry("book7", 4) + entry("book8", 4) + entry("book9", 11)); };
        const auto isIn = [&](const char* name) { return QFileInfo::exists(device.root() + '/' + QString::fromLatin1(name)); };
        site.on("/com.mirt.reader/book7", TestSite::Answer("text"));
        site.on("/com.mirt.reader/book8", TestSite::Answer("text"));
        site.on("/com.mirt.reader/book9", TestSite::Answer::error(500, "Broken"));
        site.on("/com.mirt.reader/", files());
        QCOMPARE(device.run({"download\t" + site.url() + "\tcancel"}).section('|', 1), kept);
        QCOMPARE(site.count("/com.mirt.reader/book7") + site.count("/com.mirt.reader/book8"), 1);
        QCOMPARE(download(files()), kept);
        QCOMPARE(site.count("/com.mirt.reader/book7") + site.count("/com.mirt.reader/book8"), 2);
        QVERIFY(!isIn("book7") && !isIn("book8"));
        const QString question = device.run({"download\t" + site.url(), "questions"});
        QVERIFY2(question.contains("book9: " + Trans::tr("dio_badResponse")), qPrintable(question));
        time = "Thu, 31 Dec 2026 23:04:11 GMT";
        site.on("/com.mirt.reader/", files());
        site.forget();
        device.run({"answer\t1", "download\t" + site.url()});
        QVERIFY(isIn("book7") && isIn("book8") && !isIn("book9"));
        QCOMPARE(site.count("/com.mirt.reader/book7"), 1);

        // The connection breaks.
        site.on("/com.mirt.reader/book9", TestSite::Answer("half a file").with(TestSite::Ending::cut));
        QVERIFY(download(files()).startsWith(failed));
        // Not what has no place in the library.
        site.on("/com.mirt.reader/.lock", TestSite::Answer("text"));
        site.on("/com.mirt.reader/x", TestSite::Answer("text"));
        QVERIFY(!download(list(folder + entry("x", 4) + entry(".lock", 4) + entry("book/../../x", 4))).startsWith(failed));
        QCOMPARE(site.count("/com.mirt.reader/x") + site.count("/com.mirt.reader/.lock"), 0);
        QCOMPARE(device.run({"marks"}), "旧");

        // Nothing can be stored: it isn't tried for each file.
        site.on("/com.mirt.reader/", [&](const TestSite::Request& request) {
            return request.method == "MKCOL" ? TestSite::Answer::error(405, "Exists") : list(folder);
        });
        site.forget();
        QVERIFY(device.run({"upload\t" + site.url()}).contains(Trans::tr("common_uploadFailure")));
        const auto sent = [&] {
            auto requests = site.requests();
            requests.removeIf([](const TestSite::Request& request) { return request.method != "PUT"; });
            return requests;
        };
        QCOMPARE(sent().size(), 1);
        // One file is too large: the next one may not be.
        std::atomic<int> count = 0;
        site.on(sent().first().path, [&count](const TestSite::Request&) {
            return ++count == 1 ? TestSite::Answer::error(413, "Too large") : TestSite::Answer::error(403, "Forbidden");
        });
        site.forget();
        QVERIFY(device.run({"upload\t" + site.url()}).contains(Trans::tr("common_uploadFailure")));
        QCOMPARE(sent().size(), 2);
    }

    // What it has sent doesn't pass for another one's.
    void killedUpload()
    {
        const WebDavDisk disk;
        Device device;
        QCOMPARE(device.run({"fill\t旧\t5", "upload\t" + disk.url() + "\tkill"}), "");
        QVERIFY(QFileInfo::exists(disk.path() + "/book/0.txt"));
        QCOMPARE(device.run({"fill\t新\t5", "upload\t" + disk.url(), "questions"}), "");
    }

    void killedDownload()
    {
        const WebDavDisk disk;
        Device first;
        first.run({"fill\t新\t5", "upload\t" + disk.url()});
        // Site logins stay where they are.
        const auto marksAfter = [&](const char* step) {
            Device device;
            device.run({"fill\t旧\t5"});
            device.run({"dieAt\t" + QString(step), "download\t" + disk.url()});
            return device.run({"marks"});
        };
        for (const char* step : {"/book/3.txt", "/received1/files", "/received1/ready"})
            QCOMPARE(marksAfter(step), "旧");
        for (const char* step : {"/old/data/reader.sqlite", "com.mirt.reader/book/3.txt"})
            QCOMPARE(marksAfter(step), "新 旧");
    }
};

int main(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    // Messages hold numbers and reasons.
    Trans::setLocale({"zh", "CN"});
    if (arguments.value(1) == "--device")
        return runDevice(arguments.mid(2));
    BackupTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "backup_test.moc"
