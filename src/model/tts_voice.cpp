#include "model/tts_voice.h"

#include "base/string_ext.h"
#include "model/column_converters.h"
#include "model/json_fields.h"
#include "model/record_reader.h"
#include "model/tts_impl.h"
#include "model/tts_provider.h"

#include <QHashFunctions>

namespace reader {

using namespace jsonFields;

namespace {

bool isAlphanumeric(const QString& id)
{
    return !id.isEmpty() && std::all_of(id.begin(), id.end(), [](QChar unit) {
        return (unit >= 'a' && unit <= 'z') || (unit >= 'A' && unit <= 'Z') || (unit >= '0' && unit <= '9');
    });
}

Json mapOf(const Json& json)
{
    if (const auto text = textOf(json))
        return parseJson(*text).value_or(Json());
    return json;
}

}

TtsVoice TtsVoice::ofApi(TtsApi api)
{
    TtsVoice voice;
    voice.api = api;
    return voice;
}

TtsVoice TtsVoice::fromJson(const Json& json)
{
    const Json map = mapOf(json);
    TtsVoice voice;
    voice.api = TtsApiConverter::fromSql(textOf(at(map, "api")).value_or(QString()));
    RecordReader read(map);
    read.anyText("id", voice.id);
    read.text("name", voice.name);
    read.text("url", voice.url);
    read.text("contentType", voice.contentType);
    read.text("concurrentRate", voice.concurrentRate);
    read.text("loginUrl", voice.loginUrl);
    read.text("loginUi", voice.loginUi);
    read.text("header", voice.header);
    read.text("jsLib", voice.jsLib);
    read.text("loginCheckJs", voice.loginCheckJs);
    read.text("displayName", voice.displayName);
    read.text("localName", voice.localName);
    read.text("shortName", voice.shortName);
    read.text("gender", voice.gender);
    read.text("locale", voice.locale);
    read.text("quality", voice.quality);
    read.text("identifier", voice.identifier);
    read.text("sampleRateHertz", voice.sampleRateHertz);
    read.text("voiceType", voice.voiceType);
    read.text("status", voice.status);
    read.text("description", voice.description);
    read.text("language", voice.language);
    read.text("style", voice.style);
    read.integer("customOrder", voice.customOrder);
    read.integer("enabledCookieJar", voice.enabledCookieJar);
    read.integer("lastUpdateTime", voice.lastUpdateTime);
    read.integer("person", voice.person);
    voice.fillId();
    return voice;
}

Task<TtsVoice> TtsVoice::fromString(QString text)
{
    const TtsVoice voice = fromJson(Json(text));
    if (!voice.id.isEmpty() && !voice.name.isEmpty())
        co_return voice;

    const auto system = TtsProvider::byApi(TtsApi::system);
    if (!system->impl && TtsImpl::make)
        system->impl = TtsImpl::make(*system);
    const auto engine = system->impl;
    if (!engine)
        co_return TtsVoice();
    const auto voices = co_await engine->getVoices();
    const auto first = [&](auto matches) { return std::find_if(voices.begin(), voices.end(), matches); };
    auto found = first([](const TtsVoice& voice) { return voice.locale == QStringLiteral("zh-CN"); });
    if (found == voices.end())
        found = first([](const TtsVoice& voice) { return voice.locale.startsWith(QStringLiteral("zh")); });
    if (found == voices.end())
        found = voices.begin();
    co_return found == voices.end() ? TtsVoice() : *found;
}

TtsVoice TtsVoice::fromEdgeJson(const Json& map)
{
    object(map);
    TtsVoice voice = ofApi(TtsApi::azure);
    voice.name = jsonFields::text(map, "Name");
    voice.shortName = jsonFields::text(map, "ShortName");
    voice.gender = jsonFields::text(map, "Gender");
    voice.locale = jsonFields::text(map, "Locale");
    voice.sampleRateHertz = jsonFields::text(map, "SuggestedCodec");
    voice.status = jsonFields::text(map, "Status");
    voice.fillId();
    return voice;
}

TtsVoice TtsVoice::fromXunfeiJson(const Json& json, TtsApi api)
{
    TtsVoice voice = ofApi(api);
    if (!json.is_object())
        return voice;
    try {
        voice.identifier = jsonFields::text(object(at(json, "id")), "code");
        voice.name = voice.displayName = jsonFields::text(json, "desc");
        voice.locale = jsonFields::text(json, "languages");
        voice.gender = jsonFields::text(json, "characteristic");
    } catch (...) {
        qWarning().noquote() << "xunfei voice error: " + currentErrorText();
    }
    voice.fillId();
    return voice;
}

TtsVoice TtsVoice::fromEngineJson(const Json& json, TtsApi api)
{
    TtsVoice voice = ofApi(api);
    if (!json.is_object())
        return voice;
    voice.identifier = jsonFields::text(json, "voiceId");
    voice.name = jsonFields::text(json, "description");
    voice.displayName = jsonFields::text(json, "displayName");
    const Json& languages = at(json, "language");
    if (!languages.is_null() && !languages.is_array())
        throw Error(QStringLiteral("\"language\" holds no list"));
    QStringList locales;
    for (const Json& language : languages) {
        const auto locale = textOf(language);
        if (!locale)
            throw Error(QStringLiteral("\"language\" holds more than texts"));
        locales.append(*locale);
    }
    voice.locale = locales.join(',');
    voice.fillId();
    return voice;
}

Json TtsVoice::toJson() const
{
    Json map = Json::object();
    const auto put = [&map](const char* key, const QString& text) {
        if (!text.isEmpty())
            map[key] = text;
    };
    put("id", id);
    put("name", name);
    put("api", enumName(api));
    put("url", url);
    put("customOrder", QString::number(customOrder));
    put("contentType", contentType);
    put("concurrentRate", concurrentRate);
    put("loginUrl", loginUrl);
    put("loginUi", loginUi);
    put("header", header);
    put("jsLib", jsLib);
    put("enabledCookieJar", QString::number(enabledCookieJar));
    put("loginCheckJs", loginCheckJs);
    put("lastUpdateTime", QString::number(lastUpdateTime));
    put("displayName", displayName);
    put("localName", localName);
    put("shortName", shortName);
    put("gender", gender);
    put("locale", locale);
    put("quality", quality);
    put("identifier", identifier);
    put("sampleRateHertz", sampleRateHertz);
    put("voiceType", voiceType);
    put("status", status);
    put("description", description);
    put("language", language);
    put("style", style);
    put("person", QString::number(person));
    return map;
}

void TtsVoice::fillId()
{
    if (isAlphanumeric(id))
        return;
    if (id.isEmpty())
        id = identifier;
    if (id.isEmpty())
        id = enumName(api) + '-' + name + description;
    id = StringExt::md5Code(id);
}

TtsVoice TtsVoice::copyWith(const QString& url, std::optional<TtsApi> api, const std::optional<QString>& id,
    const std::optional<QString>& identifier, const std::optional<QString>& locale, const std::optional<QString>& name) const
{
    TtsVoice copy = *this;
    copy.url = url;
    copy.api = api.value_or(this->api);
    copy.id = id.value_or(this->id);
    copy.identifier = identifier.value_or(this->identifier);
    copy.locale = locale.value_or(this->locale);
    copy.name = name.value_or(this->name);
    copy.description.clear();
    copy.language.clear();
    copy.style.clear();
    copy.person = 0;
    copy.source = std::make_shared<TtsSource>();
    return copy;
}

QString TtsVoice::showName() const
{
    QString shown;
    for (const QString& text : {localName, displayName, shortName, name, description}) {
        if (shown.isEmpty())
            shown = text;
    }
    return gender.isEmpty() ? shown : '(' + gender + ')' + shown;
}

bool TtsVoice::canEdit() const
{
    return reader::canEdit(api) && (!hasPresetVoices(api) || voiceType == QStringLiteral("custom"));
}

size_t qHash(const TtsVoice& voice, size_t seed) { return qHashMulti(seed, voice.id, int(voice.api)); }

}
