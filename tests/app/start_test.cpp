// Starts the program itself.
#include <QProcess>
#include <QTest>

class StartTest : public QObject {
    Q_OBJECT

private slots:
    // Two over the same data would overwrite each other's preferences.
    void aSecondProgramGivesWay()
    {
        const auto startProgram = [](QProcess& program) {
            auto environment = QProcessEnvironment::systemEnvironment();
            environment.insert(QStringLiteral("QT_QUICK_BACKEND"), QStringLiteral("software"));
            environment.insert(QStringLiteral("QT_LOGGING_RULES"), QStringLiteral("reader.start.debug=true"));
            program.setProcessEnvironment(environment);
            program.setProcessChannelMode(QProcess::MergedChannels);
            program.start(QStringLiteral(READER_PROGRAM), QStringList());
        };
        const auto hasWindow = [](QProcess& program) {
            QByteArray printed;
            while (!printed.contains("first frame") && program.waitForReadyRead(20'000))
                printed += program.readAll();
            return printed.contains("first frame");
        };

        QProcess first;
        startProgram(first);
        QVERIFY(hasWindow(first));

        QProcess second;
        startProgram(second);
        QVERIFY(!hasWindow(second));
        QVERIFY(second.state() == QProcess::NotRunning || second.waitForFinished(20'000));
        QCOMPARE(second.exitCode(), 0);
        QCOMPARE(first.state(), QProcess::Running);

        // However it ended, the next one starts.
        first.kill();
        QVERIFY(first.waitForFinished());
        QProcess third;
        startProgram(third);
        QVERIFY(hasWindow(third));
        third.kill();
        third.waitForFinished();
    }
};

QTEST_GUILESS_MAIN(StartTest)
#include "start_test.moc"
