// Starts the program itself.
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

namespace {

// The program with a home of its own.
class Program : public QProcess {
public:
    explicit Program(const QString& home, const QString& locale = QStringLiteral("C.UTF-8"))
    {
        auto environment = QProcessEnvironment::systemEnvironment();
        // Without a driver the program draws by itself.
        environment.remove(QStringLiteral("DISPLAY"));
        environment.insert(QStringLiteral("QT_LOGGING_RULES"), QStringLiteral("reader.start.debug=true"));
        environment.insert(QStringLiteral("LC_ALL"), locale);
        // The C library looks for compiled locales under LOCPATH, so a test can build one into the
        // home without installing it.
        environment.insert(QStringLiteral("LOCPATH"), home);
        for (const char* folder : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            environment.insert(QString::fromLatin1(folder), home);
        setProcessEnvironment(environment);
        // Qt writes its messages to the error stream by default; merged, readAll gets them
        // together with the normal output.
        setProcessChannelMode(QProcess::MergedChannels);
    }
    ~Program() override { end(); }

    // Kills rather than asks, so the program can't tidy up, and the next start in the same home
    // meets what was left behind.
    void end()
    {
        kill();
        waitForFinished();
    }
    // Collects output until the marker appears. The wait ends after 20 seconds of silence or when
    // the program exits, so one that gives way returns false without the full delay.
    bool showsWindow(const QStringList& arguments = {})
    {
        start(QStringLiteral(READER_PROGRAM), arguments);
        QByteArray printed;
        while (!printed.contains("first frame") && waitForReadyRead(20'000))
            printed += readAll();
        return printed.contains("first frame");
    }
    // Goes on reading where showsWindow stopped, so the program must have been started by it.
    bool opensReader()
    {
        QByteArray printed = readAll();
        while (!printed.contains("routingCallback: /read3rd") && waitForReadyRead(20'000))
            printed += readAll();
        return printed.contains("routingCallback: /read3rd");
    }
};

QByteArray contentOf(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

}

class StartTest : public QObject {
    Q_OBJECT

private slots:
    void aSecondProgramGivesWay_data()
    {
        QTest::addColumn<bool>("canWriteLock");
        QTest::addColumn<bool>("losesLock");
        QTest::newRow("usual") << true << false;
        QTest::newRow("without a lock file") << false << false;
        QTest::newRow("after its disk was away") << true << true;
    }
    // Two over the same data would overwrite each other's preferences.
    void aSecondProgramGivesWay()
    {
        QFETCH(bool, canWriteLock);
        QFETCH(bool, losesLock);
        const QTemporaryDir home;
        const QDir books(home.filePath("Documents/com.mirt.reader/book"));
        // A folder in the place of the lock file can't be opened for writing, whatever rights the
        // test runs with.
        if (!canWriteLock)
            QVERIFY(QDir().mkpath(home.filePath("Documents/com.mirt.reader/.lock")));
        for (const char* name : {"first.txt", "second.txt"}) {
            QFile book(home.filePath(QString::fromLatin1(name)));
            QVERIFY(book.open(QIODevice::WriteOnly));
            book.write("第一章 起\n\n从前有座山。\n");
        }

        Program first(home.path());
        QVERIFY(first.showsWindow({home.filePath("first.txt")}));
        QTRY_VERIFY_WITH_TIMEOUT(books.exists("first.txt"), 20'000);
        QVERIFY(first.opensReader());

        // The second program now finds no file at that path while the first still runs, and must
        // give way all the same.
        if (losesLock)
            QVERIFY(QFile::remove(home.filePath("Documents/com.mirt.reader/.lock")));

        // It hands on what it was asked to open, from its own folder.
        Program second(home.path());
        second.setWorkingDirectory(home.path());
        // The bare name can be found only from the second program's working directory; the first
        // was started in that of the test.
        QVERIFY(!second.showsWindow({"second.txt"}));
        // waitForFinished returns false for a process that has already ended, so the state is
        // asked first.
        QVERIFY(second.state() == QProcess::NotRunning || second.waitForFinished(20'000));
        QCOMPARE(second.exitCode(), 0);
        QCOMPARE(first.state(), QProcess::Running);
        // The second program is gone by now, so it is the running first one that has to bring the
        // book in.
        QTRY_VERIFY_WITH_TIMEOUT(books.exists("second.txt"), 20'000);

        // However it ended, the next one starts.
        first.end();
        Program third(home.path());
        QVERIFY(third.showsWindow());
    }

    // Where people write 1,5, scripts still read 1.5: the colours come from one.
    void everyLocaleHasTheSameColors()
    {
        QByteArrayList colors;
        for (const char* locale : {"C.UTF-8", "de_DE.UTF-8"}) {
            const QTemporaryDir home;
            // The locale is compiled into the home under the very name that LC_ALL will carry,
            // where LOCPATH leads the program.
            if (QByteArray(locale) != "C.UTF-8")
                QCOMPARE(QProcess::execute("localedef", {"-i", "de_DE", "-f", "UTF-8", home.filePath(locale)}), 0);
            Program program(home.path(), locale);
            QVERIFY(program.showsWindow());
            // It is written beside the window.
            const QString file = home.filePath("com.mirt.reader/color_schemes.json");
            // contentOf gives an empty array for a file that can't be opened, so this waits for
            // the file to appear as well as for its content.
            QTRY_VERIFY(!contentOf(file).isEmpty());
            colors += contentOf(file);
        }
        // Two empty results would be equal too and prove nothing.
        QVERIFY(!colors[0].isEmpty());
        QCOMPARE(colors[1], colors[0]);
    }
};

// The test waits for processes but draws nothing itself, so it needs no display.
QTEST_GUILESS_MAIN(StartTest)
#include "start_test.moc"
