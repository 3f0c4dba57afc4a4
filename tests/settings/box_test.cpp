/*
 * Runs Box, a store of JSON values under string keys, against real files and compares what lies on
 * disk with what the box answers. A box keeps its content in name.gs with a twin in name.bak, and
 * writes are gathered until the event loop gets its turn. The cases share one temporary folder, so
 * each uses box names of its own. The main function adds a last check that can only be made once
 * the application object is gone.
 */
#include "settings/box.h"
#include "settings/unread_settings.h"
#include "support/fake_screen.h"
#include "support/outcome.h"

#include <QCoroTask>
#include <QDir>
#include <QTemporaryDir>
#include <QTest>

#include <sys/inotify.h>
#include <unistd.h>

using namespace reader;

namespace {

// A file that can't be opened yields a marker that isn't JSON, so a missing file can't pass for an
// empty one.
QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray("(absent)");
}

void store(const QString& path, const QByteArray& content)
{
    QFile file(path);
    QVERIFY(file.open(QFile::WriteOnly));
    file.write(content);
}

// Turns the outcome into a bool: an Error means false, while other exceptions aren't caught here.
// The deferred is a parameter, not a capture, so the coroutine keeps its own copy.
bool arrives(const Deferred<>& written)
{
    return await([](Deferred<> written) -> Task<bool> {
        try {
            co_await written;
            co_return true;
        } catch (const Error&) {
            co_return false;
        }
    }(written));
}

}

class BoxTest : public QObject {
    Q_OBJECT

    QTemporaryDir m_folder;

