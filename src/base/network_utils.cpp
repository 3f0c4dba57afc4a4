/*
 * Cuts addresses down to their base or host and resolves links against a base. Text that can't be
 * parsed doesn't fail the caller: it comes back much as it was given, with a warning where a link
 * was to be resolved.
 */
#include "base/network_utils.h"

#include "base/regex.h"
#include "base/string_ext.h"
#include "base/task.h"

#include <QDebug>

namespace reader::NetworkUtils {

std::optional<QString> getBaseUrl(const QString& url)
{
    const bool web = url.startsWith(u"http://"_qs, Qt::CaseInsensitive) || url.startsWith(u"https://"_qs, Qt::CaseInsensitive);
    if (!web || url.size() < 10)
        return {};
    const qsizetype slash = url.indexOf(u'/', 9);
    return slash < 0 ? url : url.first(slash);
}

QString getSubDomain(const QString& url)
{
    const QString base = getBaseUrl(url).value_or(url);
    try {
        return Uri::parse(base).host();
    } catch (const Error&) {
        return base;
    }
}

QString getAbsoluteURL(const QString& base, const QString& relative, bool decode)
{
    if (base.isEmpty())
        return StringExt::trim(relative);
    // Stays empty when the base can't be parsed; the link is then only trimmed.
    std::optional<Uri> uri;
    try {
        uri = Uri::parse(base.section(u',', 0, 0));
    } catch (const Error& error) {
        qWarning().noquote() << u"Error parsing URL: "_qs + error.message();
    }
    const QString absolute = getAbsoluteURLFromUri(uri, relative);
    return decode ? StringExt::urlDecoded(absolute) : absolute;
}

QString getAbsoluteURLFromUri(const std::optional<Uri>& base, const QString& relative)
{
    const QString link = StringExt::trim(relative);
    if (!base)
        return link;

    // A rule may add options to a link, as in /c/1,{"method":"POST"}. They are no part of the address.
    static const Regex options(u"\\s*,\\s*(?=\\{)"_qs);
    const std::optional<Regex::Match> tail = options.match(link);
    const qsizetype length = tail ? tail->start() : link.size();

    // The failure is kept for later, as data: and javascript links are settled without a parsed
    // address.
    std::optional<Uri> uri;
    QString problem;
    try {
        uri = Uri::parse(link.first(length));
    } catch (const Error& error) {
        problem = error.message();
    }
    if ((uri && uri->isAbsolute()) || link.startsWith(u"data:"_qs))
        return link;
    if (link.startsWith(u"javascript"_qs))
        return {};
    if (!uri) {
        qWarning().noquote() << u"Error resolving URL: "_qs + problem;
        return link;
    }
    // For /c/1,{"method":"POST"} the length is 4: only /c/1 is resolved, and the options are put
    // back unchanged.
    return base->resolve(*uri).toString() + link.sliced(length);
}

}
