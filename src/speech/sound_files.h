// The sound of spoken texts, as files in the cache folder, where they wait for the next time.
#pragma once

#include "base/executors.h"
#include "speech/speech_engine.h"

#include <QHash>

namespace reader {

namespace SoundFiles {

// Whether these are sound, and not a page, JSON or nothing, which services send with status 200 too.
bool isSound(const QByteArray& bytes);
QString pathOf(const QString& name);

}

// Fetches sounds ahead for one run of a voice, one after the other. What it still fetches at its end is cancelled.
class SoundFetcher {
public:
    SoundFetcher() = default;
    ~SoundFetcher() { cancel(); }
    Q_DISABLE_COPY(SoundFetcher)
    void cancel() { m_queue->cancel.cancel(); }

    // The name of the file that holds the text in this voice. Whoever asks for the same waits for the same request; after a
    // failure the next one makes another.
    Deferred<QString> soundOf(std::shared_ptr<SpeechEngine> engine, const TtsVoice& voice, const QString& text);
    // The sound turned out to be damaged.
    void drop(const QString& name);

private:
    struct Queue {
        CancelToken cancel;
        SerialExecutor requests;
        // Whatever waits behind a request that fails fails with it, without asking; but not what other voices say.
        struct Failures {
            int count = 0;
            std::exception_ptr last;
        };
        QHash<QString, Failures> failures;
    };
    static Task<QByteArray> ask(
        std::shared_ptr<Queue> queue, std::shared_ptr<SpeechEngine> engine, TtsVoice voice, QString text, int failures);
    static Task<QString> fetch(
        std::shared_ptr<Queue> queue, std::shared_ptr<SpeechEngine> engine, TtsVoice voice, QString text, QString name);

    std::shared_ptr<Queue> m_queue = std::make_shared<Queue>();
    QHash<QString, Deferred<QString>> m_sounds;
};

}
