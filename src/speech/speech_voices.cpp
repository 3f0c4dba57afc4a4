#include "speech/speech_voices.h"

#include "settings/prefs_read_control.h"
#include "store/dbm.h"
#include "store/tts_voice_dbm.h"

#include <QUuid>

namespace reader {

Task<TtsVoice> SpeechVoices::chosen() { return TtsVoice::fromString(PrefsReadControl::speechVoice()); }

Task<> SpeechVoices::choose(TtsVoice voice) { co_await PrefsReadControl::speechVoice.set(voice.toJsonString()); }

Task<TtsVoice> SpeechVoices::save(TtsVoice voice, bool isNew)
{
    if (isNew)
        voice.id = QUuid::createUuid().toString(QUuid::Id128);
    voice.fillId();
    co_await Dbm::ttsVoice().upsert(voice);
    co_return voice;
}

Task<> SpeechVoices::remove(QStringList ids) { co_await Dbm::ttsVoice().deleteAll(ids); }

}
