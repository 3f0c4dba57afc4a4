/*
 * Picks one of two stored voices by whether a screen reader is active, and keeps a vocoder for
 * each voice under a key made from the voice's id.
 */
#include "settings/prefs_read_control.h"

namespace reader {

namespace {

// Answers false until setAccessibleNavigation() replaces it, so the ordinary voice is used before
// that.
std::function<bool()> isAccessibleNavigation = [] { return false; };

QString vocoderKey(const QString& voiceId) { return "vocoder-" + voiceId; }

}

// The function must not be empty: the next read or write of speechVoice calls it and would throw.
void PrefsReadControl::setAccessibleNavigation(std::function<bool()> isActive) { isAccessibleNavigation = std::move(isActive); }

QString PrefsReadControl::SpeechVoicePref::operator()() const
{
    return isAccessibleNavigation() ? speechAccessibleVoice() : Pref::operator()();
}

Deferred<> PrefsReadControl::SpeechVoicePref::set(const QString& voice) const
{
    return isAccessibleNavigation() ? speechAccessibleVoice.set(voice) : Pref::set(voice);
}

QString PrefsReadControl::getVocoder(const QString& voiceId)
{
    return Prefs::box().read<QString>(vocoderKey(voiceId)).value_or(QString());
}

Deferred<> PrefsReadControl::setVocoder(const QString& voiceId, const QString& vocoder)
{
    return Prefs::box().write(vocoderKey(voiceId), vocoder);
}

}
