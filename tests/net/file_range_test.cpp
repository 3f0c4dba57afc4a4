#include "net/file_range.h"

#include <QTest>

using namespace reader;

class FileRangeTest : public QObject {
    Q_OBJECT

private slots:
    void range_data()
    {
        QTest::addColumn<QByteArray>("header");
        // The answer's Content-Range for a file of 1,000 bytes; empty when it is sent whole.
        QTest::addColumn<QByteArray>("sent");
        const auto row
            = [](const char* header, const char* sent) { QTest::newRow(header) << QByteArray(header) << QByteArray(sent); };
        row("bytes=0-", "bytes 0-999/1000");
        row("bytes=10-19", "bytes 10-19/1000");
        row("bytes=0-5000", "bytes 0-999/1000");
        // The last 500 bytes: 1000 - 500 = 500, up to 999. Asking for the last 5,000 begins at 0.
        row("bytes=-500", "bytes 500-999/1000");
        row("bytes=-5000", "bytes 0-999/1000");
        row("bytes=5-99999999999999999999", "bytes 5-999/1000");
        row("bytes=2000-", "bytes */1000");
        // A start past the end counts before the reversed order does; 20-10 lies inside and is
        // ignored.
        row("bytes=2000-10", "bytes */1000");
        row("bytes=1000-", "bytes */1000");
        row("bytes=99999999999999999999-", "bytes */1000");
        row("bytes=20-10", "");
        row("bytes=-", "");
        row("bytes=0-1,5-6", "");
        row("bytes=--5", "");
        row("lines=0-5", "");
        row("", "");
    }
    void range()
    {
        QFETCH(QByteArray, header);
        const auto range = FileRange::of(header, 1000);
        QTEST(range ? range->contentRange(1000) : QByteArray(), "sent");
    }
};

QTEST_GUILESS_MAIN(FileRangeTest)
#include "file_range_test.moc"
