#include "base/secrets.h"

#include "base/regex.h"

namespace reader {

namespace {

using Secrets::Secret;

// In scripts and rules only these are the user's own: sites sign their requests with keys of their own there.
const QString kLogins = QStringLiteral("[\\w-]*cookies?|[\\w-]*authorization");
const QString kAll = kLogins
    + QStringLiteral("|[\\w-]*(?:passw(?:or)?d|pwd|secret|toc?ken|credentials?|signature|session[-_]?id"
                     "|(?:api|app|access|secret|private|subscription)[-_]?key)|key");

// Ways to write a name (group 1) and its value (group 2).
struct Patterns {
    // Most texts hold none.
    Regex hint;
    std::vector<Regex> pairs;

    Patterns(const QString& names, const QString& hints) : hint(hints, Regex::IgnoreCase)
    {
        for (const char* form : {
                 // JSON, and the literals of scripts.
                 R"re(["']?\b(%1)["']?\s*[:=]\s*"((?:\\.|[^"\\])*)")re",
                 R"re(["']?\b(%1)["']?\s*[:=]\s*'((?:\\.|[^'\\])*)')re",
                 // JSON in a text of JSON.
                 R"re(\\"(%1)\\"\s*:\s*\\"((?:\\\\\\"|[^"\\])*)\\")re",
                 // Addresses and forms.
                 R"re((?:^|[?&"'])(%1)=([^&\s"'<>,;#{}]+))re",
                 // Headers.
                 R"re(\b(%1)\s*:\s*((?:Bearer |Basic |[\w.-]+=)[^\r\n"'\\{}]+))re",
             })
            pairs.emplace_back(QString::fromLatin1(form).arg(names), Regex::IgnoreCase);
        pairs.emplace_back(QStringLiteral("//([^\\s/:@\"'<>]+):([^\\s/@\"'<>]+)@"));
    }
};

const Patterns& logins()
{
    static const Patterns patterns(kLogins, QStringLiteral("cookie|authorization|//[^\\s/]+:[^\\s/]+@"));
    return patterns;
}

const Patterns& all()
{
    static const Patterns patterns(kAll,
        QStringLiteral("cookie|authorization|passw|pwd|secret|toc?ken|credential|signature|session|key|//[^\\s/]+:[^\\s/]+@"));
    return patterns;
}

bool isSecret(const QString& name, const QString& value)
{
    static const Regex longKey(QStringLiteral("^[\\w.+/=-]{16,}$"));
    if (value.isEmpty() || value.contains(u"{{") || value.contains(u"<js>") || value.startsWith(u'$') || value.startsWith(u'@'))
        return false;
    // A short "key" may be what somebody searches for.
    return name.compare(u"key", Qt::CaseInsensitive) != 0 || longKey.hasMatch(value);
}

QString replaced(const QString& text, const Patterns& patterns, const QString& mark, QList<Secret>* found = nullptr)
{
    if (!patterns.hint.hasMatch(text))
        return text;
    QString result = text;
    for (const Regex& pair : patterns.pairs) {
        result = pair.replace(result, [&](const Regex::Match& match) {
            const QString whole = match.text(), name = match.text(1), value = match.text(2);
            if (!isSecret(name, value))
                return whole;
            if (found)
                found->append({name, value});
            const qsizetype start = match.start(2) - match.start();
            return whole.first(start) + mark + whole.sliced(start + value.size());
        });
    }
    return result;
}

// What the user types goes into these.
bool isOwn(const std::string& field) { return field == "header" || field == "url" || field == "jsLib"; }

// An account at a feed's site.
bool isAccount(const std::string& field) { return field == "usertocken" || field == "userid"; }

void empty(Json& json, const Patterns& patterns, QList<Secret>& found)
{
    if (json.is_string()) {
        const QString text = *textOf(json);
        const qsizetype before = found.size();
        const QString rest = replaced(text, patterns, {}, &found);
        if (found.size() > before)
            json = rest;
    } else if (json.is_array()) {
        for (Json& entry : json)
            empty(entry, patterns, found);
    } else if (json.is_object()) {
        for (auto& [field, value] : json.items()) {
            const QString text = textOf(value).value_or(QString());
            // Books bring their source along.
            auto source = field == "bookSource" ? parseJson(text) : std::nullopt;
            if (isAccount(field) && !text.isEmpty()) {
                found.append({QString::fromStdString(field), text});
                value = "";
            } else if (source && source->is_object()) {
                const qsizetype before = found.size();
                empty(*source, patterns, found);
                if (found.size() > before)
                    value = toText(*source);
            } else {
                empty(value, isOwn(field) ? all() : patterns, found);
            }
        }
    }
}

}

QList<Secret> Secrets::in(const Json& record)
{
    QList<Secret> found;
    Json copy = record;
    empty(copy, logins(), found);
    return found;
}

Json Secrets::without(Json record)
{
    QList<Secret> found;
    empty(record, logins(), found);
    return record;
}

QString Secrets::forJournal(const QString& message)
{
    // Also as a part of another address.
    static const Regex address(
        QStringLiteral("\\b((?:https?|wss?|ftps?)(?:://|%3A%2F%2F))(?:[^\\s/@\"'<>]*@)?([^\\s/?#%\"'<>,;)\\]]*)[^\\s\"'<>]*"),
        Regex::IgnoreCase);
    const QString line = replaced(message, all(), QStringLiteral("…"));
    return address.replace(line, [](const Regex::Match& match) {
        const QString server = match.text(1) + match.text(2);
        return server.size() + 1 < match.length() ? server + u"/…"_qs : server;
    });
}

}
