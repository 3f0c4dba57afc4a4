/*
 * Edits a copy of a voice, tries it aloud and saves it. An empty id marks a new voice, and stays
 * empty until the save. Trial and save both take their voice from typed, so that what is heard is
 * what gets stored.
 */
#include "screens/speech/voice_edit_logic.h"

#include "base/enum_names.h"
#include "base/string_ext.h"
#include "base/user_action.h"
#include "settings/trans.h"
#include "speech/speech_voices.h"
#include "speech/tts_service.h"

namespace reader {

namespace {

TtsService& speech() { return TtsService::shared(); }

// Of a voice that isn't stored yet.
const auto trialId = QStringLiteral("typed");

}

void VoiceEditLogic::onInit()
{
    m_voice = argument<TtsVoice>().value_or(TtsVoice::ofApi(TtsApi::http));
    // Whatever id ofApi has given, a voice made here must count as new.
    if (!argument<TtsVoice>())
        m_voice.id.clear();
    if (!isHttp() && m_voice.voiceType.isEmpty())
        m_voice.voiceType = QStringLiteral("base64");
    connect(&speech(), &TtsService::trialChanged, this, &VoiceEditLogic::trialChanged);
}

// A trial would otherwise speak on after its page is gone.
void VoiceEditLogic::onClose() { speech().stopTrial(); }

void VoiceEditLogic::setVoice(const EditedVoice& voice)
{
    m_voice = voice;
    emit voiceChanged();
    touch();
}

QString VoiceEditLogic::tips() const { return Trans::tr(u"tts_provider_voiceForm_"_qs + enumName(m_voice.api)); }

TtsVoice VoiceEditLogic::typed() const
{
    TtsVoice voice = m_voice;
    voice.name = StringExt::trim(voice.name);
    if (isHttp())
        voice.url = StringExt::trim(voice.url);
    // Another name may hide the one that was typed.
    voice.description = voice.name;
    return voice;
}

bool VoiceEditLogic::isTrying() const { return !speech().triedVoice().isEmpty(); }

void VoiceEditLogic::tryVoice()
{
    // While a trial runs, the call only ends it; the next one starts another.
    if (isTrying())
        return speech().stopTrial();
    TtsVoice voice = typed();
    // An empty triedVoice means that nothing is being tried, so a new voice needs some id here.
    // Only the copy gets it, and isNew still holds.
    if (voice.id.isEmpty())
        voice.id = trialId;
    startForUser(speech().tryVoice(voice), u"tts_play"_qs);
}

Task<bool> VoiceEditLogic::save()
{
    co_await SpeechVoices::save(typed(), isNew());
    co_return true;
}

}
