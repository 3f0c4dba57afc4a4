/*
 * Turns the bytes of an answer into text, in the declared charset or a detected one, and wraps
 * finished text as an answer of status 200.
 */
#include "net/str_response.h"

#include "base/charset.h"

namespace reader {

QString StrResponse::ErrorBody::toString() const { return (QString::number(statusCode) + ' ' + statusMessage).trimmed(); }

StrResponse StrResponse::fromUrl(const QString& url, const QString& body)
{
    StrResponse response;
    response.raw.status = 200;
    response.raw.statusMessage = QStringLiteral("OK");
    response.raw.finalUrl = url;
    response.raw.body = body.toUtf8();
    response.body = body;
    return response;
}

QString StrResponse::toString() const { return body.value_or(QString::fromUtf8(raw.body)); }

std::optional<QString> NetworkUtils::getCharset(const HttpResponse& response)
{
    for (const QString& parameter : response.header(QStringLiteral("content-type")).split(u';')) {
        const QStringList pieces = parameter.split(u'=');
        if (pieces.first().trimmed().toLower() != u"charset")
            continue;
        // For text/html; charset="UTF-8" this gives utf-8: some servers put the name in quotes.
        return QString(pieces.last()).remove(u'"').remove(u'\'').trimmed().toLower();
    }
    return {};
}

QString NetworkUtils::parseResponseToString(const HttpResponse& response)
{
    const auto declared = getCharset(response);
    // The bytes are examined only when no charset is declared; a declared one is taken at its
    // word.
    QString text = charset::decodeBytes(response.body, declared ? *declared : charset::detectPage(response.body));
    // Left in, the mark would be the text's first character and get in the way of parsers and
    // comparisons.
    if (text.startsWith(QChar::ByteOrderMark))
        text.remove(0, 1);
    return text;
}

}
