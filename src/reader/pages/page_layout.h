// Breaks the paragraphs of a chapter into the lines of its pages.
#pragma once

#include "reader/pages/page_style.h"

namespace reader {

using TextColumn = QList<ReaderLine>;

namespace ReaderUtils {

// The columns of the chapter in reading order, from that place in its text on, and no more than `most`. Any thread.
QList<TextColumn> paginate(const QList<ReaderLine>& paragraphs, const PageStyle& style, const QSizeF& column, qint64 from = 0,
    qsizetype most = std::numeric_limits<qsizetype>::max());

}

// The parts of a line that are quoted speech, in units of its text.
QList<TextSpan> talksOfLine(const ReaderLine& line);

}
