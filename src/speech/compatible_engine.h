// A service that speaks one of the two common protocols: it gets the voice's body with the text in it, and answers with
// sound, or with JSON that holds some.
#pragma once

#include "model/tts_provider.h"
#include "speech/speech_engine.h"

namespace reader {

class CompatibleEngine : public SpeechEngine {
public:
    explicit CompatibleEngine(TtsProviderFields provider) : m_provider(std::move(provider)) { }

    Task<QList<TtsVoice>> getVoices() override;
    QString soundKey(const TtsVoice& voice) const override;
    QString service(const TtsVoice& voice) const override { return m_provider.apiUrl + u'\n' + m_provider.appKey; }
    Task<QByteArray> audio(TtsVoice voice, QString text, CancelToken cancel) override;

private:
    TtsProviderFields m_provider;
};

}
