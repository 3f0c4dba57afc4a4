// Tells another edition of a novel from another novel: paragraphs from all over the text recur in the one, and not in the
// other. Blanks, line breaks and punctuation may differ. For pool threads.
#pragma once

#include <QStringList>

namespace reader::TextSamples {

// A dozen at most; none of a text without longer lines.
QStringList of(const QString& text);

// Most of them do.
bool recurIn(const QStringList& samples, const QString& text);

}
