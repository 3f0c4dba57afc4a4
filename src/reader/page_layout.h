// Breaks the paragraphs of a chapter into the lines of its pages.
#pragma once

#include "reader/page_style.h"

#include <QTextLayout>

namespace reader {

using TextColumn = QList<ReaderLine>;

namespace ReaderUtils {

// The columns of the chapter in reading order. Any thread.
QList<TextColumn> paginate(const QList<ReaderLine>& paragraphs, const PageStyle& style, const QSizeF& column);

}

// The spacing behind the characters of a span.
QTextLayout::FormatRange spaced(const TextSpan& span, double spacing);
// What Chinese punctuation needs less of it, on top of `added` behind every character.
QList<QTextLayout::FormatRange> punctuationSpacing(const QString& text, const ScopeStyle& style, double added = 0);

// The parts of a line that are quoted speech, in units of its text.
QList<TextSpan> talksOfLine(const ReaderLine& line);

}
