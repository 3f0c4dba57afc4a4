#include "speech/tts_provider_ext.h"

#include "base/screen.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"

namespace reader {

namespace {

// Speaks nothing yet; the user's voices are listed.
class StoredVoices : public SpeechEngine {
public:
    explicit StoredVoices(const TtsProvider& provider) : m_api(provider.api), m_url(provider.apiUrl) { }
    Task<QList<TtsVoice>> getVoices() override
    {
        voices = co_await Dbm::ttsVoice().getsByApi(m_api, m_url.isEmpty() ? std::nullopt : std::optional(m_url));
        co_return voices;
    }
    Task<QByteArray> audio(TtsVoice, QString, CancelToken) override
    {
        throw Error(Trans::tr(QStringLiteral("common_unsupported")));
        co_return {};
    }

private:
    TtsApi m_api;
    QString m_url;
};

}

std::shared_ptr<SpeechEngine> TtsProviderExt::impl(TtsProvider& provider, bool reset)
{
    if (!provider.impl || reset)
        provider.impl = std::make_shared<StoredVoices>(provider);
    return std::static_pointer_cast<SpeechEngine>(provider.impl);
}

Task<> TtsProviderExt::loadConfigure(TtsProviderPtr provider, bool reset)
{
    if (reset) {
        provider->groupVoices.clear();
        provider->impl.reset();
    }
    const auto url = provider->isCompatible() ? std::optional(provider->apiUrl) : std::nullopt;
    if (const TtsProviderPtr stored = co_await Dbm::ttsProvider().get(provider->api, url))
        static_cast<TtsProviderFields&>(*provider) = *stored;
}

Task<> TtsProviderExt::loadVoices(TtsProviderPtr provider, bool reload)
{
    if (!reload && !provider->groups.isEmpty())
        co_return;
    const auto load = [](TtsProviderPtr provider, bool reload) -> Task<> {
        provider->loading = true;
        try {
            co_await loadConfigure(provider, reload);
            groupVoices(*provider, co_await impl(*provider)->getVoices());
        } catch (...) {
            provider->loading = false;
            throw;
        }
        provider->loading = false;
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
    co_return providers;
}

Task<TtsProviderPtr> TtsProviderExt::providerOf(TtsVoice voice)
{
    const TtsProviderPtr preset = TtsProvider::byApi(voice.api);
    if (!preset->isCompatible())
        co_return preset;
    co_return co_await Dbm::ttsProvider().get(voice.api, voice.url);
}

Task<bool> TtsProviderExt::save(TtsProviderPtr provider, TtsProviderPtr old)
{
    co_await Dbm::ttsProvider().upsert(provider, old ? old->apiUrl : QString());
    co_return true;
}

}
