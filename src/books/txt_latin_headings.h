// Headings of English books: "Chapter One", "PART II: The Return", "IV.", "Prologue".
#pragma once

#include "books/txt_headings.h"

namespace reader {

// In the order of the text, without those of a table of contents. None for texts in Chinese characters, nor where only a
// heading or two look like it.
QList<TextRange> latinHeadings(const QString& text);

}
