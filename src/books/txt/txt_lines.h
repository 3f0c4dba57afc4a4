// The lines of a plain text, without a copy of it.
#pragma once

#include "books/txt/txt_headings.h"

namespace reader {

// The ranges hold no line break.
TextRange firstLine(const QString& text);
TextRange nextLine(const QString& text, TextRange line);
// The line without blanks at its ends.
QStringView lineAt(const QString& text, TextRange line);

// How wide the line is in Chinese characters: blanks don't count, and Latin letters are narrow.
double headingWidth(QStringView line);

// The words by which a heading is known where it comes again: without blanks, dots and the page that it stands on.
QString nameOfHeading(QStringView line);

}
