// Breaks the paragraphs of a chapter into the lines of its pages.
#pragma once

#include "reader/pages/page_style.h"

namespace reader {

using TextColumn = QList<ReaderLine>;

namespace ReaderUtils {

// The columns of the chapter in reading order. Any thread.
QList<TextColumn> paginate(const QList<ReaderLine>& paragraphs, const PageStyle& style, const QSizeF& column);

}

// The parts of a line that are quoted speech, in units of its text.
QList<TextSpan> talksOfLine(const ReaderLine& line);

}
