/*
 * Gives each record its scratch store, its script engine and its request headers. Headers are
 * built in layers: first what the rule yields, as JSON or by a script, then a default "User-Agent"
 * if none is there, then the login headers from `AnaCache` if asked for. Failures in the rule are
 * caught, so a request can still be made.
 */
#include "model/base_source.h"

#include "base/fault_notes.h"
#include "model/ana_cache.h"
#include "model/record_reader.h"
#include "script/js_engine.h"

namespace reader {

namespace {

const QString kUserAgent = QStringLiteral("User-Agent");

// The script in "@js:..." or "<js>...</js>".
std::optional<QString> scriptIn(const QString& rule)
{
    if (rule.startsWith(QLatin1StringView("@js:"), Qt::CaseInsensitive))
        return rule.sliced(4);
    // The two tags take 4 and 5 characters, and the length test keeps them from overlapping:
    // "<js>1+1</js>" has 12, which leaves the 3 of "1+1".
    if (rule.size() >= 9 && rule.startsWith(QLatin1StringView("<js>"), Qt::CaseInsensitive)
        && rule.endsWith(QLatin1StringView("</js>"), Qt::CaseInsensitive))
        return rule.sliced(4, rule.size() - 9);
    return std::nullopt;
}

TextMap headersOf(const QString& rule, JsEngine* engine)
{
    QString text = rule;
    if (const auto script = scriptIn(rule)) {
        // Such scripts need what the others of the source define.
        const Json result = engine ? engine->eval(*script) : Json();
        text = result.is_null() ? QString() : textFormOf(result);
    }
    TextMap headers;
    const Json map = text.isEmpty() ? Json() : tryJsonDecode(text);
    if (!text.isEmpty() && !map.is_object())
        FaultNotes::add(u"the header is no JSON object: "_qs + text);
    if (map.is_object()) {
        for (const auto& [name, value] : map.items())
            headers[QString::fromStdString(name)] = textFormOf(value);
    }
    return headers;
}

}

JsEngine& BaseSource::engine()
{
    // The engine is kept, so later scripts find what earlier ones defined.
    if (!sourceJsEngine)
        sourceJsEngine = JsEngine::withPresets();
    return *sourceJsEngine;
}

QString BaseSource::put(const QString& key, const QString& value)
{
    // Comes before the change, so that the store stays as it was if this throws.
    checkRoom(m_store, key, value);
    return m_store[key] = value;
}

std::optional<QString> BaseSource::get(const QString& key) const { return valueOf(m_store, key); }

QString BaseSource::defaultUserAgent()
{
    return QStringLiteral("Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) "
                          "Chrome/58.0.3029.110 Safari/537.3");
}

TextMap BaseSource::getHeaderMap(bool withLoginHeader) const
{
    TextMap headers;
    try {
        // Passes the engine only if there is one already; until `engine()` has made it, a script
        // rule yields no headers.
        headers = headersOf(headerRule().value_or(QString()), sourceJsEngine.get());
    } catch (...) {
        // A source with a broken rule still works without its headers.
    }
    if (!headers.contains(kUserAgent))
        headers[kUserAgent] = defaultUserAgent();
    if (withLoginHeader) {
        // Comes last, so a login header replaces one of the same name, even the "User-Agent".
        for (const auto& [name, value] : getLoginHeaderMap().value_or(TextMap()))
            headers[name] = value;
    }
    return headers;
}

std::optional<QString> BaseSource::getLoginHeader() const { return AnaCache::instance().get("__loginHeader_" + key()); }

std::optional<TextMap> BaseSource::getLoginHeaderMap() const
{
    const QString text = getLoginHeader().value_or(QString());
    const Json map = text.isEmpty() ? Json() : tryJsonDecode(text);
    if (!map.is_object())
        return std::nullopt;
    TextMap headers;
    for (const auto& [name, value] : map.items()) {
        // One value that is no text voids the whole map, while the rule's headers turn such values
        // into text.
        if (!value.is_string())
            return std::nullopt;
        headers[QString::fromStdString(name)] = *textOf(value);
    }
    return headers;
}

}
