#include "model/tts_provider.h"

#include "base/enum_names.h"
#include "base/regex.h"
#include "model/column_converters.h"
#include "model/json_fields.h"
#include "model/tts_impl.h"
#include "settings/folder.h"
#include "settings/trans.h"

#include <QDir>

namespace reader {

using namespace jsonFields;

TtsProviderPtr TtsProvider::fromJson(const Json& map)
{
    object(map);
    TtsProviderFields fields;
    fields.api = TtsApiConverter::fromSql(text(map, "api"));
    fields.appId = text(map, "appId");
    fields.appKey = text(map, "apiKey");
    fields.appSecret = text(map, "apiSecret");
    fields.region = text(map, "region");
    fields.apiUrl = text(map, "apiUrl");
    fields.reserved = text(map, "reserved");
    return std::make_shared<TtsProvider>(std::move(fields));
}

Json TtsProvider::toJson() const
{
    return {{"api", enumName(api)}, {"appId", appId}, {"apiKey", appKey}, {"apiSecret", appSecret}, {"region", region},
        {"apiUrl", apiUrl}, {"reserved", reserved}};
}

const QMap<TtsApi, TtsProviderPtr>& TtsProvider::mapping()
{
    static const auto presets = [] {
        QMap<TtsApi, TtsProviderPtr> presets;
        for (const TtsApi api : enumValues<TtsApi>())
            presets.insert(api, withApi(api));
        return presets;
    }();
    return presets;
}

TtsProviderPtr TtsProvider::byApi(TtsApi api) { return mapping().value(api, mapping().value(TtsApi::system)); }

QList<TtsProviderPtr> TtsProvider::supports()
{
    QList<TtsProviderPtr> providers;
    for (const TtsApi api : {TtsApi::system, TtsApi::http, TtsApi::azure, TtsApi::seed, TtsApi::tencent, TtsApi::qwen3,
             TtsApi::minimax, TtsApi::mimo, TtsApi::xunfei, TtsApi::onnx})
        providers.append(byApi(api));
    return providers;
}

QList<ApiField> TtsProvider::requires_() const
{
    const ApiField key {ApiRequire::key, QStringLiteral("apiKey")};
    const ApiField secret {ApiRequire::secret, QStringLiteral("apiSecret")};
    switch (api) {
    case TtsApi::system:
    case TtsApi::http:
    case TtsApi::onnx:
        return {};
    case TtsApi::google:
    case TtsApi::amazon:
    case TtsApi::baidu:
        return {key, secret};
    case TtsApi::azure:
        return {{ApiRequire::secret, Trans::tr(QStringLiteral("tts_provider_form_secretKey"))},
            {ApiRequire::region, Trans::tr(QStringLiteral("tts_provider_form_region"))}};
    case TtsApi::xunfei:
        return {{ApiRequire::id, QStringLiteral("appId")}, key, secret};
    case TtsApi::tencent:
        return {{ApiRequire::key, QStringLiteral("secretId")}, {ApiRequire::secret, QStringLiteral("secretKey")}};
    case TtsApi::seed:
    case TtsApi::qwen3:
    case TtsApi::minimax:
    case TtsApi::mimo:
        return {key};
    case TtsApi::openaiCompatible:
    case TtsApi::anthropicCompatible:
        return {{ApiRequire::name, Trans::tr(QStringLiteral("common_name"))},
            {ApiRequire::url, Trans::tr(QStringLiteral("tts_provider_form_url"))}, key};
    }
    return {};
}

QString TtsProvider::showName() const
{
    return isCompatible() && !region.isEmpty() ? region : Trans::tr(QStringLiteral("tts_provider_api_") + enumName(api));
}

QString TtsProvider::showGroup()
{
    if (groups.isEmpty())
        reserved.clear();
    else if (!groups.contains(reserved)) {
        const auto chinese = std::find_if(groups.begin(), groups.end(),
            [](const QString& group) { return group.toLower().contains(QStringLiteral("zh-cn")); });
        reserved = chinese == groups.end() ? groups.first() : *chinese;
    }
    return reserved;
}

bool TtsProvider::needVocoder()
{
    if (api != TtsApi::onnx)
        return false;
    const QString group = showGroup();
    return group.contains(QStringLiteral("matcha")) || group.contains(QStringLiteral("zipvoice"));
}

QList<TtsVoice> TtsProvider::voices() const { return impl ? impl->voices : QList<TtsVoice>(); }

void TtsProviderExt::sortGroups(TtsProvider& provider)
{
    const auto isChinese = [](const QString& group) {
        return group.startsWith(QStringLiteral("zh"))
            || std::any_of(group.begin(), group.end(), [](QChar unit) { return unit >= u'一' && unit <= u'龥'; });
    };
    QStringList& groups = provider.groups;
    const auto others = std::partition(groups.begin(), groups.end(), isChinese);
    std::sort(groups.begin(), others);
    std::sort(others, groups.end());
}

void TtsProviderExt::groupVoices(TtsProvider& provider, const QList<TtsVoice>& voices)
{
    static const Regex comma(QStringLiteral("[,，]\\s*"));
    provider.groups.clear();
    for (const TtsVoice& voice : voices)
        provider.groups += comma.split(voice.locale);
    provider.groups.removeDuplicates();
    sortGroups(provider);

    provider.groupVoices.clear();
    for (const QString& group : provider.groups) {
        auto& members = provider.groupVoices[group];
        std::copy_if(voices.begin(), voices.end(), std::back_inserter(members),
            [&](const TtsVoice& voice) { return voice.locale.contains(group); });
    }
    if (provider.groups.size() > 1) {
        const QString all = Trans::tr(QStringLiteral("group_all"));
        provider.groups.prepend(all);
        provider.groupVoices.insert(all, voices);
    }
}

void TtsProviderExt::loadOnnxGroups(TtsProvider& provider)
{
    if (provider.api != TtsApi::onnx)
        return;
    provider.groups = QDir(Folder::onnx().directory()).entryList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::Hidden);
    for (const QString& group : provider.groups)
        provider.groupVoices[group];
    sortGroups(provider);
}

}
