// What a speech engine does besides listing its voices: it makes a file of sound from a text, or speaks by itself.
#pragma once

#include "base/cancel_token.h"
#include "model/tts_impl.h"

namespace reader {

class SpeechEngine : public TtsImpl {
public:
    // The engine makes no files: SystemSpeech plays it.
    virtual bool speaksItself() const { return false; }
    // All that the sound depends on besides the text, as one text. Sound is kept under it.
    virtual QString soundKey(const TtsVoice& voice) const { return voice.toJsonString(); }
    // The same for all voices whose requests the service counts together.
    virtual QString service(const TtsVoice& voice) const { return soundKey(voice); }
    // The sound as the service gave it. Fails with HttpError, or an Error that tells the user why.
    virtual Task<QByteArray> audio(TtsVoice voice, QString text, CancelToken cancel) = 0;
};

}
