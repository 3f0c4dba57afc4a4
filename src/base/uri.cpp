/*
 * Takes an address apart from left to right: each step cuts its piece off the front of a view of
 * the rest, and the character left in front tells which part comes next. The authority is kept
 * whole, and host and port are cut out of it when asked for. Resolving puts the parts of a base
 * and a reference together and then removes the dot segments. A leading colon or a bad port throws
 * an Error, which parseX() turns into an empty address.
 */
#include "base/uri.h"

#include "base/task.h"

#include <algorithm>

namespace reader {

namespace {

bool isAscii(QChar c, char from, char to) { return c >= QLatin1Char(from) && c <= QLatin1Char(to); }
bool isDigit(QChar c) { return isAscii(c, '0', '9'); }
bool isLetter(QChar c) { return isAscii(c, 'a', 'z') || isAscii(c, 'A', 'Z'); }

// A colon behind anything else belongs to the path, as in "12:30.html".
qsizetype schemeLength(QStringView text)
{
    const qsizetype colon = text.indexOf(u':');
    if (colon <= 0 || !isLetter(text[0]))
        return 0;
    const bool valid = std::ranges::all_of(
        text.first(colon), [](QChar c) { return isLetter(c) || isDigit(c) || c == u'+' || c == u'-' || c == u'.'; });
    return valid ? colon : 0;
}

// Cuts the text before the first of the marks and returns what came before.
QStringView takeUntil(QStringView& text, QStringView marks)
{
    // Without a mark, the whole text is taken. The mark itself stays in front of the rest, where
    // parse() looks for it.
    const auto end = std::ranges::find_if(text, [marks](QChar c) { return marks.contains(c); });
    const QStringView taken = text.first(end - text.begin());
    text = text.sliced(taken.size());
    return taken;
}

// Views into the authority, which has to outlive them.
struct HostAndPort {
    QStringView host;
    QStringView port;
};

HostAndPort hostAndPort(QStringView authority)
{
    authority = authority.sliced(authority.lastIndexOf(u'@') + 1);
    // An address in brackets has colons of its own, so the search begins at the bracket:
    // "[::1]:8080" gives "[::1]" and "8080". Without a bracket indexOf() gives -1, which as a
    // start would mean the last character.
    const qsizetype colon = authority.indexOf(u':', std::max<qsizetype>(0, authority.indexOf(u']')));
    return colon < 0 ? HostAndPort {authority, {}} : HostAndPort {authority.first(colon), authority.sliced(colon + 1)};
}

QString withoutDotSegments(const QString& path)
{
    QStringList kept;
    const QStringList segments = path.split(u'/');
    for (qsizetype i = 0; i < segments.size(); ++i) {
        const QString& segment = segments[i];
        const bool last = i == segments.size() - 1;
        // The first, empty segment of "/a" stands for the leading slash and must stay: "/../a"
        // becomes "/a".
        if (segment == u".."_qs && kept.size() > (path.startsWith(u'/') ? 1 : 0))
            kept.removeLast();
        // A dot segment at the end leaves an empty one, so that "/a/b/.." becomes "/a/" and stays
        // a folder.
        if (segment != u"."_qs && segment != u".."_qs)
            kept += segment;
        else if (last)
            kept += QString();
    }
    return kept.join(u'/');
}

}

Uri Uri::parse(const QString& text)
{
    Uri uri;
    QStringView rest = text;
    if (rest.startsWith(u':'))
        throw Error(u"Invalid empty scheme: "_qs + text);
    if (const qsizetype length = schemeLength(rest); length > 0) {
        uri.scheme = rest.first(length).toString();
        rest = rest.sliced(length + 1);
    }
    if (rest.startsWith(u"//")) {
        rest = rest.sliced(2);
        uri.authority = takeUntil(rest, u"/?#").toString();
        const QStringView port = hostAndPort(*uri.authority).port;
        if (!std::ranges::all_of(port, isDigit) || port.toLongLong() > 65535)
            throw Error(u"Invalid port: "_qs + text);
    }
    uri.path = takeUntil(rest, u"?#").toString();
    // The question mark is taken along and cut off here. A bare "?" gives an empty query, which
    // toString() writes again.
    if (rest.startsWith(u'?'))
        uri.query = takeUntil(rest, u"#").sliced(1).toString();
    if (rest.startsWith(u'#'))
        uri.fragment = rest.sliced(1).toString();
    return uri;
}

QString Uri::host() const { return authority ? hostAndPort(*authority).host.toString() : QString(); }

QString Uri::port() const
{
    const QString port = authority ? hostAndPort(*authority).port.toString() : QString();
    const QString usual = scheme.compare(u"https", Qt::CaseInsensitive) == 0 ? u"443"_qs
        : scheme.compare(u"http", Qt::CaseInsensitive) == 0                  ? u"80"_qs
                                                                             : QString();
    return port == usual ? QString() : port;
}

QString Uri::origin() const
{
    const bool web = scheme.compare(u"http", Qt::CaseInsensitive) == 0 || scheme.compare(u"https", Qt::CaseInsensitive) == 0;
    if (!web || host().isEmpty())
        return {};
    return (scheme + u"://"_qs + host()).toLower() + (port().isEmpty() ? QString() : u':' + port());
}

Uri Uri::resolve(const Uri& reference) const
{
    Uri result = reference;
    if (!reference.scheme.isEmpty() || reference.authority) {
        if (reference.scheme.isEmpty())
            result.scheme = scheme;
        result.path = withoutDotSegments(reference.path);
        return result;
    }
    result.scheme = scheme;
    result.authority = authority;
    // "#top" seen from "/a?x=1" keeps the query, "?y=2" replaces it.
    if (reference.path.isEmpty()) {
        result.path = path;
        if (!reference.query)
            result.query = query;
    } else if (reference.path.startsWith(u'/')) {
        result.path = withoutDotSegments(reference.path);
    } else {
        // From "/a/b.html", "../c" becomes "/a/../c" and then "/c". An authority without a path
        // needs the slash, or "c" would run into the host.
        const QString folder = authority && path.isEmpty() ? u"/"_qs : path.first(path.lastIndexOf(u'/') + 1);
        result.path = withoutDotSegments(folder + reference.path);
    }
    return result;
}

QString Uri::toString() const
{
    QString text = scheme.isEmpty() ? QString() : scheme + u':';
    if (authority)
        text += u"//"_qs + *authority;
    text += path;
    if (query)
        text += u'?' + *query;
    if (fragment)
        text += u'#' + *fragment;
    return text;
}

Uri UriExt::parseX(const QString& text)
{
    try {
        return Uri::parse(text);
    } catch (const Error&) {
        return {};
    }
}

}
