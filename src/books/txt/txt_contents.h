// The table of contents that some plain-text novels begin with.
#pragma once

#include "books/txt/txt_headings.h"

namespace reader {

struct TxtContents {
    // Where the table stands; empty without one.
    TextRange table;
    // The lines further down that the table names.
    QList<TextRange> headings;
};

TxtContents findTxtContents(const QString& text);

}
