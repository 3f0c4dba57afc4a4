#include "base/secrets.h"

#include "base/regex.h"
#include "base/rule_text.h"

namespace reader {

namespace {

using Secrets::Secret;

// Most texts hold nothing of the kind. The patterns are made for the first one that may: the journal begins before the first
// view.
bool mayHoldAny(const QString& text)
{
    static constexpr QStringView words[] {u"cookie", u"auth", u"passw", u"pwd", u"secret", u"token", u"tocken", u"credential",
        u"signature", u"session", u"sid", u"key", u"@"};
    return std::ranges::any_of(words, [&](QStringView word) { return text.contains(word, Qt::CaseInsensitive); });
}

// A login in an address.
const QString kAddress = QStringLiteral("://([^\\s/?#:@\"'<>]+):([^\\s/?#@\"'<>]+)@");

using Patterns = std::vector<Regex>;

const QString kLogins = QStringLiteral("[\\w-]*cookies?|[\\w-]*authorization");
const QString kUsual = kLogins
    + QStringLiteral("|[\\w-]*(?:passw(?:or)?d|pwd|secret|toc?ken|credentials?|signature|session[-_]?id"
                     "|(?:api|app|access|secret|private|subscription)[-_]?key)|key");

// Ways to write a name (group 1) and its value (group 2).
Patterns patternsFor(const QString& names)
{
    Patterns patterns;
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
        patterns.emplace_back(QString::fromLatin1(form).arg(names), Regex::IgnoreCase);
    patterns.emplace_back(kAddress);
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
    QString result = text;
    for (const Regex& pair : patterns) {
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

// Behind an address, as an object or a text that holds one. All of it may stand in another text.
const Regex& headers()
{
    static const Regex headers = [] {
        const QString quoted = QStringLiteral(R"re((\\*["'])(?:(?!(?<!\\)\1)[^])*\1)re");
        return Regex(QStringLiteral(R"re(headers\\*["']?\s*:\s*\\*["']?\{(?:%1|[^{}"'\\]|\\[^"'\\])*\})re").arg(quoted),
            Regex::IgnoreCase);
    }();
    return headers;
}

// The text of a record's field. Only where the user's own logins stand: rules and scripts are full of words like theirs.
QString withoutLogins(const std::string& field, const QString& text, bool isVoice, QList<Secret>& found)
{
    // An account at a feed's site.
    if ((field == "userid" || field == "usertocken") && !text.isEmpty()) {
        found.append({QString::fromStdString(field), text});
        return {};
    }
    const bool isOwn = field == "header" || (isVoice && (field == "url" || field == "jsLib"));
    if (!(isOwn || field.ends_with("Url")) || !mayHoldAny(text))
        return text;
    static const Patterns all = patternsFor(kUsual + QStringLiteral("|sid|session|auth")), logins = patternsFor(kLogins),
                          address {Regex(kAddress)};
    // Sites sign their requests by scripts, with keys of their own. Those of a voice are its owner's.
    const auto script = kJsMatcher().match(text);
    const Patterns& own = script && script->start() == 0 && !isVoice ? logins : all;
    if (isOwn)
        return replaced(text, own, {}, &found);
    const QString rest = replaced(text, address, {}, &found);
    // This one may be a script that signs in.
    if (field == "loginUrl")
        return rest;
    return headers().replace(rest, [&](const Regex::Match& match) { return replaced(match.text(), own, {}, &found); });
}

void empty(Json& json, QList<Secret>& found)
{
    if (json.is_array()) {
        for (Json& record : json)
            empty(record, found);
    }
    if (!json.is_object())
        return;
    if (json.contains("book"))
        return empty(json["book"], found);
    const bool isVoice = json.contains("url");
    for (auto& [field, value] : json.items()) {
        const qsizetype before = found.size();
        const QString text = textOf(value).value_or(QString());
        // Books bring their source along.
        auto source = field == "bookSource" ? parseJson(text) : std::nullopt;
        if (source)
            empty(*source, found);
        const QString rest = source ? toText(*source) : withoutLogins(field, text, isVoice, found);
        if (found.size() > before)
            value = rest;
    }
}

}

QList<Secret> Secrets::in(const Json& record)
{
    QList<Secret> found;
    Json copy = record;
    empty(copy, found);
    return found;
}

Json Secrets::without(Json record)
{
    QList<Secret> found;
    empty(record, found);
    return record;
}

QString Secrets::forJournal(const QString& message)
{
    QString line = message;
    if (mayHoldAny(line)) {
        static const Patterns all = patternsFor(kUsual);
        line = replaced(line, all, QStringLiteral("…"));
    }
    if (!line.contains(u"://") && !line.contains(u"%3A%2F%2F", Qt::CaseInsensitive))
        return line;
    // Also as a part of another address.
    static const Regex address(
        QStringLiteral("\\b((?:https?|wss?|ftps?)(?:://|%3A%2F%2F))(?:[^\\s/@\"'<>]*@)?([^\\s/?#%\"'<>,;)\\]]*)[^\\s\"'<>]*"),
        Regex::IgnoreCase);
    return address.replace(line, [](const Regex::Match& match) {
        const QString server = match.text(1) + match.text(2);
        return server.size() + 1 < match.length() ? server + u"/…"_qs : server;
    });
}

}
