/*
 * Guesses from a few characters what a text is, and keeps the shared patterns, each built on the
 * first call and then handed out by reference. The tests for XML and JSON trim the text and look
 * only at its two ends, so a yes doesn't mean that it parses. The one for JSONPath builds on the
 * XML test and on a count of unusual characters. The other functions rewrite a text or read a
 * digit from an address, and leave their input as it was.
 */
#include "base/rule_text.h"

#include "base/string_ext.h"

#include <QDebug>

namespace reader {

namespace {

constexpr qsizetype kLongestJsonPath = 128;
constexpr qsizetype kStrangeCharacters = 20;

bool isWrapped(const QString& text, QChar first, QChar last)
{
    return text.size() > 1 && text.startsWith(first) && text.endsWith(last);
}

bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }
bool isPlain(QChar c) { return isDigit(c) || (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); }

}

const Regex& kJsMatcher()
{
    static const Regex regex(u"<js>([\\w\\W]*?)</js>|@js:([\\w\\W]*)"_qs, Regex::IgnoreCase);
    return regex;
}

const Regex& kHtmlMatcher()
{
    static const Regex regex(u"<[^>]+>"_qs, Regex::IgnoreCase);
    return regex;
}

const Regex& kRegexNotJsonPath()
{
    static const Regex regex(u"[^$\\.'\"\\[\\]\\s()@!><=~,:?*a-zA-Z0-9_-]"_qs);
    return regex;
}

const Regex& AppPattern::xmlContentTypeRegex()
{
    static const Regex regex(u"(application|text)/\\w*\\+?xml.*"_qs);
    return regex;
}

const Regex& AnaRegExps::url()
{
    static const Regex regex(u"^(((ht|f)tps?)://)?[\\w-]+(\\.[\\w-]+)+([\\S.,@?^=%&:/~+#-]*[\\w@?^=%&/~+#-])?$"_qs);
    return regex;
}

bool StringExtensions::isXml(const QString& text) { return isWrapped(StringExt::trim(text), u'<', u'>'); }

bool StringExtensions::isJson(const QString& text)
{
    const QString trimmed = StringExt::trim(text);
    return isWrapped(trimmed, u'{', u'}') || isWrapped(trimmed, u'[', u']');
}

bool StringExtensions::maybeJsonPath(const QString& rule)
{
    // An empty rule passes, as nothing in it speaks against JSONPath; the check for it also keeps
    // rule[0] within the text.
    if (rule.size() > kLongestJsonPath || isXml(rule) || (!rule.isEmpty() && isDigit(rule[0])))
        return false;
    // Each match is one character, so this counts characters: 20 strange ones still pass, 21
    // don't.
    const qsizetype strange = kRegexNotJsonPath().matchAll(rule).size();
    if (strange <= kStrangeCharacters)
        return true;
    qInfo().noquote() << u"maybeJsonPath: %1, matches: %2"_qs.arg(rule, QString::number(strange));
    return false;
}

QString StringExtensions::escape(const QString& text)
{
    QString result;
    for (const QChar c : text) {
        // A line feed becomes "%0a", U+00E9 "%e9" and U+4E2D "%u4e2d". A character outside the
        // basic plane is two units, and each gets its own "%u".
        if (isPlain(c))
            result += c;
        else
            result += (c.unicode() > 255 ? u"%u"_qs : c.unicode() < 16 ? u"%0"_qs : u"%"_qs) + QString::number(c.unicode(), 16);
    }
    return result;
}

QString StringExtensions::removeBr(const QString& text)
{
    QString result;
    qsizetype done = 0;
    for (qsizetype tag; (tag = text.indexOf(QLatin1StringView("<br"), done)) >= 0;) {
        const qsizetype end = text.indexOf('>', tag);
        // A tag that is never closed stays in the text, with all that follows it.
        if (end < 0)
            break;
        result += QStringView(text).sliced(done, tag - done);
        result += '\n';
        done = end + 1;
    }
    result += QStringView(text).sliced(done);
    return result;
}

int StringExtensions::getSequenceNumber(const QString& address)
{
    static const Regex sequence(u"[_-](\\d)$"_qs, Regex::Multiline);
    const qsizetype dot = address.lastIndexOf(u'.');
    const QString name = dot > address.lastIndexOf(u'/') ? address.first(dot) : address;
    const std::optional<Regex::Match> match = sequence.match(name);
    return match ? match->text(1).toInt() : 0;
}

QString Uint8ListExtensions::toHexString(const QByteArray& bytes) { return QString::fromLatin1(bytes.toHex()); }

}
