// Finds the lines of a plain-text novel that are its chapters' headings, when no rule tells them.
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

// When so many headings count up, it is no chance.
constexpr qsizetype kManyHeadings = 8;

QList<TextRange> findTxtHeadings(const QString& text);

}
