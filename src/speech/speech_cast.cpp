/*
 * Finds the voices for a book before it is read: first a narrator that can speak, then one speaker
 * for each voice named in the book's active role rules. The narrator decides which kind of voice
 * the roles have, so it must be settled first.
 */
#include "speech/speech_cast.h"

#include "base/screen.h"
#include "settings/trans.h"
#include "speech/speech_voices.h"
#include "speech/tts_provider_ext.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/role_rule_dbm.h"
#include "store/tts_voice_dbm.h"

namespace reader {

namespace {

// Custom voices are looked up in the database, and the desktop's in the list that it gives now.
// Nothing is returned for a voice that is gone.
Task<std::optional<TtsVoice>> voiceWith(QString id, bool isCustom)
{
    if (isCustom)
        co_return co_await Dbm::ttsVoice().get(id);
    for (const TtsVoice& voice : co_await TtsProviderExt::impl(*TtsProvider::byApi(TtsApi::system))->getVoices()) {
        if (voice.id == id)
            co_return voice;
    }
    co_return std::nullopt;
}

}

const Speaker& SpeechCast::speakerOf(const TextFragment& fragment) const
{
    const auto role = roles.constFind(fragment.speakerId);
    return role == roles.cend() ? narrator : *role;
}

Task<SpeechCast> SpeechCast::of(BookPtr book)
{
    SpeechCast cast;
    cast.narrator.voice = co_await SpeechVoices::chosen();
    cast.narrator.engine = co_await TtsProviderExt::engineOf(cast.narrator.voice);
    // The desktop where it was chosen may have had others.
    const bool isLost = cast.narrator.voice.api == TtsApi::system && !cast.narrator.voice.name.isEmpty()
        && !co_await voiceWith(cast.narrator.voice.id, false);
    // The user is told of the replacement only if it has a name; without one the Error below
    // follows instead.
    if (!cast.narrator.engine || isLost) {
        cast.narrator.voice = co_await TtsVoice::fromString({});
        cast.narrator.engine = co_await TtsProviderExt::engineOf(cast.narrator.voice);
        if (!cast.narrator.voice.name.isEmpty())
            Screen::shared().toast(Trans::tr(QStringLiteral("tts_voiceMissing")), ToastKind::error);
    }
    if (cast.narrator.voice.name.isEmpty())
        throw Error(Trans::tr(QStringLiteral("tts_loadError")));

    // Asked after the replacement, which may be of the other kind. A rule holds one id for each
    // kind.
    const bool isCustom = cast.isCustom();
    for (const RoleRule& rule : co_await Dbm::roleRule().gets({}, co_await Dbm::book().namesOf(*book))) {
        const QString id = isCustom ? rule.customSpeakerId : rule.speakerId;
        if (!rule.activate || id.isEmpty())
            continue;
        // The rule is kept even if its voice isn't found: speakerOf() then gives the narrator.
        cast.rules += rule;
        // Several roles may share a voice, which needs one engine only.
        if (cast.roles.contains(id))
            continue;
        const auto voice = co_await voiceWith(id, isCustom);
        const auto engine = voice ? co_await TtsProviderExt::engineOf(*voice) : nullptr;
        if (engine)
            cast.roles.insert(id, {*voice, engine});
    }
    co_return cast;
}

}
