// The engines of speech providers, and the voices that they bring.
#pragma once

#include "model/tts_provider.h"
#include "speech/speech_engine.h"

namespace reader::TtsProviderExt {

// At start-up: until then no provider has an engine.
void setup();

// The provider's engine, built at the first need; anew with `reset`.
std::shared_ptr<SpeechEngine> impl(TtsProvider& provider, bool reset = false);
// Takes over the stored credentials. With `reset` engine and voices are loaded anew.
Task<> loadConfigure(TtsProviderPtr provider, bool reset = false);
// Fills `groups` and `groupVoices`; later callers wait for the load under way. Without `reload` only the first time.
Task<> loadVoices(TtsProviderPtr provider, bool reload = false);

// What the screens offer: the system's voices, the user's HTTP voices, and the user's compatible providers. Behind them those
// of which there are only voices, which somebody has shared.
Task<QList<TtsProviderPtr>> offered();
// What the provider's voices wait for.
enum class Need { nothing, account, support };
Task<Need> needOf(TtsProviderPtr provider);
// What speaks with the voice; null when its account is gone, or its kind isn't there.
Task<std::shared_ptr<SpeechEngine>> engineOf(TtsVoice voice);

// Stores an account. `old` is the one as it was opened, null for a new one. False, and said on the screen, when another
// account of its kind has the address already.
Task<bool> save(TtsProviderPtr provider, TtsProviderPtr old);
// With its voices.
Task<> remove(TtsProviderPtr provider);

}
