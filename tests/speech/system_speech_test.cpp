#include "base/module.h"
#include "speech/desktop_speech.h"
#include "speech/system_speech.h"
#include "support/outcome.h"

#include <QElapsedTimer>
#include <QMutex>
#include <QTest>

using namespace reader;
using namespace std::chrono_literals;

namespace {

// Says what it was told after a moment, unless it hangs.
class FakeDevice : public SpeechDevice {
public:
    QList<TtsVoice> voices() override
    {
        if (isMute)
            return {};
        TtsVoice voice = TtsVoice::ofApi(TtsApi::system);
        voice.name = "Fake";
        return {voice};
    }
    void say(const Words& words) override
    {
        const QMutexLocker locker(&mutex);
        said += words.text;
        emit speaking();
        if (hangs)
            return;
        QTimer::singleShot(100, this, [=, this, round = ++m_round] {
            if (round == m_round)
                emit silent();
        });
    }
    // Its last word comes late.
    void stop() override
    {
        ++m_round;
        QTimer::singleShot(50, this, &SpeechDevice::silent);
    }

    static inline QMutex mutex;
    static inline QStringList said;
    static inline std::atomic<bool> hangs = false;
    static inline std::atomic<bool> isMute = false;

private:
    int m_round = 0;
};

}

class SystemSpeechTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        SpeechDevice::make = [] { return std::make_unique<FakeDevice>(); };
    }
    void init() { FakeDevice::said.clear(); }

    // Without a word: that would start the desktop's speech server.
    void moduleLoads() { loadModule<DesktopSpeechMaker>(u"desktop_speech"_qs); }

    void saysOneAfterTheOther()
    {
        SystemSpeech speech;
        QCOMPARE(await(speech.voices()).size(), 1);
        QVERIFY(await(speech.say({{}, "a"})));
        // What follows a stop is said whole: the end of the stopped words isn't taken for its own.
        FakeDevice::hangs = true;
        const auto stopped = share<bool>(speech.say({{}, "b"}));
        const auto isSaid = [] {
            const QMutexLocker locker(&FakeDevice::mutex);
            return FakeDevice::said.contains("b");
        };
        QTRY_VERIFY(isSaid());
        FakeDevice::hangs = false;
        QElapsedTimer time;
        time.start();
        speech.stop();
        QVERIFY(await(speech.say({{}, "c"})));
        QVERIFY(time.elapsed() >= 140);
        QVERIFY(stopped.isDone() && !stopped.operator co_await().await_resume());
        QCOMPARE(FakeDevice::said, QStringList({"a", "b", "c"}));
    }

    // As without a sound device. The next one gets another device.
    void givesUp()
    {
        SystemSpeech speech({.sentence = 200ms, .character = 10ms});
        FakeDevice::hangs = true;
        QVERIFY_THROWS_EXCEPTION(Error, await(speech.say({{}, "a"})));
        FakeDevice::hangs = false;
        // So long that it has time enough, also on a busy machine.
        const QString next(3000, u'b');
        QVERIFY(await(speech.say({{}, next})));
        QCOMPARE(FakeDevice::said, QStringList({"a", next}));

        // The desktop's speech had just begun.
        SystemSpeech early;
        FakeDevice::isMute = true;
        QVERIFY_THROWS_EXCEPTION(Error, await(early.say({{}, "c"})));
        FakeDevice::isMute = false;
        QVERIFY(await(early.say({{}, "c"})));

        SpeechDevice::make = [] {
            QThread::sleep(2);
            return std::make_unique<FakeDevice>();
        };
        SystemSpeech slow({.start = 100ms});
        QVERIFY_THROWS_EXCEPTION(Error, await(slow.voices()));
    }
};

QTEST_GUILESS_MAIN(SystemSpeechTest)
#include "system_speech_test.moc"
