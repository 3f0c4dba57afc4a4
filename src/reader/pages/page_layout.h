// Breaks the paragraphs of a chapter into the lines of its pages.
#pragma once

#include "reader/pages/page_style.h"

#include <QTextLayout>

namespace reader {

using TextColumn = QList<ReaderLine>;

namespace ReaderUtils {

// The columns of the chapter in reading order. Any thread.
QList<TextColumn> paginate(const QList<ReaderLine>& paragraphs, const PageStyle& style, const QSizeF& column);

}

// The spacing behind the characters of a span.
QTextLayout::FormatRange spaced(const TextSpan& span, double spacing);
// The same for what Chinese punctuation has too much of; `stretched` characters have `step` more behind them.
QList<QTextLayout::FormatRange> punctuationSpacing(
    const QString& text, const ScopeStyle& style, const QList<TextSpan>& stretched = {}, double step = 0);

// The parts of a line that are quoted speech, in units of its text.
QList<TextSpan> talksOfLine(const ReaderLine& line);

}
