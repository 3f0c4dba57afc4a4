// The user's voices: chosen, stored, removed. The preferences hold copies of the chosen ones, for users with and without a
// screen reader, and both stay in step.
#pragma once

#include "model/tts_voice.h"

#include <QStringList>

namespace reader::SpeechVoices {

// The voice that reads; the system's first Chinese one when none is chosen.
Task<TtsVoice> chosen();
Task<> choose(TtsVoice voice);

// Stores a voice from the form. A new one never replaces another of the same name. Gives it with its id.
Task<TtsVoice> save(TtsVoice voice, bool isNew);
Task<> remove(QStringList ids);
// After other changes of the stored voices.
Task<> refresh();

}
