/*
 * Answers the calls that a source's scripts make, by registering a function for each channel name
 * on an engine. The engine is made on the source pool and must be in the source's record before
 * the channels of that source are set up. Some channels pass the script's text to the source's
 * evaluator or to its variables and turn the outcome into Json, the plain ones work on their
 * arguments alone, and the rest are only noted. The evaluator is reached through a weak reference,
 * so a channel that outlives it throws.
 */
#include "rules/source_js_engine.h"

#include "base/charset.h"
#include "base/fault_notes.h"
#include "base/string_ext.h"
#include "rules/analyze_rule.h"
#include "rules/rule_limits.h"
#include "rules/source_analyze.h"
#include "rules/source_pool.h"
#include "rules/time_format.h"
#include "script/js_engine.h"

#include <QDebug>
#include <QUuid>

namespace reader {

namespace {

// A channel whose argument is one text; without it the channel gives `missing`.
JsEngine::Channel withText(std::function<Json(const QString&)> function, Json missing = Json(""))
{
    // Without a first argument the function isn't called and needs no check of its own. The script
    // then gets a value of the kind it expects, such as an empty list for java_getElements.
    return [function = std::move(function), missing](const Json& arguments) {
        const auto text = jsChannelGetFirstArg(arguments);
        return text ? function(*text) : missing;
    };
}

Json formatTime(const Json& arguments)
{
    const QStringList texts = jsChannelGetArgList(arguments);
    if (texts.isEmpty())
        return Json("");
    // The second argument is the pattern. With one argument, value() gives the default pattern
    // instead of reading past the end of the list.
    return Json(TimeFormat::format(TimeFormat::parse(texts[0]), texts.value(1, QStringLiteral("YYYY/MM/DD HH:mm"))));
}

Json listOf(const RuleValue::List& values)
{
    Json list = Json::array();
    for (const RuleValue& value : values)
        list.push_back(value.toJson());
    return list;
}

// Scripts run inside an evaluation, which has the source's record and evaluator to itself.
using RulePtr = std::weak_ptr<AnalyzeRule>;
// The channels hold the evaluator weakly, so that an engine doesn't keep it alive. The reference
// given here outlives the local pointer: use it within the call, while the running evaluation has
// the evaluator, and never store it.
AnalyzeRule& used(const RulePtr& rule)
{
    const auto kept = rule.lock();
    if (!kept)
        throw Error(QStringLiteral("the source is gone"));
    return *kept;
}
RuleDataInterface& recordOf(const RulePtr& rule) { return static_cast<RuleDataInterface&>(*used(rule).source()); }

}

Task<std::shared_ptr<JsEngine>> SourceJsEngine::newEngine(CancelToken cancel)
{
    const auto make = [cancel] {
        // Ending an engine takes as long as making it.
        const std::shared_ptr<JsEngine> engine(
            new JsEngine({.cancel = cancel}), [](JsEngine* engine) { sourcePool().start([engine] { delete engine; }); });
        // When this throws, the pointer's deleter still sends the engine to the pool to be ended.
        engine->setup();
        return engine;
    };
    co_return co_await runOnPool(make, &sourcePool());
}

void SourceJsEngine::setupChannels(const BookSourcePtr& source)
{
    setupSyncChannels(source);
    // These come last: the first function of a name stays, so they can't take the place of one
    // that works.
    setupUnsupportedChannels(source);
}

void SourceJsEngine::setupSyncChannels(const BookSourcePtr& source)
{
    if (!source->sourceJsEngine)
        return;
    JsEngine& engine = *source->sourceJsEngine;
    const RulePtr rule = SourceAnalyze::analyzeRule(source);
    setupPlainChannels(engine);
    engine.onMessage("java_getString", withText([rule](const QString& text) { return Json(used(rule).getString(text)); }));
    engine.onMessage("java_getStringList",
        withText(
            [rule](const QString& text) {
                Json list = Json::array();
                for (const QString& item : used(rule).getStringList(text))
                    list.push_back(item);
                return list;
            },
            Json::array()));
    engine.onMessage("java_get", withText([rule](const QString& key) {
        // A variable that isn't set gives null, while a call without a key gives an empty text.
        const auto value = recordOf(rule).getVariable(key);
        return value ? Json(*value) : Json();
    }));
    engine.onMessage("java_put", [rule](const Json& arguments) {
        const QStringList texts = jsChannelGetArgList(arguments);
        if (texts.size() < 2)
            return Json("");
        // What is stored has gone through foundText, but the script gets back its own text as it
        // passed it. Fewer than two arguments store nothing.
        recordOf(rule).putVariable(texts[0], RuleLimits::foundText(texts[1]));
        return Json(texts[1]);
    });
    engine.onMessage("java_getElement", withText([rule](const QString& text) { return used(rule).getElement(text).toJson(); }));
    engine.onMessage("java_getElements",
        withText([rule](const QString& text) { return listOf(used(rule).getElements(text)); }, Json::array()));
}

void SourceJsEngine::setupPlainChannels(JsEngine& engine)
{
    const auto unchanged = withText([](const QString& text) { return Json(text); });
    // Sources rely on the long form here too.
    const auto md5 = withText([](const QString& text) { return Json(StringExt::md5Code(text)); });

    engine.onMessage("java_timeFormatUTC", formatTime);
    engine.onMessage("java_timeFormat", formatTime);
    engine.onMessage("java_utf8ToGbk", withText([](const QString& text) {
        // The bytes of the text are read as GBK, so the script gets a text again and not bytes.
        return Json(charset::decodeBytes(charset::encodeString(text), QStringLiteral("gbk")));
    }));
    engine.onMessage("java_md5Encode", md5);
    engine.onMessage("java_md5Encode16", md5);
    engine.onMessage("java_log", [](const Json& arguments) {
        JsEngine::print("java.log:  " + jsChannelGetFirstArg(arguments).value_or(QStringLiteral("null")));
        return Json();
    });
    engine.onMessage("java_toNumChapter", unchanged);
    engine.onMessage("java_t2s", unchanged);
    engine.onMessage("java_s2t", unchanged);
    engine.onMessage("java_randomUUID", [](const Json&) { return Json(QUuid::createUuid().toString(QUuid::WithoutBraces)); });
}

void SourceJsEngine::setupUnsupportedChannels(const BookSourcePtr& source)
{
    if (!source->sourceJsEngine)
        return;
    for (const char* name : {"java_aesBase64DecodeToString", "java_webView", "java_createSymmetricCrypto", "java_decrypt",
             "java_startBrowserAwait", "java_digestHex", "java_setContent", "java_getCookies", "java_getCookie",
             "java_deleteCookie", "java_setCookie", "java_ajax", "java_ajaxAll"}) {
        // The function may keep the bare pointer, since the names are literals and last as long as
        // the program. The script gets null and goes on.
        source->sourceJsEngine->onMessage(name, [name](const Json& arguments) {
            JsEngine::print("onMessage[暂不支持]: " + QString::fromLatin1(name) + ", " + valueText(arguments));
            // The note has the name as scripts write it: java_webView becomes java.webView.
            FaultNotes::add("暂不支持 " + QString::fromLatin1(name).replace(u'_', u'.'));
            return Json();
        });
    }
}

}
