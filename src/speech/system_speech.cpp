#include "speech/system_speech.h"

#include "settings/trans.h"

#include <QPointer>
#include <QSemaphore>
#include <QThread>

namespace reader {

namespace {

using namespace std::chrono_literals;

// How long stopped words may take to fall silent. Those that hadn't begun report nothing.
constexpr auto kSilence = 500ms;

}

// The desktop's speech and its thread: what this holds is used only there. A thread that hangs is left behind with it.
struct SystemSpeech::Device {
    QThread* thread = new QThread;
    QObject* place = new QObject;
    std::unique_ptr<SpeechDevice> speech;
    QList<TtsVoice> voices;

    Device()
    {
        place->moveToThread(thread);
        thread->start();
    }
    void run(std::function<void()> work) const { QMetaObject::invokeMethod(place, std::move(work), Qt::QueuedConnection); }
};

SystemSpeech& SystemSpeech::shared()
{
    // A device that hangs must not hold up the end of the process.
    static SystemSpeech* const speech = new SystemSpeech;
    return *speech;
}

SystemSpeech::~SystemSpeech()
{
    stop();
    drop();
}

void SystemSpeech::drop()
{
    const auto device = std::exchange(m_device, nullptr);
    m_isSpeaking = false;
    if (!device)
        return;
    // Waits until the device has done what it is doing.
    device->run([device] {
        device->speech.reset();
        device->place->deleteLater();
        QObject::connect(device->thread, &QThread::finished, device->thread, &QObject::deleteLater);
        device->thread->quit();
    });
}

Task<> SystemSpeech::load()
{
    const QPointer self(this);
    const auto device = std::make_shared<Device>();
    const Deferred<bool> isThere;
    device->run([=] {
        guarded("desktop speech", [&] {
            device->speech = SpeechDevice::make();
            device->voices = device->speech->voices();
        });
        post([=] { isThere.resolve(device->speech != nullptr); });
    });
    QTimer::singleShot(m_patience.start, [=] { isThere.resolve(false); });
    const bool hasCome = co_await isThere;
    if (!hasCome || !self)
        throw Error(Trans::tr(QStringLiteral("tts_loadError")));
    m_device = device;
    listen(device);
}

void SystemSpeech::listen(const std::shared_ptr<Device>& device)
{
    const std::weak_ptr weak = device;
    connect(device->speech.get(), &SpeechDevice::speaking, this, [=, this] {
        if (m_device != weak.lock() || !m_isSent)
            return;
        m_isSpeaking = true;
        emit began();
    });
    connect(device->speech.get(), &SpeechDevice::silent, this, [=, this] {
        if (m_device != weak.lock())
            return;
        if (const auto silence = std::exchange(m_silence, std::nullopt))
            return silence->resolve();
        // Otherwise words that were stopped long ago have fallen silent.
        if (!std::exchange(m_isSpeaking, false))
            return;
        if (const auto words = std::exchange(m_words, std::nullopt))
            words->resolve(true);
    });
}

Task<QList<TtsVoice>> SystemSpeech::voices()
{
    if (!m_device)
        co_await m_load.run([this] { return load(); });
    const QList<TtsVoice> voices = m_device ? m_device->voices : QList<TtsVoice>();
    // There may be some at the next try.
    if (voices.isEmpty())
        drop();
    co_return voices;
}

Task<bool> SystemSpeech::say(SpeechDevice::Words words)
{
    stop();
    const Deferred<bool> said;
    m_words = said;
    m_isSent = false;
    if ((co_await voices()).isEmpty())
        throw Error(Trans::tr(QStringLiteral("tts_loadError")));
    if (const auto silence = m_silence; silence && !said.isDone())
        co_await *silence;
    if (said.isDone())
        co_return false;

    m_isSent = true;
    m_isSpeaking = false;
    m_device->run([=, device = m_device] { device->speech->say(words); });
    // Without a sound device, or when the server dies, words begin and never end.
    const auto length = m_patience.sentence + words.text.size() * m_patience.character / std::max(words.speed, 0.25);
    QTimer limit;
    limit.setSingleShot(true);
    limit.callOnTimeout([said] { said.reject(std::make_exception_ptr(Error(Trans::tr(QStringLiteral("tts_audioError"))))); });
    limit.start(std::chrono::duration_cast<std::chrono::milliseconds>(length));
    try {
        co_return co_await said;
    } catch (...) {
        m_words.reset();
        drop();
        throw;
    }
}

void SystemSpeech::stop()
{
    const auto words = std::exchange(m_words, std::nullopt);
    if (!words)
        return;
    words->resolve(false);
    // Stopping silences other programs, too.
    if (!m_device || !std::exchange(m_isSent, false))
        return;
    m_isSpeaking = false;
    const Deferred<> silence;
    m_silence = silence;
    m_device->run([device = m_device] { device->speech->stop(); });
    QTimer::singleShot(kSilence, this, [=, this] {
        if (silence.isDone())
            return;
        m_silence.reset();
        silence.resolve();
    });
}

void SystemSpeech::hush()
{
    const auto device = m_device;
    if (!device || !m_isSent || !m_words)
        return;
    const auto isDone = std::make_shared<QSemaphore>();
    device->run([=] {
        device->speech->stop();
        isDone->release();
    });
    isDone->tryAcquire(1, 300);
}

}
