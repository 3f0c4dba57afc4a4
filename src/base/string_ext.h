// What texts can do beyond QString: compare as versions, complete links, shorten, mark words.
// Lengths count UTF-16 units unless said otherwise.
#pragma once

#include "base/regex.h"

#include <QList>
#include <QString>

#include <utility>

namespace reader::StringExt {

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
QString snakeToCamel(const QString& name);

// A stretch of a text, and whether it matched.
using Piece = std::pair<QString, bool>;
QList<Piece> splitTextWithPattern(const QString& text, const Regex& pattern);
QList<Piece> splitTextWithHighlightWords(const QString& text, const QStringList& words);

}
