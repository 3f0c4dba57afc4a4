// Services that say they are busy are left alone for as long as they ask, whichever sentence or book the next request is for.
#pragma once

#include "net/http_client.h"
#include "speech/speech_engine.h"

namespace reader::BusyServices {

// The sound of the text. Until a busy service's time is over its last answer stands for the next one.
Task<QByteArray> audio(std::shared_ptr<SpeechEngine> engine, TtsVoice voice, QString text, CancelToken cancel);

bool isBusy(const HttpError& answer);
// Until the voice's service can be asked again.
std::chrono::milliseconds timeLeft(const SpeechEngine& engine, const TtsVoice& voice);
// For who asks by hand: the user may have paid for more meanwhile.
void forget(const SpeechEngine& engine, const TtsVoice& voice);

}
