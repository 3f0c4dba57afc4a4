// What a page asks the user: each question names the site, and the page gets what was answered. Who would rather leave can.
#include "screens/web_window.h"
#include "settings/trans.h"
#include "support/web_test_main.h"
#include "ui/view_window.h"
#include "ui/window/app_screen.h"

using namespace reader;

namespace {

// Instead of the desktop's file dialog.
class PickingScreen : public AppScreen {
public:
    Task<QStringList> pickFiles(QStringList extensions, QString title) override
    {
        asked = extensions;
        named = title;
        // Two files come back whatever the field allows. The row for a single file expects that
        // the page gets the first of them.
        co_return QStringList {"/etc/hostname", "/etc/hosts"};
    }
    // Static, because the shared screen is owned elsewhere and the test still has to read what it
    // was asked.
    static inline QStringList asked;
    static inline QString named;
};

// An element where the test clicks.
QByteArray large(const QByteArray& start) { return start + " style='position:fixed;inset:0;width:300px;height:400px'>"; }

}

// Serves small pages whose scripts ask for something, answers by key, click or through the
// navigator, and reads the page's title, into which the scripts write what they got. ask() puts a
// body and a script at one address and opens it, so a later call replaces the page of an earlier
// one. The title says "ready" when the page can be clicked, and later holds the result, so waiting
// for a title is how the tests keep in step with the page.
class WebQuestionsTest : public QObject, private WebWindow {
    Q_OBJECT

private slots:
    void initTestCase() { m_site.on("/next", page("next")); }
    void cleanup() { closeAll(); }

    // The script column ends in show(), which puts "got " before the value. For the location a yes
    // gives error 2, a position that can't be found, and a no gives error 1, permission denied.
    void answers_data()
    {
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<QString>("question");
        // What the page has got then.
        QTest::addColumn<QString>("yes");
        QTest::addColumn<QString>("no");
        // The kinds of the tracks form an array, which the title joins with commas: camera and
        // microphone together give "got audio,video".
        const auto media = [](const char* name, const char* what, const char* question, const char* kinds) {
            QTest::newRow(name) << "navigator.mediaDevices.getUserMedia({" + QByteArray(what)
                    + "}).then(got => show(got.getTracks().map(track => track.kind)), error => show(error.name))"
                                << Trans::tr(question) << kinds << "NotAllowedError";
        };
        media("camera", "video: true", "web_ask_camera", "video");
        media("microphone", "audio: true", "web_ask_microphone", "audio");
        media("both", "audio: true, video: true", "web_ask_cameraAndMicrophone", "audio,video");
        // Where tests run nobody knows the place.
        QTest::newRow("location") << QByteArray("navigator.geolocation.getCurrentPosition(show, error => show(error.code))")
                                  << Trans::tr("web_ask_location") << "2" << "1";
        QTest::newRow("confirm") << QByteArray("show(confirm('Really?'))") << "Really?" << "true" << "false";
        QTest::newRow("prompt") << QByteArray("show(prompt('Really?', 'so'))") << "Really?" << "so" << "null";
        // alert() returns nothing, so both columns are the same. The row shows that the script
        // goes on after either answer.
        QTest::newRow("alert") << QByteArray("show(alert('Really?'))") << "Really?" << "undefined" << "undefined";
    }
    void answers()
    {
        QFETCH(QByteArray, script);
        QFETCH(QString, question);
        QFETCH(QString, yes);
        QFETCH(QString, no);
        for (const bool isYes : {true, false}) {
            // The timer lets the mouse event end before confirm() or its like halts the script.
            auto* logic = ask(
                {}, "const show = value => document.title = 'got ' + value; onmouseup = () => setTimeout(() => " + script + ")");
            // The one before may still be on its way out.
            QTRY_VERIFY(!shown("text", question));
            click(logic, "ready");
            QTRY_VERIFY(shown("text", question));
            QVERIFY(shown("title", "127.0.0.1"));
            // Null in questions that have no button with this text. Those are answered with Return
            // instead.
            QQuickItem* button = shown("text", Trans::tr("common_confirm"));
            // Neither does a key that follows another at once answer.
            QTest::qWait(500);
            readQuestion();
            if (!isYes)
                QTest::keyClick(&window(), Qt::Key_Escape);
            else if (button)
                press(button);
            else
                QTest::keyClick(&window(), Qt::Key_Return);
            QTRY_COMPARE(logic->page()->title(), "got " + (isYes ? yes : no));
            closeAll();
        }
    }

