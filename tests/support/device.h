// Devices with libraries of their own. Each is a process with its own folders, since a library is open only once in a program:
// the test starts itself as one, tells it what to do, and lets some of them die meanwhile.
#pragma once

#include "books/backup/library_files.h"
#include "books/backup/net_synchro.h"
#include "books/backup/reinstall.h"
#include "books/backup/sync_service.h"
#include "books/backup/takeover.h"
#include "books/backup/web_dav_sync.h"
#include "books/book_utils.h"
#include "model/book_source.h"
#include "model/txt_toc_rule.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "net/nm.h"
#include "script/js_engine.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "store/read_record_dbm.h"
#include "store/spare_room.h"
#include "store/tables.h"
#include "store/txt_toc_rule_dbm.h"
#include "store/web_dav_item_dbm.h"
#include "support/fake_screen.h"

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

// The end of a file name, set by the command "dieAt" and good for the commands after it in the
// same process. While it is empty, nothing dies.
QByteArray s_lastName;

// Before a file gets a name that ends so, the process is killed.
void name(const char* file)
{
    // SIGKILL can't be caught, so no destructor runs and no buffer is written out. As it comes
    // before the system call, the file still has its old name and the new one is as it was.
    if (!s_lastName.isEmpty() && QByteArrayView(file).endsWith(s_lastName))
        raise(SIGKILL);
}

}

// These come before the system's own, also for Qt and the C++ library.
extern "C" int rename(const char* from, const char* to) noexcept
{
    name(to);
    // Through renameat(), as a call of rename() would end up here again.
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}
extern "C" int linkat(int fromFolder, const char* from, int toFolder, const char* to, int flags) noexcept
{
    name(to);
    // Straight to the kernel, since linkat() is this very function. syscall() sets errno and gives
    // -1 on failure, just as callers expect.
    return int(syscall(SYS_linkat, fromFolder, from, toFolder, to, flags));
}

