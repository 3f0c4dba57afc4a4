/*
 * Converts feed sources between JSON and fields, copies them and runs their scripts. One list of
 * keys and fields, `eachField`, serves both directions: a `Reader` fills the fields from JSON, and
 * a lambda in `toJson` collects them. A script gets the source in the same JSON form.
 */
#include "model/rss_source.h"

#include "model/json_fields.h"
#include "script/js_engine.h"

namespace reader {

namespace {

// Hands every stored field with its key to the visitor, in the order of the JSON form.
template <typename Fields, typename Visitor> void eachField(Fields& source, Visitor&& visit)
{
    // A new field needs its line here to be read and written at all. `Fields` is deduced as const
    // when writing and as non-const when reading, so one template does for both.
    visit("sourceUrl", source.sourceUrl);
    visit("sourceName", source.sourceName);
    visit("sourceIcon", source.sourceIcon);
    visit("sourceGroup", source.sourceGroup);
    visit("sourceComment", source.sourceComment);
    visit("enabled", source.enabled);
    visit("variableComment", source.variableComment);
    visit("jsLib", source.jsLib);
    visit("enabledCookieJar", source.enabledCookieJar);
    visit("concurrentRate", source.concurrentRate);
    visit("header", source.header);
    visit("loginUrl", source.loginUrl);
    visit("loginUi", source.loginUi);
    visit("loginCheckJs", source.loginCheckJs);
    visit("coverDecodeJs", source.coverDecodeJs);
    visit("sortUrl", source.sortUrl);
    visit("singleUrl", source.singleUrl);
    visit("articleStyle", source.articleStyle);
    visit("ruleArticles", source.ruleArticles);
    visit("ruleNextPage", source.ruleNextPage);
    visit("ruleTitle", source.ruleTitle);
    visit("rulePubDate", source.rulePubDate);
    visit("ruleDescription", source.ruleDescription);
    visit("ruleImage", source.ruleImage);
    visit("ruleLink", source.ruleLink);
    visit("ruleContent", source.ruleContent);
    visit("contentWhitelist", source.contentWhitelist);
    visit("contentBlacklist", source.contentBlacklist);
    visit("style", source.style);
    visit("enableJs", source.enableJs);
    visit("loadWithBaseUrl", source.loadWithBaseUrl);
    visit("cacheFirst", source.cacheFirst);
    visit("preload", source.preload);
    visit("showWebLog", source.showWebLog);
    visit("injectJs", source.injectJs);
    visit("lastUpdateTime", source.lastUpdateTime);
    visit("customOrder", source.customOrder);
    visit("type", source.type);
    visit("userid", source.userid);
    visit("usertocken", source.usertocken);
    visit("reserved", source.reserved);
}

// The type of the field picks the overload, and with it the rule for a missing key. Numbers pass
// their present value as the fallback, so `lastUpdateTime` stays at the moment the object was
// made. Flags have no fallback: `enabled` is on in a new source, but off when read from JSON
// without that key.
struct Reader {
    const Json& map;
    void operator()(const char* key, QString& field) const { field = jsonFields::text(map, key); }
    void operator()(const char* key, qint64& field) const { field = jsonFields::looseNumber(map, key, field); }
    void operator()(const char* key, bool& field) const { field = jsonFields::looseFlag(map, key); }
};

}

RssSourceFields RssSourceFields::fromJson(const Json& json)
{
    RssSourceFields source;
    eachField(source, Reader {jsonFields::object(json)});
    return source;
}

Json RssSourceFields::toJson() const
{
    Json json = Json::object();
    eachField(*this, [&](const char* key, const auto& field) { json[key] = field; });
    return json;
}

RssSourcePtr RssSource::fromJson(const Json& json) { return std::make_shared<RssSource>(RssSourceFields::fromJson(json)); }

RssSourcePtr RssSource::copyWith() const
{
    // Goes through the stored fields, so variables set by rules stay behind. `isOpen` isn't one of
    // those fields and has to be carried over by hand.
    const auto copy = std::make_shared<RssSource>(RssSourceFields(*this));
    copy->isOpen = isOpen;
    return copy;
}

Json RssSource::evalJS(const QString& code)
{
    // A snapshot: what a script changes in its `source` object isn't written back to the fields
    // here.
    const Json json = toJson();
    JsBindings bindings {{"source", json}, {"baseUrl", sourceUrl}};
    // An engine that is set up has its bridge functions under this name, and later scripts need them.
    if (engine().evaluate(QStringLiteral("typeof java")) != "object")
        bindings.insert(bindings.begin(), {"java", toText(json)});
    return engine().eval(code, bindings);
}

}
