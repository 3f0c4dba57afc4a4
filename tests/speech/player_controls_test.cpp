/*
 * Plays books with TtsService and checks, over a D-Bus daemon of its own, what a desktop can see
 * and steer. Service and desktop live in one process but use separate connections, so their
 * messages cross the bus and need a running event loop. initTestCase() has to start the daemon
 * first and put its address into the environment, where the tests read it. One test plays the
 * desktop's part with Desktop and Request, the other listens with Panel. Results that come by
 * message are awaited with the QTRY_ macros.
 */
#include "speech/tts_service.h"

#include "script/js_engine.h"
#include "settings/prefs_read_control.h"
#include "speech/speech_voices.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/library.h"
#include "support/fake_screen.h"
#include "support/outcome.h"
#include "support/sound.h"
#include "support/test_site.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCall>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>

using namespace reader;

namespace {

const auto portal = QStringLiteral("org.freedesktop.portal.Desktop");

// What the desktop is asked: it stays awake until the request is closed.
class Desktop : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Inhibit")

public:
    // The flags of the request now held, or 0 once it is closed.
    uint inhibited = 0;

public slots:
    // The returned path must be the one under which the Request object is registered, because the
    // caller sends its Close there.
    QDBusObjectPath Inhibit(const QString&, uint flags, const QVariantMap&)
    {
        inhibited = flags;
        return QDBusObjectPath("/request");
    }
};

class Request : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Request")

public:
    // Holds a reference, so the Desktop has to outlive it; the test declares the Desktop first for
    // that.
    explicit Request(Desktop& desktop) : m_desktop(desktop) { }

public slots:
    void Close() { m_desktop.inhibited = 0; }

private:
    Desktop& m_desktop;
};

}

// What a panel of the desktop learns without asking.
class Panel : public QObject {
    Q_OBJECT

public:
    // Both in microseconds, as MPRIS counts: 60 seconds are 60'000'000.
    qlonglong length = 0;
    qlonglong place = 0;

public slots:
    // The map holds just the properties that changed, so a message without Metadata must leave the
    // length alone. The nested map arrives still packed as a D-Bus argument, hence qdbus_cast.
    void onChanged(const QString&, const QVariantMap& changed, const QStringList&)
    {
        if (changed.contains("Metadata"))
            length = qdbus_cast<QVariantMap>(changed.value("Metadata")).value("mpris:length").toLongLong();
    }
    void onSeeked(qlonglong position) { place = position; }
};

class PlayerControlsTest : public QObject {
    Q_OBJECT

    QProcess m_daemon;

    // From another connection, as the desktop's own controls.
    static QDBusMessage call(
        const QDBusConnection& panel, const char* interface, const char* method, const QVariantList& arguments = {})
    {
        QDBusMessage message = QDBusMessage::createMethodCall("org.mpris.MediaPlayer2.reader", "/org/mpris/MediaPlayer2",
            QString::fromLatin1(interface), QString::fromLatin1(method));
        message.setArguments(arguments);
        // The player that has to answer lives in this same thread. A blocking call would keep it
        // from ever handling the message, so the call is sent without waiting and events are
        // processed until the reply is there.
        const QDBusPendingCall answer = panel.asyncCall(message);
        while (!answer.isFinished())
            QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        return answer.reply();
    }
    // The value comes wrapped in a QDBusVariant. An error reply yields no match but an invalid or
    // unfitting value, so QTRY_COMPARE can go on asking until the player is present.
    static QVariant property(const QDBusConnection& panel, const char* name)
    {
        const QDBusMessage reply
            = call(panel, "org.freedesktop.DBus.Properties", "Get", {"org.mpris.MediaPlayer2.Player", QString::fromLatin1(name)});
        return reply.arguments().value(0).value<QDBusVariant>().variant();
    }

private slots:
    void initTestCase()
    {
        m_daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        // The address is printed only once the daemon listens, so waiting for output also waits
        // until it can be reached.
        if (!m_daemon.waitForStarted() || !m_daemon.waitForReadyRead())
            QSKIP("no dbus-daemon here");
        // Must be set before anything connects to the session bus; otherwise the player would
        // appear on the user's own bus. trimmed() takes off the line end.
        qputenv("DBUS_SESSION_BUS_ADDRESS", m_daemon.readLine().trimmed());
        AudioPlayer::output = "null";
        openLibrary();
        JsEngine::loadPresetJs();
        emptyLibrary();
        FakeScreen::install();
    }
    void cleanupTestCase()
    {
        m_daemon.kill();
        m_daemon.waitForFinished();
    }

