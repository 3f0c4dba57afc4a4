/*
 * Checks that saving either replaces a file completely or leaves the old one as it was, with no
 * stray file beside it. A limit on file size makes writes fail like a full disk, and the same save
 * is repeated once the limit is gone.
 */
#include "base/save_file.h"
#include "base/task.h"

#include <QTemporaryDir>
#include <QTest>

#include <csignal>

#include <sys/resource.h>

using namespace reader;

namespace {

// No file of this process grows further while it lives, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t room)
    {
        // By default this signal ends the process; ignored, the write fails with an error instead.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        // Only the soft limit is lowered, because an ordinary process couldn't raise the hard one
        // again.
        const rlimit limit {room, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }
    Q_DISABLE_COPY_MOVE(FullDisk)

private:
    rlimit m_before {};
};

QByteArray contentOf(const QString& path)
{
    QFile file(path);
    // Makes a missing file differ from an empty one.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("none");
}

}

class SaveFileTest : public QObject {
    Q_OBJECT

private slots:
    // What fits into the buffer fails when it is flushed; of a larger content a part is taken first.
    void aFullDiskLeavesTheOldFile_data()
    {
        QTest::addColumn<int>("size");
        QTest::addColumn<int>("room");
        QTest::newRow("no room") << 100 << 0;
        QTest::newRow("buffered") << 5000 << 4096;
        QTest::newRow("in parts") << 100'000 << 65'536;
    }
    void aFullDiskLeavesTheOldFile()
    {
        QFETCH(int, size);
        QFETCH(int, room);
        const QTemporaryDir folder;
        const QString path = folder.filePath("shelf.json");
        saveFile(path, "old", ownerOnly);
        QString message;
        try {
            // Lives only inside the try block, so the limit is lifted before the checks.
            const FullDisk disk(room);
            saveFile(path, QByteArray(size, 'x'));
        } catch (const Error& error) {
            message = error.message();
        }
        QVERIFY2(message.startsWith(path + ": ") && !message.contains("Unknown"), qPrintable(message));
        QCOMPARE(contentOf(path), "old");
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("shelf.json"));

        saveFile(path, QByteArray(size, 'x'));
        QCOMPARE(contentOf(path).size(), size);
        // The second save names no permissions, so those of the first have to carry over.
        QCOMPARE(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    }
};

QTEST_GUILESS_MAIN(SaveFileTest)
#include "save_file_test.moc"
