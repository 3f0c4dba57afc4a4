/*
 * Compares, joins, decodes, shortens and splits texts without changing those of the caller; the
 * only state kept between calls is compiled patterns. Links are completed and reduced to their
 * origin with the help of the address parser, and decoded before they are stored. Likeness of two
 * texts rests on their edit distance, from which a score and a percentage are derived. Bad input
 * is met in two ways: decoding gives the text back as it came, while a version piece that isn't a
 * number throws Error.
 */
#include "base/string_ext.h"

#include "base/reg_exps.h"
#include "base/task.h"
#include "base/uri.h"

#include <QCryptographicHash>
#include <QStringDecoder>
#include <QTextBoundaryFinder>

#include <algorithm>
#include <numeric>

namespace reader {

namespace {

// The byte order mark isn't a space to Qt, so it is named here.
bool isBlank(QChar c) { return c.isSpace() || c == u'\ufeff'; }

qint64 versionNumber(const QString& piece)
{
    bool valid = false;
    const qint64 number = piece.toLongLong(&valid);
    if (!valid)
        throw Error(u"Invalid version number: "_qs + piece);
    return number;
}

int hexValue(QChar c)
{
    const int digit = QStringView(u"0123456789abcdef").indexOf(c.toLower());
    return c.unicode() < 128 ? digit : -1;
}

// The bytes of the escapes that follow each other from here on, or none when one is malformed.
std::optional<QByteArray> takeEscapes(const QString& text, qsizetype& position)
{
    QByteArray bytes;
    for (; position < text.size() && text[position] == u'%'; position += 3) {
        // A missing digit makes `high` negative, and then the second one isn't read: "%4" at the
        // end of a text is malformed, not an access beyond it. "%E4" gives 14 * 16 + 4 = 228.
        const int high = position + 2 < text.size() ? hexValue(text[position + 1]) : -1;
        const int low = high >= 0 ? hexValue(text[position + 2]) : -1;
        if (low < 0)
            return {};
        bytes += char(high * 16 + low);
    }
    return bytes;
}

// The path's last name has an ending such as ".html".
bool endsInFileName(const QString& address)
{
    QString path = UriExt::parseX(address).path;
    while (path.endsWith(u'/'))
        path.chop(1);
    // Above 0, not from 0 on: a name that merely begins with a dot, such as ".config", has no
    // ending.
    return path.sliced(path.lastIndexOf(u'/') + 1).lastIndexOf(u'.') > 0;
}

}

// One unit replaces one unit, so positions found in the result also fit the original.
QString StringExt::withStraightMarks(QString text)
{
    const auto isCurly = [](QChar unit) { return unit >= u'\u2018' && unit <= u'\u201F'; };
    // Most texts have no such marks, and stay shared.
    if (std::any_of(text.cbegin(), text.cend(), isCurly)) {
        for (QChar& unit : text)
            unit = !isCurly(unit) ? unit : unit < u'\u201C' ? u'\'' : u'"';
    }
    return text;
}

QString StringExt::trim(const QString& text)
{
    const auto first = std::ranges::find_if_not(text, isBlank);
    auto last = text.end();
    // In a text of blanks alone `first` is already the end, and the result is empty.
    while (last != first && isBlank(last[-1]))
        --last;
    return text.sliced(first - text.begin(), last - first);
}

// Negative when `text` is the older one. Pieces are compared as numbers, so "1.10" is newer than
// "1.9". They are read only up to the first difference: a word behind it doesn't throw.
int StringExt::compareVersion(const QString& text, const QString& other)
{
    if (text == other)
        return 0;
    static const Regex separator(u"[.\\-_]"_qs);
    const auto pieces = [](const QString& version) {
        QStringList all = separator.split(version);
        all.removeAll(QString());
        return all;
    };
    const QStringList ours = pieces(text), theirs = pieces(other);
    for (qsizetype i = 0; i < std::min(ours.size(), theirs.size()); ++i) {
        const qint64 a = versionNumber(ours[i]), b = versionNumber(theirs[i]);
        if (a != b)
            return a < b ? -1 : 1;
    }
    // All shared pieces are equal, so the longer version is the newer: "1.2" comes before "1.2.1".
    return ours.size() < theirs.size() ? -1 : 1;
}

double StringExt::matchScore(const QString& text, const QString& other)
{
    const double length = double(text.size() + other.size());
    if (length == 0)
        return 1;
    // "abc" and "abd" differ by 1 in 6 characters together: 1 - 2 / 6, about 0.67. The cap keeps
    // the score from falling below 0 when the lengths differ much, as with "" and "abc", where 2 *
    // 3 exceeds 3.
    return 1 - std::min(length, 2.0 * levenshteinDistance(text, other)) / length;
}

int StringExt::similar(const QString& text, const QString& other) { return int(matchScore(text, other) * 100); }

int StringExt::levenshteinDistance(const QString& text, const QString& other)
{
    // One row of the table; `diagonal` is what the row above held to the left.
    std::vector<int> row(size_t(other.size()) + 1);
    // The row for an empty text: to reach the first i characters of `other` takes i insertions.
    std::iota(row.begin(), row.end(), 0);
    for (const QChar c : text) {
        // Takes the old value for the diagonal, then counts one more character of `text` to be
        // deleted.
        int diagonal = row[0]++;
        for (size_t i = 1; i < row.size(); ++i) {
            const int replaced = diagonal + (c != other[qsizetype(i) - 1]);
            // Kept before the next line overwrites it, as the following column needs it.
            diagonal = row[i];
            row[i] = std::min({replaced, row[i] + 1, row[i - 1] + 1});
        }
    }
    return row.back();
}

QString StringExt::findLongestCommonPrefix(const QString& text, const QString& other)
{
    return text.first(std::ranges::mismatch(text, other).in1 - text.begin());
}

QString StringExt::baseUrl(const QString& link) { return UriExt::parseX(link).origin(); }

// Empty links, links that begin with "http", and those whose base isn't a web address come back
// without being joined.
QString StringExt::completeLink(const QString& link, const QString& baseLink)
{
    QString base = baseLink;
    if (base.isEmpty())
        base = u"https://"_qs;
    else if (link.startsWith(u'/'))
        base = baseUrl(base);

    const QString target = link.startsWith(u"file://"_qs, Qt::CaseInsensitive) ? link.sliced(7) : link;
    if (target.isEmpty() || target.startsWith(u"http"_qs, Qt::CaseInsensitive) || !base.startsWith(u"http"_qs))
        return target;
    // Such a link names its own host and takes just the scheme from the base.
    if (target.startsWith(u"//"_qs))
        return UriExt::parseX(base).scheme + u':' + target;

    // What the base ends with and the link begins with is written once. That may be the host, but not the end of it:
    // "m.html" on "https://a.com" isn't on "https://a.co".
    const qsizetype path = base.indexOf(u'/', base.indexOf(u"//"_qs) + 2);
    const auto cutsHost = [&](qsizetype at) { return at > 0 && base[at - 1] != u'/' && (path < 0 || at < path); };
    qsizetype overlap = 0;
    while (overlap < base.size() && (cutsHost(overlap) || !target.startsWith(QStringView(base).sliced(overlap))))
        ++overlap;
    QString prefix = base.first(overlap);
    // Nothing is shared and the base doesn't end in a file name, so its origin takes its place. If
    // there is none, the base stays whole.
    if (overlap == base.size() && !endsInFileName(base)) {
        if (const QString origin = baseUrl(base); !origin.isEmpty())
            prefix = origin;
    }
    const bool joined = target.startsWith(u'/') || prefix.endsWith(u'/');
    return prefix + (joined ? QString() : u"/"_qs) + target;
}

QString StringExt::urlDecoded(const QString& text)
{
    QString result;
    for (qsizetype position = 0; position < text.size();) {
        if (text[position] != u'%') {
            result += text[position++];
            continue;
        }
        // A character may span several escapes, such as "%E4%B8%AD", so a whole run is gathered
        // before it is decoded. The call moves `position` behind the run.
        const std::optional<QByteArray> bytes = takeEscapes(text, position);
        if (!bytes)
            return text;
        // Stateless makes a sequence that breaks off at the end of the run an error instead of
        // something to be continued.
        QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless | QStringDecoder::Flag::ConvertInitialBom);
        const QString decoded = utf8(*bytes);
        if (utf8.hasError())
            return text;
        result += decoded;
    }
    return result;
}

