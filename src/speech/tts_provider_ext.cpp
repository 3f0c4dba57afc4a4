/*
 * Chooses the engine that speaks for a provider, and loads, stores and removes the accounts and
 * voices around it. The engine is kept in the provider's `impl`: loadVoices(), needOf() and
 * engineOf() reach it through impl(), which builds it in makeEngine() at first need. Compatible
 * providers are accounts told apart by kind and address, so they are looked up in the database;
 * the other kinds go by their kind alone and share a preset. Changes to an account end with
 * SpeechVoices::refresh(), so that the chosen voice follows them.
 */
#include "speech/tts_provider_ext.h"

#include "base/screen.h"
#include "net/hosts.h"
#include "settings/trans.h"
#include "speech/compatible_engine.h"
#include "speech/http_engine.h"
#include "speech/speech_voices.h"
#include "speech/system_speech.h"
#include "store/dbm.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"

namespace reader {

namespace {

Error unsupported() { return Error(Trans::tr(QStringLiteral("common_unsupported"))); }

// Only lists voices. The system makes the sound itself, so there are no bytes to hand out and
// audio() fails; ask speaksItself() before calling it.
class SystemEngine : public SpeechEngine {
public:
    bool speaksItself() const override { return true; }
    Task<QList<TtsVoice>> getVoices() override
    {
        voices = co_await SystemSpeech::shared().voices();
        co_return voices;
    }
    Task<QByteArray> audio(TtsVoice, QString, CancelToken) override
    {
        throw unsupported();
        // Never reached, but it makes the function a coroutine: the error travels in the task to
        // whoever awaits it, instead of being thrown by the call itself.
        co_return {};
    }
};

// For services whose protocols aren't known here. Their stored accounts and voices stay.
class UnsupportedEngine : public SpeechEngine {
public:
    explicit UnsupportedEngine(TtsApi api) : m_api(api) { }
    Task<QList<TtsVoice>> getVoices() override
    {
        voices = co_await Dbm::ttsVoice().getsWithAccount();
        // The query returns stored voices of other kinds as well, so those are dropped here.
        voices.removeIf([this](const TtsVoice& voice) { return voice.api != m_api; });
        co_return voices;
    }
    Task<QByteArray> audio(TtsVoice, QString, CancelToken) override
    {
        throw unsupported();
        co_return {};
    }

private:
    TtsApi m_api;
};

// Never returns null: a kind that none of the three tests matches gets an UnsupportedEngine, which
// needOf() and engineOf() recognise by its type.
std::shared_ptr<SpeechEngine> makeEngine(const TtsProvider& provider)
{
    if (provider.isCompatible())
        return std::make_shared<CompatibleEngine>(provider);
    if (provider.api == TtsApi::http)
        return std::make_shared<HttpEngine>();
    if (provider.api == TtsApi::system)
        return std::make_shared<SystemEngine>();
    return std::make_shared<UnsupportedEngine>(provider.api);
}

}

void TtsProviderExt::setup()
{
    TtsImpl::make = [](TtsProvider& provider) { return makeEngine(provider); };
}

std::shared_ptr<SpeechEngine> TtsProviderExt::impl(TtsProvider& provider, bool reset)
{
    // With `reset` only the provider lets go of the old engine. Whoever still holds its shared
    // pointer can finish with it.
    if (!provider.impl || reset)
        provider.impl = makeEngine(provider);
    // The cast is unchecked. It relies on `impl` being filled from makeEngine(), so nothing but a
    // SpeechEngine may be stored there.
    return std::static_pointer_cast<SpeechEngine>(provider.impl);
}

Task<> TtsProviderExt::loadConfigure(TtsProviderPtr provider, bool reset)
{
    if (reset) {
        provider->groupVoices.clear();
        // An engine may be built from the provider's credentials, so the old one has to go; the
        // next impl() builds one from the fields taken over below.
        provider->impl.reset();
    }
    const auto url = provider->isCompatible() ? std::optional(provider->apiUrl) : std::nullopt;
    // Copies only the TtsProviderFields part, so the engine and the state of loading stay with
    // this object. When nothing is stored the fields remain as they are.
    if (const TtsProviderPtr stored = co_await Dbm::ttsProvider().get(provider->api, url))
        static_cast<TtsProviderFields&>(*provider) = *stored;
}

Task<> TtsProviderExt::loadVoices(TtsProviderPtr provider, bool reload)
{
    if (!reload && !provider->groups.isEmpty())
        co_return;
    // Captures nothing and takes its values as parameters: those are copied into the coroutine's
    // frame, while captures would be gone with the lambda during the first wait.
    const auto load = [](TtsProviderPtr provider, bool reload) -> Task<> {
        provider->loading = true;
        // Clears the flag on failure, too; otherwise an error from the service would leave the
        // provider loading for ever.
        const auto done = qScopeGuard([provider] { provider->loading = false; });
        co_await loadConfigure(provider, reload);
        if (provider->api == TtsApi::onnx)
            loadOnnxGroups(*provider);
        else
            groupVoices(*provider, co_await impl(*provider)->getVoices());
    };
    co_await provider->load.run([=] { return load(provider, reload); });
}

Task<QList<TtsProviderPtr>> TtsProviderExt::offered()
{
    QList<TtsProviderPtr> providers {TtsProvider::byApi(TtsApi::system), TtsProvider::byApi(TtsApi::http)};
    for (const TtsProviderPtr& provider : co_await Dbm::ttsProvider().gets()) {
        if (provider->isCompatible())
            providers += provider;
    }
    for (const TtsVoice& voice : co_await Dbm::ttsVoice().getsWithAccount()) {
        const auto provider = std::make_shared<TtsProvider>(TtsProviderFields {voice.api});
        if (provider->isCompatible()) {
            provider->apiUrl = voice.url;
            provider->region = hosts::hostOf(voice.url);
        }
        // Each provider added here counts as known for the voices after it: of three voices with
        // one kind and address, the first adds the provider and the other two find it.
        const auto isKnown
            = [&](const TtsProviderPtr& known) { return known->api == provider->api && known->apiUrl == provider->apiUrl; };
        if (std::ranges::none_of(providers, isKnown))
            providers += provider;
    }
    co_return providers;
}

Task<TtsProviderExt::Need> TtsProviderExt::needOf(TtsProviderPtr provider)
{
    if (provider->isCompatible())
        co_return co_await Dbm::ttsProvider().get(provider->api, provider->apiUrl) ? Need::nothing : Need::account;
    co_return std::dynamic_pointer_cast<UnsupportedEngine>(impl(*provider)) ? Need::support : Need::nothing;
}

Task<std::shared_ptr<SpeechEngine>> TtsProviderExt::engineOf(TtsVoice voice)
{
    const TtsProviderPtr preset = TtsProvider::byApi(voice.api);
    if (!preset->isCompatible()) {
        const auto engine = impl(*preset);
        // Null stands for an UnsupportedEngine as well as for a lost account, so callers have one
        // case to test.
        co_return std::dynamic_pointer_cast<UnsupportedEngine>(engine) ? nullptr : engine;
    }
    const TtsProviderPtr account = co_await Dbm::ttsProvider().get(voice.api, voice.url);
    co_return account ? impl(*account) : nullptr;
}

Task<bool> TtsProviderExt::save(TtsProviderPtr provider, TtsProviderPtr old)
{
    // An address that stays the same isn't looked up, since the account would find itself and be
    // refused. New accounts and changed addresses are.
    const bool isMoved = provider->isCompatible() && (!old || old->apiUrl != provider->apiUrl);
    if (isMoved && co_await Dbm::ttsProvider().get(provider->api, provider->apiUrl)) {
        Screen::shared().toast(Trans::tr(QStringLiteral("tts_provider_exists")), ToastKind::error);
        co_return false;
    }
    std::optional<QString> oldUrl;
    // The former address has to come from `old`, because `provider` holds the new one by now.
    if (provider->isCompatible())
        oldUrl = old ? old->apiUrl : QStringLiteral("");
    co_await Dbm::ttsProvider().upsert(provider, oldUrl);
    // An account that moved has taken its voices along.
    co_await SpeechVoices::refresh();
    // The shared one of its kind takes over the credentials with its next load.
    if (const TtsProviderPtr preset = TtsProvider::byApi(provider->api); !preset->isCompatible())
        co_await loadConfigure(preset, true);
    co_return true;
}

Task<> TtsProviderExt::remove(TtsProviderPtr provider)
{
    co_await Dbm::ttsProvider().remove(*provider);
    // One of the provider's voices may be the chosen one.
    co_await SpeechVoices::refresh();
}

}
