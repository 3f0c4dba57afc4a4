// Finds the lines of a plain-text novel that look like its chapters' headings, when no rule tells them.
#pragma once

#include <QList>
#include <QString>

namespace reader {

// Offsets count UTF-16 units; the end is excluded.
struct TextRange {
    qsizetype start = 0;
    qsizetype end = 0;

    qsizetype length() const { return end - start; }
};

// A heading's length in Chinese characters: blanks don't count, and Latin letters are narrow.
double headingWidth(QStringView text);

QList<TextRange> findTxtHeadings(const QString& text);

}