    void steersTheVoice()
    {
        const QString address = qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS");
        QDBusConnection panel = QDBusConnection::connectToBus(address, "panel");
        Desktop desktop;
        Request request(desktop);
        panel.registerObject("/org/freedesktop/portal/desktop", &desktop, QDBusConnection::ExportAllSlots);
        panel.registerObject("/request", &request, QDBusConnection::ExportAllSlots);
        // The name is claimed last, when both objects can already answer.
        QVERIFY(panel.registerService(portal));

        TestSite site;
        site.on("/say", TestSite::Answer(toneOf(1), "audio/wav"));
        TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
        voice.name = "test";
        voice.url = site.url("/say?text={{speakText}}");
        await(SpeechVoices::choose(await(SpeechVoices::save(voice, true))));
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = "http://a.b", .name = "Name", .author = "Author"});
        QList<ChapterPtr> chapters;
        // Two chapters, 0 and 1: one Next from the first reaches the last, where CanGoNext has to
        // be false.
        for (int i = 0; i < 2; ++i) {
            ChapterFields chapter {.url = QString::number(i), .title = u"Chapter %1"_qs.arg(i), .bookUrl = book->bookUrl};
            chapter.index = i;
            chapters += std::make_shared<Chapter>(chapter);
            chapters.last()->content = "One sentence. And another one.";
            // The text is stored separately from the chapter's own record, so both have to be
            // written before the service reads the book.
            await(Dbm::content().upsert(ChapterContent::of(*chapters.last())));
        }
        await(Dbm::book().add(book));
        await(Dbm::chapter().upsertAll(chapters));

        TtsService service;
        await(service.readBook(book, 0));
        // Playing starts only after the sound has been fetched, hence the repeated asking.
        QTRY_COMPARE(property(panel, "PlaybackStatus"), "Playing");
        QTRY_COMPARE(desktop.inhibited, 4u);
        call(panel, "org.mpris.MediaPlayer2.Player", "Next");
        QCOMPARE(service.chapterIndex(), 1);
        QCOMPARE(property(panel, "CanGoNext"), false);
        const auto metadata = qdbus_cast<QVariantMap>(property(panel, "Metadata"));
        QCOMPARE(metadata.value("xesam:title"), "Chapter 1");
        QCOMPARE(metadata.value("xesam:album"), "Name");
        call(panel, "org.mpris.MediaPlayer2.Player", "PlayPause");
        QCOMPARE(service.state(), TtsService::State::paused);
        // Pausing must close the request, which sets the flags back to 0 in Request::Close().
        QTRY_COMPARE(desktop.inhibited, 0u);
        const QSignalSpy wanted(&service, &TtsService::windowWanted);
        call(panel, "org.mpris.MediaPlayer2", "Raise");
        QCOMPARE(wanted.size(), 1);
        service.stop();
        // Once stopped, the player no longer takes commands from the bus. That may take a moment,
        // so Play is repeated until it is answered with an error.
        QTRY_COMPARE(call(panel, "org.mpris.MediaPlayer2.Player", "Play").type(), QDBusMessage::ErrorMessage);
    }

    void tellsOfJumps()
    {
        QDBusConnection bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), "other panel");
        Panel panel;
        const QString path = "/org/mpris/MediaPlayer2", player = "org.mpris.MediaPlayer2.Player";
        // The empty service name accepts the signal from any sender, so the panel can listen
        // before a player is there.
        QVERIFY(bus.connect({}, path, "org.freedesktop.DBus.Properties", "PropertiesChanged", &panel,
            SLOT(onChanged(QString, QVariantMap, QStringList))));
        QVERIFY(bus.connect({}, path, player, "Seeked", &panel, SLOT(onSeeked(qlonglong))));
        TestSite site;
        site.on("/sound", soundOf(60));
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = "http://a.b/audio", .type = BookType::audio});
        const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = "sound", .bookUrl = book->bookUrl});
        // For an audio book the chapter's content is the address of its sound instead of text.
        chapter->content = site.url("/sound");
        await(Dbm::content().upsert(ChapterContent::of(*chapter)));
        await(Dbm::book().add(book));
        await(Dbm::chapter().upsertAll({chapter}));

        TtsService service;
        await(service.readBook(book));
        QTRY_COMPARE(panel.length, 60'000'000);
        // Seek moves by an offset, not to a position. 30 seconds from wherever playing has got to
        // end at 30'000'000 or a little later, so the check below asks for at least that.
        call(bus, "org.mpris.MediaPlayer2.Player", "Seek", {qlonglong(30'000'000)});
        QTRY_VERIFY(panel.place >= 30'000'000);
        // Nothing is loaded again.
        service.seek(0);
        QVERIFY(!service.isWaiting());
        // The place was at least 30'000'000 before, so a value below 5'000'000 can only come from
        // a new signal. The margin allows for sound played since the jump.
        QTRY_VERIFY(panel.place < 5'000'000);
        service.stop();
    }
};

QTEST_GUILESS_MAIN(PlayerControlsTest)
#include "player_controls_test.moc"