    void oneAtATime()
    {
        // The location is asked for first and its question stays open, so the microphone is
        // refused without a question of its own. Its error therefore comes first in the list,
        // before the location's answer.
        auto* logic = ask({},
            "const got = []; const show = value => { got.push(value); document.title = got }; onmouseup = () => {"
            "navigator.geolocation.getCurrentPosition(show, error => show(error.code));"
            "navigator.mediaDevices.getUserMedia({audio: true}).then(show, error => show(error.name)) }");
        click(logic, "ready");
        QTRY_COMPARE(logic->page()->title(), "NotAllowedError");
        QVERIFY(shown("text", Trans::tr("web_ask_location")));
        Navigator::shared().close(false);
        QTRY_COMPARE(logic->page()->title(), "NotAllowedError,1");
    }

    // Each is answered, until the page may ask no more.
    void threeWithoutClick()
    {
        m_site.on(
            "/ask", page("asks", "x", "let n = 0; while (n < 20) { confirm('?'); document.title = ++n } document.title = 'end'"));
        auto* logic = open({{"url", m_site.url("/ask")}});
        int asked = 0;
        // Of the 20 questions only three may come up, and the rest must return by themselves for
        // the title to reach "end". The bound of 10 ends the loop if they don't, and the short
        // wait lets the page and the dialogs go on.
        while (logic->page()->title() != "end" && asked < 10) {
            if (hasDialog()) {
                ++asked;
                Navigator::shared().close(true);
            }
            QTest::qWait(20);
        }
        QCOMPARE(asked, 3);
        // A click in the page gives it three more.
        click(logic, "end");
        logic->page()->reload();
        QTRY_VERIFY(hasDialog());
        Navigator::shared().close();
    }

    void passwords()
    {
        // Only the right name and password together get the page, so the title "welcome" shows
        // that both fields arrived.
        m_site.on("/secret", [](const TestSite::Request& request) {
            if (request.headers.value("authorization") == "Basic " + QByteArray("me:pass").toBase64())
                return page("welcome");
            return TestSite::Answer::error(401, "Unauthorized").with("WWW-Authenticate", "Basic realm=\"x\"");
        });
        auto* logic = open({{"url", m_site.url("/secret")}});
        QTRY_VERIFY(shown("title", "127.0.0.1"));
        QTRY_COMPARE(window().activeFocusItem()->property("placeholderText"), Trans::tr("backup_webdav_account"));
        type("me");
        // The first Return has to move on to the password, and only the second one sends both.
        QTest::keyClick(&window(), Qt::Key_Return);
        type("pass");
        QTest::keyClick(&window(), Qt::Key_Return);
        QTRY_COMPARE(logic->page()->title(), "welcome");
    }

    void files_data()
    {
        QTest::addColumn<QByteArray>("field");
        QTest::addColumn<QString>("names");
        // The tag is left open here, since large() adds the style and the closing bracket.
        QTest::newRow("one") << QByteArray("<input type=file accept=.txt") << "hostname";
        QTest::newRow("several") << QByteArray("<input type=file accept=.txt multiple") << "hostname,hosts";
    }
    void files()
    {
        QFETCH(QByteArray, field);
        QFETCH(QString, names);
        // Takes the place of the shared screen, and stays there for the tests that follow.
        Screen::setShared(std::make_unique<PickingScreen>());
        auto* logic = ask(large(field + " onchange='document.title = Array.from(files).map(file => file.name)'"));
        click(logic, "ready");
        QTRY_COMPARE(logic->page()->title(), names);
        QCOMPARE(PickingScreen::asked, QStringList {".txt"});
        QVERIFY(PickingScreen::named.contains("127.0.0.1"));
    }

