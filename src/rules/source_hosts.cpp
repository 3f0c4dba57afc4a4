#include "rules/source_hosts.h"

#include "net/hosts.h"

#include <QUrl>

namespace reader {

namespace {

void addTexts(const Json& json, QString& all)
{
    if (json.is_string())
        all += textOf(json).value_or(QString()) + '\n';
    for (const Json& item : json.is_structured() ? json : Json::array())
        addTexts(item, all);
}

bool isPartOfName(QChar c) { return c.isLetterOrNumber() || c == u'-'; }

// Not as a part of another name: "site.com" is neither in "mysite.com" nor in "site.com.cn".
bool contains(const QString& text, const QString& name, bool orBelow)
{
    for (qsizetype at = 0; (at = text.indexOf(name, at, Qt::CaseInsensitive)) >= 0; ++at) {
        const QStringView before = QStringView(text).first(at), after = QStringView(text).sliced(at + name.size());
        const bool begins = before.isEmpty() || !(isPartOfName(before.back()) || (before.back() == u'.' && !orBelow));
        const bool ends
            = after.isEmpty() || !(isPartOfName(after[0]) || (after[0] == u'.' && after.size() > 1 && isPartOfName(after[1])));
        if (begins && ends)
            return true;
    }
    return false;
}

// Both as people write it and as it travels.
bool isNamed(const QString& text, const QString& name, bool orBelow)
{
    const QString readable = QUrl::fromAce(name.toLatin1(), QUrl::IgnoreIDNWhitelist);
    return !name.isEmpty() && (contains(text, name, orBelow) || (readable != name && contains(text, readable, orBelow)));
}

}

SourceHosts::SourceHosts(const BaseSource* source)
{
    if (source)
        addTexts(source->toJson(), m_text);
}

bool SourceHosts::getsLogin(const QString& host) const { return isNamed(m_text, hosts::registeredDomain(host), true); }

TextMap SourceHosts::headersFor(const QString& url, const TextMap& headers) const
{
    if (getsLogin(hosts::hostOf(url)))
        return headers;
    TextMap rest;
    for (const auto& [name, value] : headers) {
        if (name.compare(u"authorization", Qt::CaseInsensitive) != 0 && name.compare(u"cookie", Qt::CaseInsensitive) != 0)
            rest[name] = value;
    }
    return rest;
}

bool SourceHosts::names(const QString& host) const { return isNamed(m_text, host, false); }

}