QString StringExt::uriRemoveTrailingSlash(const QString& text) { return text.endsWith(u'/') ? text.chopped(1) : text; }

// Decoding comes first, so that a final "%2F" is removed like a plain slash.
QString StringExt::persistURL(const QString& link) { return uriRemoveTrailingSlash(urlDecoded(link)); }

QString StringExt::ellipsis(const QString& text, int length)
{
    static const Regex lineBreaks(u"[\\n\\r]+"_qs);
    return lineBreaks.replace(text.size() > length ? safeSubstring(text, length) + u"..."_qs : text, u" "_qs);
}

QString StringExt::firstLines(const QStringList& lines)
{
    constexpr qsizetype kNamed = 4;
    QStringList named = lines.mid(0, kNamed);
    // Six lines give the first four and "… +2".
    if (lines.size() > kNamed)
        named += u"… +"_qs + QString::number(lines.size() - kNamed);
    return named.join('\n');
}

// Counts what a reader sees as characters, so neither a surrogate pair nor a letter with its
// accents is cut apart. A count of 0 or less gives an empty text.
QString StringExt::safeSubstring(const QString& text, int count)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    qsizetype end = 0;
    for (int i = 0; i < count && end < text.size(); ++i)
        end = finder.toNextBoundary();
    return text.first(end);
}

QString StringExt::md5Code(const QString& text)
{
    return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex());
}

QString StringExt::firstLetterCapitalized(const QString& text) { return text.left(1).toUpper() + text.mid(1); }

QString StringExt::clean(const QString& text) { return RegExps::noLetters().replace(trim(text), u"_"_qs); }

QString StringExt::snakeToCamel(const QString& name)
{
    static const Regex letter(u"_([a-z])"_qs);
    // "book_name" becomes "bookName"; an underscore before a digit or a capital stays.
    return letter.replace(name, [](const Regex::Match& match) { return match.text(1).toUpper(); });
}

// Joined in order, the pieces give the text again. "abcb" split by "b" gives a, b, c, b, with both
// b marked as matches.
QList<StringExt::Piece> StringExt::splitTextWithPattern(const QString& text, const Regex& pattern)
{
    QList<Piece> pieces;
    qsizetype end = 0;
    for (const Regex::Match& match : pattern.matchAll(text)) {
        if (match.start() > end)
            pieces.append({text.sliced(end, match.start() - end), false});
        pieces.append({match.text(), true});
        end = match.end();
    }
    if (end < text.size())
        pieces.append({text.sliced(end), false});
    return pieces;
}

QList<StringExt::Piece> StringExt::splitTextWithHighlightWords(const QString& text, const QStringList& words)
{
    QStringList escaped;
    // Words are taken literally, so "c++" or "(1)" can't act as syntax. Where two words fit at the
    // same place, the one earlier in the list wins.
    for (const QString& word : words)
        escaped += Regex::escape(word);
    const Regex pattern(escaped.join(u'|'), Regex::IgnoreCase);
    return pattern.isValid() ? splitTextWithPattern(text, pattern) : QList<Piece> {{text, false}};
}

}
