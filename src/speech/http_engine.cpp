/*
 * Speaks through voices whose address is a rule, evaluated anew for every sentence. audio() finds
 * or makes the TtsSource that belongs to the voice's settings, has analyse() turn rule and text
 * into a request on the source pool, and then fetches the bytes. The sources are kept between
 * sentences, so their script engine and library are set up once.
 */
#include "speech/http_engine.h"

#include "base/network_utils.h"
#include "net/wire_url.h"
#include "rules/analyze_url.h"
#include "rules/rule_limits.h"
#include "rules/source_js_engine.h"
#include "rules/source_pool.h"
#include "script/js_engine.h"
#include "store/dbm.h"
#include "store/tts_voice_dbm.h"

namespace reader {

namespace {

constexpr auto kScriptTime = std::chrono::seconds(10);
constexpr qsizetype kKeptSources = 16;

std::shared_ptr<TtsSource> sourceOf(const TtsVoice& voice)
{
    const auto source = std::make_shared<TtsSource>();
    source->values[QStringLiteral("url")] = voice.url;
    source->values[QStringLiteral("header")] = voice.header;
    source->values[QStringLiteral("sourceName")] = voice.name;
    source->jsLib = voice.jsLib;
    source->enabledCookieJar = voice.enabledCookieJar != 0;
    // Somebody wants to hear it: it may ask for a server at home.
    source->isOpen = true;
    return source;
}

std::shared_ptr<AnalyzeUrl> analyse(const TtsVoice& voice, const QString& text, TtsSource& source, const CancelToken& cancel)
{
    const RuleLimits limits(kScriptTime);
    // Only for a source without an engine yet. The library shares the time limit above with the
    // rule that follows it.
    if (!source.sourceJsEngine) {
        SourceJsEngine::setupPlainChannels(source.engine());
        if (!source.jsLib.isEmpty())
            source.engine().eval(source.jsLib, {}, RuleLimits::timeLeft());
    }
    // The source outlives the request, so each sentence has to put in its own token.
    source.cancelToken = cancel;
    const auto url = std::make_shared<AnalyzeUrl>(voice.url, AnalyzeUrlArguments {.speakText = text, .source = &source});
    url->retry = 3;
    return url;
}

}

Task<QList<TtsVoice>> HttpEngine::getVoices()
{
    voices = co_await Dbm::ttsVoice().getsByApi(TtsApi::http);
    co_return voices;
}

QString HttpEngine::soundKey(const TtsVoice& voice) const
{
    // Also the key of m_sources: a voice with one of these fields edited gets a new source, and
    // with it a new script engine.
    return toText(
        Json::array({voice.url, voice.header, voice.jsLib, voice.enabledCookieJar, voice.loginUrl, voice.loginCheckJs}));
}

// The address before its rules, and what may hold a key.
QString HttpEngine::service(const TtsVoice& voice) const
{
    return NetworkUtils::getBaseUrl(wholeUrl(voice.url)).value_or(voice.url) + u'\n' + voice.header;
}

Task<QByteArray> HttpEngine::audio(TtsVoice voice, QString text, CancelToken cancel)
{
    const QString key = soundKey(voice);
    // A seventeenth voice empties the whole table; one that is already in it doesn't.
    if (m_sources.size() >= kKeptSources && !m_sources.contains(key))
        m_sources.clear();
    auto& kept = m_sources[key];
    if (!kept)
        kept = sourceOf(voice);
    // A copy of the pointer, not the reference: during the waits below another call may clear or
    // grow the table. It also keeps the source alive for the AnalyzeUrl, which was given its bare
    // address.
    const std::shared_ptr<TtsSource> source = kept;

    std::shared_ptr<AnalyzeUrl> url;
    {
        // analyse() changes the shared source, so it waits for its turn under this key. The block
        // ends the turn before the download, which needn't hold up the next sentence.
        const SourceTurn turn(key);
        co_await turn.begun();
        url = co_await runOnPool([=] { return analyse(voice, text, *source, cancel); }, &sourcePool());
    }
    co_return co_await url->getBytesResponse();
}

}