    void colours()
    {
        auto* logic = ask(large("<input type=color value='#112233' onchange='document.title = value'"));
        click(logic, "ready");
        QTRY_VERIFY(shown("text", Trans::tr("read_pick")));
        Navigator::shared().close(QColor(0x44, 0x55, 0x66));
        QTRY_COMPARE(logic->page()->title(), "#445566");
    }

    // Nobody is held back, neither by a page that asks before it goes nor by one that keeps Escape for itself.
    void escape_data()
    {
        // presses is the number of Escapes until the page is gone. With 2, the first one goes to
        // the page, which may use it or be too busy to react.
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<int>("presses");
        const auto row = [](const char* name, int presses, const QByteArray& body, const QByteArray& script) {
            QTest::newRow(name) << body << script << presses;
        };
        row("plain", 1, {}, "onbeforeunload = event => { event.preventDefault(); return event.returnValue = 'x' }");
        row("in a frame", 1, large("<iframe src=/next") + "</iframe>", {});
        row("kept", 2, {}, "onkeydown = event => event.preventDefault()");
        row("its own dialog", 2, "<dialog id=dialog>x</dialog>", "dialog.showModal()");
        row("a picture over it", 2, large("<div id=picture") + "</div>", "onkeydown = () => picture.remove()");
        row("a field with text", 2, large("<textarea") + "x</textarea>", {});
        row("busy", 2, {}, "onmouseup = () => { for (;;); }");
    }
    void escape()
    {
        QFETCH(QByteArray, body);
        QFETCH(QByteArray, script);
        QFETCH(int, presses);
        auto* logic = ask(body, script);
        click(logic, "ready");
        // Gives the script of the "busy" row time to enter its endless loop.
        QTest::qWait(200);
        for (int i = 1; i <= presses; ++i) {
            // Checked before each press, so a page that is left one press too early fails as well.
            QCOMPARE(Navigator::shared().routes().size(), 2);
            QTest::keyClick(&window(), Qt::Key_Escape);
            QTest::qWait(i < presses ? 500 : 0);
        }
        QTRY_COMPARE(Navigator::shared().routes().size(), 1);
    }

    void escapeWithoutClick()
    {
        auto* logic = ask({});
        QTRY_COMPARE(logic->page()->title(), "ready");
        QTest::keyClick(&window(), Qt::Key_Escape);
        QTRY_COMPARE(Navigator::shared().routes().size(), 1);
        // Nothing has come yet.
        ask({});
        QTest::keyClick(&window(), Qt::Key_Escape);
        QTRY_COMPARE(Navigator::shared().routes().size(), 1);
    }

private:
    // It is called "ready" once it can be pressed.
    WebviewLogic* ask(const QByteArray& body, const QByteArray& script = {})
    {
        // The semicolon ends the test's script, which may be empty. The second frame callback runs
        // after the first frame has been drawn, so "ready" means that there is something to click.
        m_site.on("/ask",
            page("ask", "x" + body,
                script + ";requestAnimationFrame(() => requestAnimationFrame(() => document.title = 'ready'))"));
        return open({{"url", m_site.url("/ask")}});
    }
    // Null if nothing in the window has this value, so it also serves as a condition.
    QQuickItem* shown(const char* property, const QString& value)
    {
        return ViewWindow::find(window().contentItem(), property, value);
    }
    void press(const QQuickItem* item)
    {
        readQuestion();
        QTest::mouseClick(&window(), Qt::LeftButton, {}, ViewWindow::centre(item));
    }
    void type(const char* text)
    {
        for (; *text; ++text)
            QTest::keyClick(&window(), *text);
    }
};

int main(int argc, char** argv)
{
    // Where tests run there are neither cameras nor microphones.
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--use-fake-device-for-media-stream");
    return runWebTest<WebQuestionsTest>(argc, argv);
}

#include "web_questions_test.moc"