    QString path(const QString& name) const { return m_folder.filePath(name); }
    Box& open(const QString& name) const { return Box::open(name, m_folder.path()); }

private slots:
    void loads_data()
    {
        QTest::addColumn<QByteArray>("main");
        QTest::addColumn<QByteArray>("backup");
        QTest::addColumn<QByteArray>("loaded");
        // A null pointer makes a null QByteArray, meaning that the file isn't created, whereas ""
        // makes an empty file.
        const auto row = [](const char* name, const char* main, const char* backup, const char* loaded) {
            QTest::newRow(name) << QByteArray(main) << QByteArray(backup) << QByteArray(loaded);
        };
        row("new", nullptr, nullptr, "{}");
        row("whole", R"({"b":1,"a":2})", "{}", R"({"b":1,"a":2})");
        row("empty", "", R"({"a":2.0})", R"({"a":2.0})");
        row("absent", nullptr, R"({"a":2})", R"({"a":2})");
        row("cut short", "{\"b\":1,\"a", R"({"b":1})", R"({"b":1})");
        row("no object", "[1]", " {\"b\":1}\n", R"({"b":1})");
        row("both broken", "{\"b\":1,}", "{", "{}");
    }
    void loads()
    {
        QFETCH(QByteArray, main);
        QFETCH(QByteArray, backup);
        QFETCH(QByteArray, loaded);
        const QString name = QTest::currentDataTag();
        if (!main.isNull())
            store(path(name + ".gs"), main);
        if (!backup.isNull())
            store(path(name + ".bak"), backup);

        Box& box = open(name);
        QCOMPARE(contentOf(path(name + ".gs")), loaded);
        // When the main file was whole, the backup may hold other content, as in the row "whole",
        // where it is {}.
        if (main != loaded)
            QCOMPARE(contentOf(path(name + ".bak")), loaded);
        QCOMPARE(box.read<qint64>("b").has_value(), loaded.contains("\"b\""));
        QCOMPARE(QFile::permissions(path(name + ".gs")) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        // Nothing that couldn't be read is lost.
        if (!main.isEmpty() && main != loaded)
            QCOMPARE(contentOf(path(name + ".gs.broken")), main);
    }

    // It may be somebody else's, or on a disk that fails; here a folder stands for it.
    void closedFileStays()
    {
        QVERIFY(QDir().mkpath(path("closed.gs")));
        // Entries left by earlier cases would spoil the count below.
        unreadSettings().clear();
        Box& box = open("closed");
        QCOMPARE(unreadSettings().size(), 1);
        QVERIFY(!arrives(box.write("a", 1)));
        QCOMPARE(box.read<qint64>("a"), 1);
        QVERIFY(QFileInfo(path("closed.gs")).isDir());
    }

    void valuesAreNeverConverted()
    {
        // The huge number is 2^64 - 1, beyond the range of qint64, so it must read as nothing
        // rather than wrap.
        store(path("kinds.gs"), R"({"whole":1,"real":1.0,"text":"1","flag":true,"list":["a",2],"huge":18446744073709551615})");
        const Box& box = open("kinds");
        QCOMPARE(box.read<qint64>("whole"), 1);
        QCOMPARE(box.read<double>("real"), 1.0);
        QCOMPARE(box.read<QStringList>("list"), QStringList({"a", "2"}));
        QCOMPARE(box.read<double>("whole"), std::nullopt);
        for (const char* key : {"real", "text", "flag", "list", "huge", "absent"})
            QCOMPARE(box.read<qint64>(key), std::nullopt);
        QCOMPARE(box.read<QStringList>("text"), std::nullopt);
        QCOMPARE(box.read<QString>("whole"), std::nullopt);
    }

    void oneTurnCostsOneWrite()
    {
        Box& box = open("turns");
        const int watch = inotify_init1(IN_NONBLOCK);
        // A file put in place by a rename shows up as one IN_MOVED_TO. The watch starts after
        // open, so files made while opening aren't counted.
        inotify_add_watch(watch, QFile::encodeName(m_folder.path()), IN_MOVED_TO);
        // The keys b0 to b4 are each written twice and the later value wins: b0 gets 0, then 5. A
        // key keeps the place of its first write, so "a" comes last.
        for (int i = 0; i < 10; ++i)
            box.write("b" + QString::number(i % 5), i);
        QCOMPARE(contentOf(path("turns.gs")), "{}");
        box.remove("b1");
        box.write("a", 1.0);
        QVERIFY(arrives(box.flush()));
        const QByteArray expected = R"({"b0":5,"b2":7,"b3":8,"b4":9,"a":1.0})";
        QCOMPARE(contentOf(path("turns.gs")), expected);
        QCOMPARE(contentOf(path("turns.bak")), expected);

        alignas(inotify_event) char events[4096];
        int moved = 0;
        // Records vary in length: a fixed header, then len bytes of name. The twelve changes above
        // may cost two moves only, one for the .gs and one for the .bak.
        for (const char *event = events, *end = events + read(watch, events, sizeof events); event < end; ++moved)
            event += sizeof(inotify_event) + reinterpret_cast<const inotify_event*>(event)->len;
        ::close(watch);
        QCOMPARE(moved, 2);

        // What comes while a write is under way goes into the next one.
        const auto first = box.write("a", 2.0);
        // Lets the event loop start the first write; without this both values would go out
        // together.
        QTest::qWait(0);
        const auto second = box.write("a", 3.0);
        QVERIFY(arrives(first));
        QVERIFY(arrives(second));
        QVERIFY(contentOf(path("turns.gs")).contains("3.0"));
    }

    void followersHearOfEveryWrite()
    {
        Box& box = open("followed");
        QStringList heard;
        const auto all = box.onChange([&](const Box::Change& change) { heard << change.key + '=' + toText(change.value); });
        const auto one = box.onChange("size", [&](const Box::Change& change) {
            heard << "size:" + QString::number(box.read<qint64>("size").value_or(-1));
            // A write inside doesn't hide this change from those who come after.
            if (change.value == 2)
                box.write("nested", true);
        });
        const auto last = box.onChange([&](const Box::Change& change) { heard << "last " + change.key; });
        const auto failing = box.onChange("size", [](const Box::Change&) { throw std::runtime_error("broken follower"); });

        box.write("size", 1);
        box.write("size", 1);
        QCOMPARE(heard, QStringList({"size=1", "size:1", "last size", "size=1", "size:1", "last size"}));
        heard.clear();
        box.write("size", 2);
        // Followers are called in the order they joined, and a nested write calls its followers
        // before the outer one goes on, so "last nested" precedes "last size".
        QCOMPARE(heard, QStringList({"size=2", "size:2", "nested=true", "last nested", "last size"}));
        heard.clear();
        box.remove("nested");
        QCOMPARE(heard, QStringList({"nested=null", "last nested"}));
        heard.clear();
        box.clear();
        // Clearing is told once, with an empty key and a null value, and reaches followers of a
        // single key too.
        QCOMPARE(heard, QStringList({"=null", "size:-1", "last "}));
    }

    void aFailedWriteIsToldAndMadeUpFor()
    {
        Box& box = Box::open("failing", path("away"));
        QVERIFY(QFile::rename(path("away"), path("elsewhere")));
        const FakeScreen& screen = FakeScreen::install();
        QVERIFY(!arrives(box.write("a", 3)));
        QVERIFY(!arrives(box.write("a", 1)));
        QCOMPARE(screen.toasts, QStringList("! common_save"));
        QCOMPARE(box.read<qint64>("a"), 1);
        QVERIFY(QFile::rename(path("elsewhere"), path("away")));
        // A write carries the whole object, so the "a" that failed earlier reaches the disk along
        // with "b".
        QVERIFY(arrives(box.write("b", 2)));
        QCOMPARE(contentOf(path("away/failing.gs")), R"({"a":1,"b":2})");
    }
};

int main(int argc, char** argv)
{
    // Declared outside the block, so the folder is still there when the file is read after the
    // application is destroyed.
    const QTemporaryDir folder;
    int failures = 0;
    {
        QCoreApplication application(argc, argv);
        BoxTest test;
        failures = QTest::qExec(&test, argc, argv);
        Box::open("last", folder.path()).write("a", 1);
    }
    // Nobody ran the loop after the last write.
    return failures + (contentOf(folder.filePath("last.gs")) != R"({"a":1})");
}
#include "box_test.moc"
