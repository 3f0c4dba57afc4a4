// QR codes, and the page that lets other devices in.
#include "base/module.h"
#include "screens/maker/markdown_logic.h"
#include "screens/transfer/qr_codes.h"
#include "screens/transfer/qr_logic.h"
#include "screens/transfer/wlan_logic.h"
#include "server/server.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/read_question.h"
#include "support/settle.h"
#include "support/test_site.h"
#include "support/work_timer.h"
#include "ui/navigation/navigator.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QPainter>
#include <QTcpServer>
#include <QTemporaryDir>
#include <QTest>
#include <QThreadPool>

using namespace reader;

// Drives the QR code, local server and Markdown pages through the shared navigator and reads the
// results back from their logic objects. initTestCase opens a base route that stays for the whole
// run; a test opens its page above it, and cleanup closes down to that route again and stops the
// server, so the port is free for the next test. Qt Test runs the slots in the order of their
// declaration, and the last one depends on that, since it replaces the screen that m_screen points
// to. Whatever finishes later is waited for with await or the QTRY macros.
class TransferTest : public QObject {
    Q_OBJECT

private slots:
    // A novel that came in may still be cut, and what that tells would meet the end of the log.
    void cleanupTestCase() { QThreadPool::globalInstance()->waitForDone(10'000); }

    void initTestCase()
    {
        startProgram();
        m_screen = &FakeScreen::install();
        Navigator::shared().open(u"/mine/language"_qs);
    }
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route& route) { return route.name() == u"/mine/language"; });
        // Runs after every row, also where no server was started, so stop() has to bear a server
        // that isn't running.
        await(Server::shared().stop());
    }

    void qrCodes_data()
    {
        QTest::addColumn<QImage>("picture");
        QTest::addColumn<QString>("text");
        const QString link = u"https://a.example/list.json?x=1&y=2"_qs;
        const QImage code = loadModule<QrCodes>(u"qr_codes"_qs).draw(link);
        QTest::newRow("drawn here") << code << link;
        QImage inverted = code;
        inverted.invertPixels();
        QTest::newRow("light on dark") << inverted << link;
        // Four bytes for each of 54 million pixels make about 216 MB, with the code taking a third
        // of the width and half of the height.
        QImage photo(9000, 6000, QImage::Format_RGB32);
        photo.fill(Qt::gray);
        QPainter(&photo).drawImage(QRect(3000, 2000, 3000, 3000), code);
        QTest::newRow("large") << photo << link;
        QImage page(1200, 900, QImage::Format_RGB32);
        page.fill(Qt::white);
        QPainter painter(&page);
        painter.fillRect(0, 0, 1200, 200, Qt::black);
        painter.drawImage(QRect(550, 250, 600, 600), code);
        // Lighten keeps the greater value of each channel: black (0, 0, 0) turns into (7, 193,
        // 96), while white stays 255 throughout. The only black left is the band at the top.
        painter.setCompositionMode(QPainter::CompositionMode_Lighten);
        painter.fillRect(550, 250, 600, 600, QColor(7, 193, 96));
        painter.end();
        QTest::newRow("green, on a page with black") << page << link;
        QImage clear(400, 400, QImage::Format_ARGB32);
        clear.fill(Qt::transparent);
        QTest::newRow("no code") << clear << QString();
        // A null image can't be saved, so this row hands the page the path of a file that doesn't
        // exist.
        QTest::newRow("no picture") << QImage() << QString();
    }
    void qrCodes()
    {
        QFETCH(QImage, picture);
        const QTemporaryDir folder;
        m_screen->pictures = {folder.filePath(u"a.png"_qs)};
        picture.save(m_screen->pictures.first());
        // A toast left by the row before would end the wait below at once.
        m_screen->toasts.clear();
        const auto text = Navigator::shared().open(u"/qr"_qs, u"Title"_qs);
        auto* logic = Logic::find<QrLogic>();
        QCOMPARE(logic->title(), u"Title");
        logic->pickPicture();
        // A read code closes the page with its text, a failure only shows a toast. Without a
        // result the text counts as empty, which is what the rows without a code expect.
        QTRY_VERIFY(text.isDone() || !m_screen->toasts.isEmpty());
        QTEST(text.isDone() ? text.operator co_await().await_resume().toString() : QString(), "text");
    }

    // Each three of them could belong to a code.
    void cornersOfCodes()
    {
        // Black 7, white 5 and black 3 modules wide, one in the other, are a QR finder pattern.
        // The remaining two modules keep its neighbours apart.
        QImage corner(9, 9, QImage::Format_RGB32);
        corner.fill(Qt::white);
        QPainter painter(&corner);
        painter.fillRect(0, 0, 7, 7, Qt::black);
        painter.fillRect(1, 1, 5, 5, Qt::white);
        painter.fillRect(2, 2, 3, 3, Qt::black);
        painter.end();
        QImage picture(1500, 1500, QImage::Format_RGB32);
        // At 27 pixels a tile, 55 whole patterns fit into 1500 pixels each way. That is 3025
        // patterns and over four billion groups of three, so a search that tries them all misses
        // the time limit below.
        QPainter(&picture).fillRect(picture.rect(), corner.scaled(27, 27));
        const WorkTimer timer;
        QVERIFY(!loadModule<QrCodes>(u"qr_codes"_qs).read(picture));
        QVERIFY(timer.elapsed() < 8000);
    }

    void frameOfTheCode()
    {
        const QImage code = loadModule<QrCodes>(u"qr_codes"_qs).draw(u"http://192.168.1.5:10101"_qs);
        // 25 modules of the code and a margin of 4 on both sides make 33. With modules 10 pixels
        // wide, pixel 39 is still margin and pixel 40 the first dark one.
        const int module = code.width() / 33;
        QCOMPARE(code.pixelColor(4 * module - 1, 4 * module - 1), QColor(Qt::white));
        QCOMPARE(code.pixelColor(4 * module, 4 * module), QColor(Qt::black));
    }

    void wlan()
    {
        Navigator::shared().open(u"/wlan"_qs);
        auto* logic = Logic::find<WlanLogic>();
        {
            // Holds the port until the block ends, so the first start fails and the next one can
            // succeed.
            QTcpServer other;
            QVERIFY(other.listen(QHostAddress::AnyIPv4, 10101));
            logic->toggleServer();
            QTRY_COMPARE(logic->problem(), Trans::tr("server_portTaken"));
        }
        // A second click changes nothing.
        logic->toggleServer();
        logic->toggleServer();
        QTRY_VERIFY(logic->isRunning() && !logic->isSwitching());
        // Without a network there is no way here, and the page says so.
        QCOMPARE(logic->link().isEmpty(), logic->problem() == Trans::tr("server_noNetwork"));
        // Link and QR code are both there or both empty, so this holds on machines with and
        // without a network.
        QCOMPARE(logic->link().isEmpty(), logic->qrCode().isEmpty());

        // The server outlives its page.
        logic->close();
        Navigator::shared().open(u"/wlan"_qs);
        QVERIFY(WlanLogic::isRunning());
        // The reopened page has a new logic object, which must be able to stop a server that the
        // closed page started.
        Logic::find<WlanLogic>()->toggleServer();
        QTRY_VERIFY(!WlanLogic::isRunning());
        QTRY_COMPARE(Logic::find<WlanLogic>()->link(), QString());
    }

    void markdown()
    {
        TestSite site;
        site.on("/a.md", TestSite::Answer("# 标题", "text/markdown; charset=utf-8"));
        Navigator::shared().open(u"/markdown?title=T&url="_qs + site.url(u"/a.md"_qs));
        auto* logic = Logic::find<MarkdownLogic>();
        QTRY_COMPARE(logic->text(), u"# 标题");
        QCOMPARE(logic->title(), u"T");
        // What is there stays when it can't be fetched again.
        site.on("/a.md", TestSite::Answer::error(500, "Broken"));
        logic->reload()->now();
        // The text is the same before and after, so the failure is the only sign that the second
        // fetch has ended.
        QTRY_VERIFY(!logic->reload()->failure().isEmpty());
        QCOMPARE(logic->text(), u"# 标题");
    }

    // All of it, with the program's own window: the last test, since it takes the place of the screen.
    void phoneSendsANovel()
    {
        ReaderApp app;
        QQuickView& window = app.window();
        window.resize(375, 667);
        window.show();
        QVERIFY(QTest::qWaitForWindowExposed(&window));
        Navigator::shared().open(u"/wlan"_qs);
        Logic::find<WlanLogic>()->toggleServer();
        QTRY_VERIFY(WlanLogic::isRunning());

        // In UTF-8, because Content-Length below counts bytes and not characters.
        const QByteArray novel = (u"第一章 头\n"_qs + u"正文很长。\n"_qs.repeated(300)).toUtf8();
        QTcpSocket phone;
        // Another address of the loopback network is another device to the server.
        phone.bind(QHostAddress(u"127.0.0.2"_qs));
        phone.connectToHost(u"127.0.0.1"_qs, 10101);
        const QByteArray form
            = "--cut\r\nContent-Disposition: form-data; filename=\"novel.txt\"\r\n\r\n" + novel + "\r\n--cut--\r\n";
        phone.write(
            "POST /api/book/upload HTTP/1.1\r\nHost: 127.0.0.1:10101\r\nContent-Type: multipart/form-data; boundary=cut\r\n"
            "Content-Length: "
            + QByteArray::number(form.size()) + "\r\n\r\n" + form);
        // While a question lies over the page, top() is the question and page() is still what lies
        // beneath.
        QTRY_VERIFY(Navigator::shared().top() != Navigator::shared().page());
        settle(window);
        // The phone gets no answer before the user has given one.
        QVERIFY(phone.bytesAvailable() == 0);
        readQuestion();
        QTest::keyClick(&window, Qt::Key_Tab);
        QTest::keyClick(&window, Qt::Key_Space);
        QTRY_VERIFY(phone.bytesAvailable() > 0);
        QVERIFY(phone.readAll().startsWith("HTTP/1.1 200"));
        QVERIFY(await(Dbm::book().get(u"novel.txt"_qs))->shelf);
    }

private:
    FakeScreen* m_screen = nullptr;
};

int main(int argc, char** argv)
{
    // Qt Quick picks its renderer when the first window comes up, so this has to be set before.
    qputenv("QT_QUICK_BACKEND", "software");
    const QApplication application(argc, argv);
    TransferTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "transfer_test.moc"
