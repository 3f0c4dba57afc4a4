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
    // Rules are full of words such as "home" or "server", which may be names in the local network.
    const bool isWord = !name.contains(u'.') && !name.contains(u':') && name != u"localhost";
    for (qsizetype at = 0; (at = text.indexOf(name, at, Qt::CaseInsensitive)) >= 0; ++at) {
        const QStringView before = QStringView(text).first(at), after = QStringView(text).sliced(at + name.size());
        const bool begins = before.isEmpty() || !(isPartOfName(before.back()) || (before.back() == u'.' && !orBelow));
        const bool ends
            = after.isEmpty() || !(isPartOfName(after[0]) || (after[0] == u'.' && after.size() > 1 && isPartOfName(after[1])));
        if (begins && ends && (!isWord || before.endsWith(u"//")))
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

bool SourceHosts::getsLogin(const QString& host) const
{
    const QString domain = hosts::registeredDomain(host);
    // What lies below "com.cn" belongs to others.
    return isNamed(m_text, domain, hosts::registeredDomain("x." + domain) == domain);
}

TextMap SourceHosts::headersFor(const QString& url, const TextMap& headers) const
{
    if (getsLogin(hosts::hostOf(url)))
        return headers;
    TextMap rest;
    for (const auto& [name, value] : headers) {
        // They travel without the blanks around them.
        const QString sent = name.trimmed().toLower();
        if (sent != u"authorization" && sent != u"cookie")
            rest[name] = value;
    }
    return rest;
}

bool SourceHosts::names(const QString& host) const { return isNamed(m_text, host, false); }

}
