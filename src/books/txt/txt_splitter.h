// Cuts a plain-text novel into its chapters.
#pragma once

#include "base/regex.h"

#include <QList>

#include <optional>

namespace reader {

struct TxtChapter {
    QString title;
    // The text without its heading, in UTF-16 units; the end is excluded.
    qint64 start = 0;
    qint64 end = 0;
    QString content;
};

// `heading` is the rule that finds the headings. Without one, or when it finds none, the text's own look tells them.
// Chapters longer than `maxLength` are cut. There is always at least one chapter.
QList<TxtChapter> splitTxt(const QString& text, const std::optional<Regex>& heading, qint64 maxLength);

// In characters that are no white space.
qint64 txtWordCount(const QString& text);

}
