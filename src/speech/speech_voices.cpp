/*
 * Keeps the table of voices and two preferences in step: each preference holds a chosen voice as
 * JSON text, and for stored kinds the table's row decides. Saving and removing change the table
 * first and refresh both copies afterwards; chosen() refreshes before it reads.
 */
#include "speech/speech_voices.h"

#include "settings/prefs_read_control.h"
#include "store/dbm.h"
#include "store/tts_voice_dbm.h"

#include <QUuid>

namespace reader {

namespace {

const Pref<QString>& usualVoice() { return PrefsReadControl::speechVoice; }

bool isStored(const TtsVoice& voice)
{
    return voice.api == TtsApi::http || voice.api == TtsApi::openaiCompatible || voice.api == TtsApi::anthropicCompatible;
}

// Renews the voice that the preference itself holds, whichever of the two is in force.
Task<> refreshCopy(const Pref<QString>* pref)
{
    // Naming the base class passes by any override, so this reads the preference's own value, the
    // same one that set() below writes.
    const QString copy = pref->Pref<QString>::operator()();
    const TtsVoice voice = TtsVoice::fromJson(Json(copy));
    if (copy.isEmpty() || !isStored(voice))
        co_return;
    const auto stored = co_await Dbm::ttsVoice().get(voice.id);
    // A voice that is no longer in the table gives an empty text, which clears the choice.
    const QString now = stored ? stored->toJsonString() : QString();
    // Another voice may have been chosen meanwhile.
    if (now != copy && pref->Pref<QString>::operator()() == copy)
        co_await pref->Pref<QString>::set(now);
}

}

Task<TtsVoice> SpeechVoices::chosen()
{
    co_await refresh();
    co_return co_await TtsVoice::fromString(PrefsReadControl::speechVoice());
}

Task<> SpeechVoices::choose(TtsVoice voice)
{
    // The table's row wins over the voice that was passed in, so the next refresh finds nothing to
    // change.
    if (const auto stored = isStored(voice) ? co_await Dbm::ttsVoice().get(voice.id) : std::nullopt)
        voice = *stored;
    co_await PrefsReadControl::speechVoice.set(voice.toJsonString());
}

Task<TtsVoice> SpeechVoices::save(TtsVoice voice, bool isNew)
{
    if (isNew)
        voice.id = QUuid::createUuid().toString(QUuid::Id128);
    voice.fillId();
    voice.lastUpdateTime = QDateTime::currentMSecsSinceEpoch();
    co_await Dbm::ttsVoice().upsert(voice);
    co_await refresh();
    co_return voice;
}

Task<> SpeechVoices::remove(QStringList ids)
{
    co_await Dbm::ttsVoice().deleteAll(ids);
    co_await refresh();
}

Task<> SpeechVoices::refresh()
{
    co_await refreshCopy(&usualVoice());
    co_await refreshCopy(&PrefsReadControl::speechAccessibleVoice);
}

}
