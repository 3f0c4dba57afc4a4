// Speaks with the desktop's own voice, one sentence at a time.
//
// There is one for the whole program: two would take each other's states for their own.
#pragma once

#include "base/task.h"
#include "speech/speech_device.h"

namespace reader {

// How long things may take.
struct SpeechPatience {
    std::chrono::milliseconds start = std::chrono::seconds(20);
    std::chrono::milliseconds sentence = std::chrono::seconds(10);
    std::chrono::milliseconds character = std::chrono::milliseconds(500);
};

class SystemSpeech : public QObject {
    Q_OBJECT

public:
    static SystemSpeech& shared();
    explicit SystemSpeech(SpeechPatience patience = {}) : m_patience(patience) { }
    ~SystemSpeech() override;

    // None when the desktop has no speech.
    Task<QList<TtsVoice>> voices();
    // True when all was said, false when it was stopped or other words took its place. Fails with an Error when nothing is
    // heard of the end.
    Task<bool> say(SpeechDevice::Words words);
    void stop();

    // At the end of the program: otherwise the desktop speaks the sentence to its end.
    void hush();

signals:
    // The words are heard from now on.
    void began();

private:
    struct Device;
    Task<> load();
    void listen(const std::shared_ptr<Device>& device);
    void drop();

    SpeechPatience m_patience;
    std::shared_ptr<Device> m_device;
    SharedLoad<> m_load;
    // The words that are being said, or wait for it.
    std::optional<Deferred<bool>> m_words;
    bool m_isSent = false;
    // Ends when stopped words have fallen silent.
    std::optional<Deferred<>> m_silence;
    bool m_isSpeaking = false;
};

}
