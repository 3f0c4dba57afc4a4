/*
 * Speaks a few sample words with one voice at a time. Each trial has its own run, and beginning
 * one or calling stop ends the run before it. The sound comes either from the system's speech or
 * from a fetched file that the player reads through the audio proxy. Whoever waits for a trial
 * that was ended early gets a normal return, not an error.
 */
#include "speech/voice_trial.h"

#include "rules/source_hosts.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "speech/audio_proxy.h"
#include "speech/busy_services.h"
#include "speech/sound_files.h"
#include "speech/system_speech.h"
#include "speech/tts_provider_ext.h"

namespace reader {

struct VoiceTrial::Run {
    SoundFetcher sounds;
    Deferred<QString> ended;
    bool isActive = true;
};

Task<> VoiceTrial::speak(TtsVoice voice)
{
    stop();
    const auto run = std::make_shared<Run>();
    m_run = run;
    m_voice = voice.id;
    emit changed();
    std::exception_ptr error;
    try {
        co_await play(run, voice);
    } catch (...) {
        error = std::current_exception();
    }
    // Whoever ended this run has already reset the state, which may belong to a newer trial by
    // now: calling stop here would cut that one off, so even a caught error is dropped.
    if (!run->isActive)
        co_return;
    stop();
    if (error)
        std::rethrow_exception(error);
}

Task<> VoiceTrial::play(std::shared_ptr<Run> run, TtsVoice voice)
{
    const QString words = Trans::tr(QStringLiteral("tts_trialText"));
    const auto engine = co_await TtsProviderExt::engineOf(voice);
    if (!engine)
        throw Error(Trans::tr(QStringLiteral("common_unsupported")));
    // The run may have ended during any wait, so it is checked again after each one, before the
    // shared player or the system's speech is touched.
    if (!run->isActive)
        co_return;
    if (engine->speaksItself()) {
        co_await SystemSpeech::shared().say({voice, words, PrefsReadControl::speechSpeed(), PrefsReadControl::speechPitch()});
        co_return;
    }
    BusyServices::forget(*engine, voice);
    SourceHosts::openVoices();
    const QString name = co_await run->sounds.soundOf(engine, voice, words);
    if (run->isActive)
        co_await m_player.ready();
    if (!run->isActive)
        co_return;
    m_player.setSpeed(PrefsReadControl::speechSpeed());
    m_player.setPitch(PrefsReadControl::speechPitch());
    const int sound = m_player.play({AudioProxy::urlOf(name)});
    // The player's signal also comes for other sounds; the number that play returned picks out
    // this one.
    const auto end = connect(&m_player, &AudioPlayer::ended, this, [=](int ended, const QString& error) {
        if (ended == sound)
            run->ended.resolve(error);
    });
    const QString problem = co_await run->ended;
    disconnect(end);
    if (problem.isEmpty())
        co_return;
    run->sounds.drop(name);
    throw Error(Trans::tr(QStringLiteral("tts_audioError")));
}

void VoiceTrial::stop()
{
    // The run is taken out first, so a second call finds null and emits nothing.
    const auto run = std::exchange(m_run, nullptr);
    if (!run)
        return;
    run->isActive = false;
    run->sounds.cancel();
    // Wakes a play that waits for the sound's end; the empty text counts as no problem there.
    run->ended.resolve(QString());
    m_player.stop();
    SystemSpeech::shared().stop();
    m_voice.clear();
    emit changed();
}

}
