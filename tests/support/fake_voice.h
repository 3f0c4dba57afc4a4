// A desktop's voice without a sound: it takes as long for each sentence as it is told.
#pragma once

#include "speech/speech_device.h"

#include <QMutex>
#include <QTimer>

#include <atomic>

namespace reader {

// Plays a speech device by timer alone: say() notes the text, emits speaking at once and silent
// after the set milliseconds, while stop() voids that pending end and emits silent itself. The
// texts are static, so they outlive a device and pile up until forget().
class FakeVoice : public SpeechDevice {
public:
    static void install()
    {
        make = [] { return std::make_unique<FakeVoice>(); };
    }
    static QStringList said()
    {
        const QMutexLocker locker(&s_mutex);
        return s_said;
    }
    static void forget()
    {
        const QMutexLocker locker(&s_mutex);
        s_said.clear();
    }
    static inline std::atomic<int> milliseconds = 50;

    QList<TtsVoice> voices() override
    {
        TtsVoice voice = TtsVoice::ofApi(TtsApi::system);
        voice.id = QStringLiteral("fake");
        voice.name = QStringLiteral("Fake");
        voice.locale = QStringLiteral("zh-CN");
        // Of a language that nobody knows.
        TtsVoice other = TtsVoice::ofApi(TtsApi::system);
        other.id = other.name = QStringLiteral("Other");
        return {voice, other};
    }
    void say(const Words& words) override
    {
        {
            // The lock ends before speaking is emitted: the mutex isn't recursive, and a slot that
            // called said() on this thread would deadlock.
            const QMutexLocker locker(&s_mutex);
            s_said += words.text;
        }
        emit speaking();
        // If this is round 1 and stop() raises the count to 2, the timer finds them unequal and
        // emits nothing.
        QTimer::singleShot(int(milliseconds), this, [this, round = ++m_round] {
            if (round == m_round)
                emit silent();
        });
    }
    void stop() override
    {
        ++m_round;
        QTimer::singleShot(1, this, &SpeechDevice::silent);
    }

private:
    static inline QMutex s_mutex;
    static inline QStringList s_said;
    int m_round = 0;
};

}