namespace {

// --- What a device does. Each command is a word with values behind it.

FakeScreen* s_screen = nullptr;
// Lets a backup come back once in a process, though the signal that starts it may come many times,
// even while it is being restored.
bool s_isRestored = false;

// Leaves the same mark in books, texts, settings, cookies and files, the places where marks()
// looks. A library put together from two states then shows two marks.
void fill(const QString& mark, int files)
{
    QList<BookPtr> books;
    for (int i = 0; i < 50; ++i)
        books += std::make_shared<Book>(BookFields {.bookUrl = "https://a/" + QString::number(i),
            .name = mark,
            .durChapterPos = i,
            .durChapterTime = QDateTime::currentMSecsSinceEpoch(),
            .shelf = true});
    await(Dbm::book().upsertAll(books));
    await(Dbm::content().upsert({.url = "1", .bookUrl = "https://a/1", .title = mark, .content = mark}));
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
    // If everything comes from one fill, the same word is found everywhere and one is left after
    // the duplicates are removed. A mixture of "old" and "new" gives both.
    QStringList found = store::runNow(*Dbm::dataDatabase(),
        [](store::Connection& c) { return QStringList(c.column<QString>("SELECT DISTINCT name FROM books")); });
    found += store::runNow(*Dbm::contentDatabase(),
        [](store::Connection& c) { return QStringList(c.column<QString>("SELECT DISTINCT title FROM chapter_contents")); });
    found += PrefsOther::lastListen();
    for (const auto& [name, value] : CookieStore::cookiesFor("https://a.cn"))
        found += value;
    // Hidden ones too, so that an unfinished file under a temporary name isn't missed.
    for (const QString& name : QDir(Folder::book().directory()).entryList(QDir::Files | QDir::Hidden)) {
        QFile file(Folder::book().filePath(name));
        if (!file.open(QIODevice::ReadOnly))
            continue;
        const QString text = QString::fromUtf8(file.readAll());
        // fill() writes the mark 30,000 times, so the length tells how long the mark is: 90,000
        // characters are 30,000 times three, and the first three are the mark. Any other remainder
        // means that a part is missing.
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
    // A local book has its own address as origin, one of a site has the site. The "77" in each is
    // the id of the rule that is stored at the end.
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
    await(Dbm::book().upsertAll(
        {book("https://b/1", "done", 0, 2), book("https://b/2", "runs", 1, 5), book("gone.txt", "gone", 1, 1)}));
    await(Dbm::chapter().upsertAll({chapter("https://b/1", "c1"), chapter("https://b/1", "c2"), chapter("https://b/2", "d1"),
        chapter("gone.txt", "g1"), chapter("gone.txt", "g2")}));
    await(Dbm::content().upsert({.url = "g1", .bookUrl = "gone.txt", .content = "the only copy"}));
    await(Dbm::content().upsert({.url = "c1", .bookUrl = "https://b/1", .content = "can be had again"}));
    await(Dbm::txtTocRule().restoreAll({TxtTocRule {.id = 77, .name = "mine", .rule = "^x", .enable = 1}}));
}

// Carries out one command, with its values taken by position. Some return an answer of their own;
// the others fall through to the end and answer with the toasts. Settings such as "answer",
// "cancelAt", "limit" and "dieAt" hold for later commands of the same process, so they have to
// stand before the one they are meant for.
QString run(const QStringList& command)
{
    const QString& what = command[0];
    if (what == "fill") {
        fill(command[1], command[2].toInt());
    } else if (what == "marks") {
        return marks();
    } else if (what == "backup") {
        s_screen->target = command[1];
        // The fourth word counts by being there, whatever it says.
        await(SyncService::shared().backup(command[2].split(','), command.size() > 3));
    } else if (what == "reinstall") {
        s_screen->target = command[1];
        await(SyncService::shared().backupForReinstall());
    } else if (what == "restore") {
        // Most of them are one's own.
        s_screen->answer = s_screen->answer.value_or(1);
        return failureOf(SyncService::shared().restoreZipFile(command[1], command.size() > 2));
    } else if (what == "upload" || what == "download") {
        const auto disk = NetSynchro::of({.id = 1, .url = command[1], .username = "me", .password = "pass: wörd"});
        const QStringList all {"data", "PrefsBox", "book", "content"};
        const QString end = command.value(2);
        // Whether a backup comes back when all is there, and not after the first file.
        const bool isLate = command.size() > 3;
        // A number is a time in milliseconds after which the transfer is cancelled. Words read as
        // 0 here and go to the handler below, which waits for a certain point of the progress.
        if (const int wait = end.toInt())
            QTimer::singleShot(wait, disk.get(), &NetSynchro::cancel);
        else if (!end.isEmpty())
            QObject::connect(disk.get(), &NetSynchro::changed, [disk = disk.get(), end, isLate] {
                // Runs at each change of the progress. For a backup the flag is exchanged last,
                // behind the condition on the progress, so an early signal doesn't use it up.
                if (end == "kill" && disk->progress() > 0.5)
                    raise(SIGKILL);
                else if (end == "cancel" && disk->step().startsWith('1'))
                    disk->cancel();
                else if (end.endsWith(".zip") && (isLate ? disk->progress() > 0.999 : disk->step().startsWith('1'))
                    && !std::exchange(s_isRestored, true))
                    await(SyncService::shared().restoreZipFile(end));
                else if (end == "delete" && disk->progress() > 0)
                    QFile::remove(Folder::book().filePath("2.txt"));
            });
        // Files of one size are known by their times, which disks give in seconds.
        if (what == "upload")
            QTest::qWait(1000 - QTime::currentTime().msec());
        // Cleaning up would count, too.
        await(what == "upload" ? disk->upload(end.isEmpty(), all) : disk->download(all));
    } else if (what == "cancelAt") {
        s_screen->cancelAt = command[1].toDouble();
    } else if (what == "exchange") {
        // From one disk to another, and all at once.
        const auto diskAt
            = [&](int i) { return NetSynchro::of({.id = i, .url = command[i], .username = "me", .password = "pass: wörd"}); };
        // Started but not waited for, so that it runs alongside the upload below. Only when that
        // is through is its end awaited.
        auto download = diskAt(1)->download({"data", "PrefsBox", "book", "content"});
        await(diskAt(2)->upload(false, {"data", "PrefsBox", "book", "content"}));
        await(std::move(download));
    } else if (what == "answer") {
        s_screen->answer = command[1].toInt();
    } else if (what == "questions") {
        return s_screen->take(s_screen->questions).join('|');
    } else if (what == "account") {
        await(Dbm::webdavItem().add({.url = command[2], .name = command[1], .username = "me", .password = "pass: wörd"}));
    } else if (what == "accounts") {
        QStringList names;
        for (const WebDavItem& account : await(Dbm::webdavItem().gets()))
            names += QString::number(account.id) + ' ' + account.name;
        return names.join(' ');
    } else if (what == "source") {
        await(Dbm::bookSource().upsertAll({{.bookSourceUrl = command[1], .header = command[2]}}));
    } else if (what == "read") {
        await(Dbm::readRecord().upsert({.deviceId = "d",
            .bookUrl = "https://a/1",
            .startTime = command[1].toLongLong(),
            .duration = command[2].toLongLong()}));
    } else if (what == "durations") {
        QStringList durations;
        for (const ReadRecord& record : await(Dbm::readRecord().getAll()))
            durations += QString::number(record.startTime) + '=' + QString::number(record.duration);
        // Sorted as text, so the answer doesn't hang on the order in the database; "10=5" comes
        // before "9=5".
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
            // The fixed seed gives the same bytes in every run, and noise can't be packed smaller,
            // so the size asked for is about what a backup has to carry.
            QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
            font.write(noise);
        }
    } else if (what == "limit") {
        // Like a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        // The limit is on the size of a single file. With SIGXFSZ ignored, a write beyond it fails
        // with an error instead of ending the process.
        const rlimit limit {rlim_t(command[1].toInt()), RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
    } else if (what == "full") {
        store::SpareRoom::keepIn(FsEntities::rootPath());
        QFile file(Folder::doc().filePath("ballast"));
        if (file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)) {
            // Large pieces first for speed, then smaller ones, down to single bytes, until not one
            // more fits. Without a buffer, write() tells at once what the disk took. This belongs
            // on a disk from runOnDisk(); elsewhere it would fill the real one.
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
        // The import goes on in the event loop, which qWaitFor() keeps running. The sign that it
        // is over is that .reinstall is gone; after 60 seconds the answer is empty.
        return QTest::qWaitFor([] { return !QFileInfo::exists(FsEntities::rootPath() + "/.reinstall"); }, 60'000) ? "finished"
                                                                                                                  : "";
    } else if (what == "text") {
        await(Dbm::content().upsert({.url = "1", .bookUrl = command[1], .content = command[2]}));
    } else if (what == "texts") {
        return store::runNow(*Dbm::contentDatabase(), [&](store::Connection& c) {
            return QStringList(c.column<QString>("SELECT book_url || ':' || content FROM chapter_contents")).join(' ');
        });
    }
    return s_screen->take(s_screen->toasts).join('|');
}

// Goes through the whole start of the program before the first command, so running a device again
// in the same home also tests what a start makes of the state left there.
int runDevice(const QStringList& arguments)
{
    WebDavSync::s_pause = 20ms;
    s_screen = &FakeScreen::install();
    FsEntities::initDirs();
    Takeover::finishAll();
    await(NM::setup());
    await(Prefs::setup());
    JsEngine::loadPresetJs();
    for (const QString& command : arguments) {
        // One line for each command, so line breaks in an answer become blanks. It is flushed at
        // once, because a killed process loses its buffer; the test then still gets the answer of
        // the last command that was finished.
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
    Device() = default;
    // A copy, with all that it knows.
    explicit Device(const QString& home) { QProcess::execute("cp", {"-a", home + "/.", m_home.path()}); }
    QString home() const { return m_home.path(); }

    // In a home that ends with the process, on a disk of this size.
    QString runOnDisk(const char* size, const QStringList& commands)
    {
        // unshare gives the process its own mounts and lets it mount without being root. The size
        // becomes $0 of the small script and the program with its arguments "$@". The disk covers
        // the home while the process lives and vanishes with it, so nothing written there is kept.
        m_arguments = {"-rm", "sh", "-c", "mount -t tmpfs -o size=\"$0\" tmpfs \"$HOME\" && exec \"$@\"", size,
            QCoreApplication::applicationFilePath()};
        const QString answer = run(commands);
        // Otherwise the next run() would be on such a disk, too.
        m_arguments.clear();
        return answer;
    }
    // What the last command answered.
    QString run(const QStringList& commands)
    {
        // Answers come on one channel and messages on the other, so a warning can't be taken for
        // an answer.
        m_process.setProcessChannelMode(QProcess::SeparateChannels);
        auto environment = QProcessEnvironment::systemEnvironment();
        const QString home = m_home.path();
        // All folders that could lead out of the device's home are turned into it, or devices
        // would share a library with each other and with the user.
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
        // An empty answer is printed as "> ", but trimming takes its blank away, hence the case of
        // ">" alone. A process that died before its first answer leaves "no answer".
        return lines.last().startsWith("> ") ? QString::fromUtf8(lines.last().mid(2))
            : lines.last() == ">"            ? QString()
                                             : "no answer";
    }
    QString root() const { return m_home.filePath("Documents/com.mirt.reader"); }

private:
    QTemporaryDir m_home;
    QStringList m_arguments;
    // Declared behind the folder and so destroyed before it: a process that still runs is ended
    // before its home is removed.
    QProcess m_process;
};

}

// The test itself, or one of its devices.
template <typename Test> int runWithDevices(int argc, char** argv)
{
    // One program plays both parts. The application comes first because the arguments and the
    // event loop need it, and the locale is set before the parts divide, so that test and devices
    // word their messages alike.
    QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    // Messages hold numbers and reasons.
    Trans::setLocale({"zh", "CN"});
    if (arguments.value(1) == "--device")
        return runDevice(arguments.mid(2));
    // Made in the test's own process alone; a device has returned by now.
    Test test;
    return QTest::qExec(&test, argc, argv);
}
