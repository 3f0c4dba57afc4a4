// Preferences of how the reading screen behaves, and of reading aloud.
#pragma once

#include "settings/prefs.h"

namespace reader {

enum class SpeechFloat { square, bar, disabled };
enum class SpeechSpectrum { text, bar, circular };

extern template class Pref<SpeechFloat>;
extern template class Pref<SpeechSpectrum>;

// Remembers that something was shown: it can only become true.
struct ShownPref : Pref<bool> {
    explicit ShownPref(const char* key) : Pref(key, false) { }
    Deferred<> set(const bool& = true) const override { return Pref::set(true); }
};

namespace PrefsReadControl {

// The theme reader instead of the basic one, and when it was last offered (milliseconds since 1970).
inline const Pref<bool> reader3rd {"reader3rd", false, Pkr::pages};
inline const Pref<qint64> reader3rdCheck {"reader3rdCheck", 0};
// The guide to the tap areas.
inline const ShownPref areaShown {"areaShown"};
// A cover before the first chapter and a back cover after the last.
inline const Pref<bool> cover {"cover", true, Pkr::covers};
inline const Pref<bool> tryWeb {"tryWeb", true};
// The foot panel's slider moves by page instead of by chapter.
inline const Pref<bool> slidePage {"slidePage", true};
inline const Pref<bool> edgePanBack {"edgePanBack", false};
inline const Pref<bool> overlap {"overlap", false, Pkr::pages};
inline const Pref<bool> readerTextButton {"readerTextButton", true};
// The conversion between Chinese scripts, by name ("s2t").
inline const Pref<QString> openCC {"openCC", QStringLiteral("none")};
// No text is left that was converted character by character.
inline const ShownPref convertsWords {"convertsWords"};
// In characters, for plain text without a rule for its headings. Another version may have stored any number.
inline const Pref<qint64> chapterMaxLen {"chapterMaxLen", 10000, {5000, 50000, ClampOn::writing}};
// The address of an encyclopaedia's entries, to which a selected text is appended.
inline const Pref<QString> encyclopedia {"encyclopedia", QStringLiteral("https://zh.wikipedia.org/wiki/"), Prefs::trustedBox};
inline const Pref<bool> volumeTurn {"volumeTurn", false};
inline const Pref<bool> volumeTurnReversed {"volumeTurnReversed", false};
// Seconds; 0: as the system has it, negative: always awake.
inline const Pref<qint64> wakelockTime {"wakelockTime", 0};

inline const Pref<double> speechSpeed {"speechSpeed", 1};
inline const Pref<double> speechPitch {"speechPitch", 1};
// Another version may have stored any number.
inline const Pref<double> speechBgmVolume {"speechBgmVolume", 50, {0, 100, ClampOn::writing}};
inline const Pref<QStringList> speechBgmMusic {"speechBgmMusic", {}};
// Reading aloud follows the reader to another chapter; the reader follows it from page to page.
inline const Pref<bool> speechSyncChap {"speechSyncChap", false};
inline const Pref<bool> speechSyncFlip {"speechSyncFlip", false};
inline const Pref<SpeechFloat> speechFloat {"speechFloat", SpeechFloat::square};
inline const Pref<SpeechSpectrum> speechSpectrum {"speechSpectrum", SpeechSpectrum::text};
inline const Pref<bool> useSpeaker {"useSpeaker", false};
// For audio books without a value of their own.
inline const Pref<qint64> audiobookSkipBeginning {"audiobookSkipBeginning", 0};
inline const Pref<qint64> audiobookSkipEnding {"audiobookSkipEnding", 0};

// Users of a screen reader keep a separate voice, so that the two can be told apart.
inline const Pref<QString> speechAccessibleVoice {"speechAccessibleVoice", QString()};
struct SpeechVoicePref : Pref<QString> {
    SpeechVoicePref() : Pref("speechVoice", QString()) { }
    QString operator()() const override;
    Deferred<> set(const QString& voice) const override;
    bool follows(const QString& key) const override { return Pref::follows(key) || speechAccessibleVoice.follows(key); }
};
inline const SpeechVoicePref speechVoice;
// Tells whether a screen reader is active. The user interface sets it.
void setAccessibleNavigation(std::function<bool()> isActive);

// The vocoder chosen for a voice; empty for none.
QString getVocoder(const QString& voiceId);
Deferred<> setVocoder(const QString& voiceId, const QString& vocoder);

}

}
