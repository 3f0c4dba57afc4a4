/*
 * Posts a voice's body, with the sentence filled in, to the provider's address and gets sound out
 * of the answer. The voice's fields steer this: jsLib is the body, status the JSON path to the
 * result, and voiceType says how that result is written. audio() runs the whole path: bodyWith(),
 * requestOf(), answerOf(), then replyOf() on a pool, and a second answerOf() when the reply was
 * only an address.
 */
#include "speech/compatible_engine.h"

#include "net/hosts.h"
#include "net/http_client.h"
#include "rules/given_text.h"
#include "rules/json_path.h"
#include "settings/trans.h"
#include "speech/sound_files.h"
#include "store/dbm.h"
#include "store/tts_voice_dbm.h"

#include <QUrl>

namespace reader {

namespace {

// 32 MiB, for the JSON answer as well as for a sound fetched from its address.
constexpr qint64 kLargestAnswer = 32 << 20;
constexpr auto kLongestAnswer = std::chrono::minutes(2);

struct Reply {
    QByteArray sound;
    // Where the sound lies when the answer only tells its address.
    QString url;
};

QByteArray bodyWith(const QString& body, const QString& text)
{
    GivenText spoken;
    return spoken.inJson(QString(body).replace(QStringLiteral("{{text}}"), spoken.hide(text))).toUtf8();
}

QByteArray fromBase64(QString text)
{
    // "data:audio/mp3;base64,AAAA" becomes "AAAA": what follows the first comma.
    if (text.startsWith(u"data:"))
        text = text.section(u',', 1);
    return QByteArray::fromBase64(text.toLatin1());
}

Reply replyOf(const QByteArray& answer, const TtsVoice& voice)
{
    // Raw sound is taken as it is, whatever the voice says about JSON.
    if (SoundFiles::isSound(answer))
        return {answer, {}};
    const auto json = parseJson(QString::fromUtf8(answer));
    if (!json)
        throw Error(Trans::tr(QStringLiteral("tts_loadError")));
    const QString type = voice.voiceType.toLower();
    Reply reply;
    // Services that answer in parts give several.
    for (const Json* match : JsonPath(voice.status).select(*json)) {
        const QString text = textOf(*match).value_or(QString());
        if (type == u"url")
            reply.url = text;
        else
            reply.sound += type == u"hex" ? QByteArray::fromHex(text.toLatin1()) : fromBase64(text);
    }
    return reply;
}

HttpRequest requestOf(const TtsProviderFields& provider, const QByteArray& body)
{
    HttpRequest request;
    request.url = provider.apiUrl;
    request.method = QStringLiteral("POST");
    request.headers = {{QStringLiteral("Content-Type"), QStringLiteral("application/json")}};
    if (provider.api == TtsApi::anthropicCompatible) {
        request.headers.emplace_back(QStringLiteral("x-api-key"), provider.appKey);
        request.headers.emplace_back(QStringLiteral("anthropic-version"), QStringLiteral("2023-06-01"));
    } else {
        request.headers.emplace_back(QStringLiteral("Authorization"), QStringLiteral("Bearer ") + provider.appKey);
    }
    request.body = body;
    // The key is for this address alone.
    request.followRedirects = false;
    return request;
}

Task<QByteArray> answerOf(HttpRequest request, CancelToken cancel)
{
    request.maxBody = kLargestAnswer;
    request.totalTimeout = kLongestAnswer;
    request.cancel = cancel;
    const HttpResponse response = co_await http::send(request);
    // The error carries the whole response: BusyServices reads its status and Retry-After header.
    if (!response.isSuccess())
        throw HttpError(HttpErrorKind::badResponse, QString::number(response.status) + ' ' + response.statusMessage, response);
    co_return response.body;
}

}

Task<QList<TtsVoice>> CompatibleEngine::getVoices()
{
    voices = co_await Dbm::ttsVoice().getsByApi(m_provider.api, m_provider.apiUrl);
    co_return voices;
}

QString CompatibleEngine::soundKey(const TtsVoice& voice) const
{
    // What shapes the sound. The provider's key isn't part of it, so a new key leaves this text
    // the same.
    return toText(Json::array({toText(m_provider.api), m_provider.apiUrl, voice.jsLib, voice.status, voice.voiceType}));
}

Task<QByteArray> CompatibleEngine::audio(TtsVoice voice, QString text, CancelToken cancel)
{
    const QByteArray answer = co_await answerOf(requestOf(m_provider, bodyWith(voice.jsLib, text)), cancel);
    const Reply reply = co_await runOnPool([=] { return replyOf(answer, voice); });
    if (reply.url.isEmpty())
        co_return reply.sound;

    // Begun afresh rather than copied from the first request, so that the provider's key doesn't
    // go to the address in the answer.
    HttpRequest request;
    request.url = reply.url;
    // What answers may send the program to other hosts, but not into the user's own network.
    request.mayBeLocal = [own = hosts::hostOf(m_provider.apiUrl)](const QString& host) { return host == own; };
    request.isEntrusted = true;
    co_return co_await answerOf(request, cancel);
}

}
