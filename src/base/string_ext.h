// What texts can do beyond QString: compare as versions, complete links, shorten, mark words, come apart into paragraphs and into
// short pieces for speech.
// Lengths and offsets count UTF-16 units unless said otherwise.
#pragma once

#include "base/reg_exps.h"

#include <QList>
#include <QStringList>

#include <utility>

namespace reader {

// A stretch of a text, the separator behind it included; the end is excluded.
struct ParagraphRange {
    qsizetype start = 0;
    qsizetype end = 0;

    qsizetype length() const { return end - start; }
    bool operator==(const ParagraphRange&) const = default;
};

namespace StringExt {

// Without white space at both ends; the byte-order mark counts as white space.
QString trim(const QString& text);

// -1, 0 or 1. Not an order to sort by: "1.01" and "1.1" are each above the other.
// Throws an Error when a part is no number.
int compareVersion(const QString& text, const QString& other);

// How alike two texts are, from 0 to 1.
double matchScore(const QString& text, const QString& other);
// The same in whole per cent.
int similar(const QString& text, const QString& other);
int levenshteinDistance(const QString& text, const QString& other);
QString findLongestCommonPrefix(const QString& text, const QString& other);

// Scheme, host and port of a link, or nothing.
QString baseUrl(const QString& link);
// A link found on a page as an absolute one.
QString completeLink(const QString& link, const QString& base);
// The text itself when an escape is malformed or no UTF-8.
QString urlDecoded(const QString& text);
QString uriRemoveTrailingSlash(const QString& text);
// The form in which links are stored and compared.
QString persistURL(const QString& link);

// On one line, cut to so many characters as people count them.
QString ellipsis(const QString& text, int length);
// The first few lines of a message, and how many more there are.
QString firstLines(const QStringList& lines);
QString safeSubstring(const QString& text, int count);
QString md5Code(const QString& text);
QString firstLetterCapitalized(const QString& text);
// Trimmed, with "_" for every run of what is neither letter nor digit.
QString clean(const QString& text);
// "Ahab's" for "Ahab’s", as keyboards type it.
QString withStraightMarks(QString text);
QString snakeToCamel(const QString& name);

// A stretch of a text, and whether it matched.
using Piece = std::pair<QString, bool>;
QList<Piece> splitTextWithPattern(const QString& text, const Regex& pattern);
QList<Piece> splitTextWithHighlightWords(const QString& text, const QStringList& words);

// The text of a chapter without markup, one paragraph a line, and without the block that some sites append again.
QString pureContent(const QString& text);
// The same for texts from files, where nothing is appended: verses and letters may begin again.
QString wholeContent(const QString& text);
// The lines of a text that is clean already, those that are very long cut between their sentences.
QStringList pureParagraphs(const QString& text);
// Trimmed, with one "\n" for every run of line breaks and tabs.
QString singleWrap(const QString& text);

// A cut may fall inside a surrogate pair: join the pieces before use.
QList<ParagraphRange> splitIntoParagraphs(
    const QString& text, bool splitLong, bool mergeShort = false, const Regex& pattern = RegExps::newline());
// The pieces with the separators that end them.
QStringList splitByRegExp(const QString& text, const Regex& pattern);

// Each with its closing marks and the blanks behind it.
QList<ParagraphRange> splitIntoSentences(const QString& text);
QStringList splitIntoFragments(const QString& text);
QStringList mergeByLength(const QStringList& texts, qsizetype maximum);
QStringList splitByLength(const QString& text, qsizetype maximum);

}

}
