// Cuts the text of chapters into paragraphs for reading and into short pieces for speech.
// Lengths and offsets count UTF-16 units, and a cut may fall inside a surrogate pair: join the pieces before use.
#pragma once

#include "base/reg_exps.h"

#include <QStringList>

namespace reader {

// A stretch of a text, the separator behind it included; the end is excluded.
struct ParagraphRange {
    qsizetype start = 0;
    qsizetype end = 0;

    qsizetype length() const { return end - start; }
    bool operator==(const ParagraphRange&) const = default;
};

namespace StringExt {

// The text of a chapter without markup, one paragraph a line, and without the block that some sites append again.
QString pureContent(const QString& text);
// The lines of a text that is clean already, those that are very long cut between their sentences.
QStringList pureParagraphs(const QString& text);
// Trimmed, with one "\n" for every run of line breaks and tabs.
QString singleWrap(const QString& text);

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
