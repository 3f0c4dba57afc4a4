// Tells headings by their numbers: whatever stands round these, they count up from one chapter to the next.
#pragma once

#include "books/txt_headings.h"

namespace reader {

// The lines that were found, if most of them count up. Else the lines of one form that do, a chapter apart, with the volumes
// between them, if there are any.
QList<TextRange> countingHeadings(const QString& text, const QList<TextRange>& found);

}
