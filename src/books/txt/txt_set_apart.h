// Headings often stand apart from the paragraphs: behind no indent, or alone between blank lines.
#pragma once

#include "books/txt/txt_headings.h"

namespace reader {

// All lines that stand apart, if they are few.
QList<TextRange> linesSetApart(const QString& text);

// Those of the lines that read like a title without a number, with a chapter below them.
QList<TextRange> titlesAmong(const QString& text, const QList<TextRange>& lines);

}
