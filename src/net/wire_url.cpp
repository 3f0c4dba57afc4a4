/*
 * Splits an address around its host, which needs another encoding than the rest: wireUrl() turns a
 * host beyond ASCII into its ACE form and has escaped() encode the other parts byte by byte.
 * wholeUrl() is a separate step that wireUrl() doesn't call.
 */
#include "net/wire_url.h"

#include "base/regex.h"

#include <QUrl>

namespace reader {

namespace {

// The percent sign passes, which keeps existing escapes whole. A space becomes %20, and é, two
// bytes in UTF-8, becomes %C3%A9.
QByteArray escaped(const QString& text)
{
    static constexpr char kHex[] = "0123456789ABCDEF";
    QByteArray result;
    for (const char c : text.toUtf8()) {
        const auto byte = uchar(c);
        if (byte > 0x20 && byte < 0x7F && !std::strchr("\"<>\\^`{|}", c))
            result += c;
        else
            result.append('%').append(kHex[byte >> 4]).append(kHex[byte & 15]);
    }
    return result;
}

}

QString wholeUrl(const QString& url)
{
    // Another address may stand in the query.
    static const Regex scheme(u"^\\s*[\\w+.-]+://"_qs);
    if (scheme.hasMatch(url))
        return url;
    const QString text = url.trimmed();
    return (text.startsWith(u"//") ? u"http:"_qs : u"http://"_qs) + text;
}

QByteArray wireUrl(const QString& url)
{
    const QString text = url.trimmed().section(u'#', 0, 0);
    const qsizetype separator = text.indexOf(u"://");
    if (separator < 0)
        return escaped(text);

    const qsizetype start = separator + 3;
    qsizetype end = start;
    while (end < text.size() && text[end] != u'/' && text[end] != u'?' && text[end] != u'\\')
        ++end;
    const QString authority = text.sliced(start, end - start);
    const qsizetype hostStart = authority.lastIndexOf(u'@') + 1;
    qsizetype hostEnd = authority.lastIndexOf(u':');
    // A colon before the host belongs to the login, and one within [::1] to the host itself:
    // neither starts a port. In me@host:80 the host goes from 3 to 7.
    if (hostEnd < hostStart || authority.endsWith(u']'))
        hostEnd = authority.size();
    const QString host = authority.sliced(hostStart, hostEnd - hostStart);
    const bool ascii = std::all_of(host.begin(), host.end(), [](QChar c) { return c < u'\x80'; });
    return escaped(text.first(start) + authority.first(hostStart)) + (ascii ? escaped(host) : QUrl::toAce(host))
        + escaped(authority.sliced(hostEnd)) + escaped(text.sliced(end));
}

}
