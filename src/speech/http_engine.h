// The user's HTTP voices: each is a rule for a request that gives the sound of a text.
#pragma once

#include "speech/speech_engine.h"

#include <QHash>

namespace reader {

class HttpEngine : public SpeechEngine {
public:
    Task<QList<TtsVoice>> getVoices() override;
    QString soundKey(const TtsVoice& voice) const override;
    QString service(const TtsVoice& voice) const override;
    Task<QByteArray> audio(TtsVoice voice, QString text, CancelToken cancel) override;

private:
    // The scripts of each voice keep their engine from one sentence to the next.
    QHash<QString, std::shared_ptr<TtsSource>> m_sources;
};

}
