// Tells another edition of a novel from another novel, and from a copy that lacks a part: paragraphs from all over the text recur
// in the one, and so does its end. Blanks, line breaks and punctuation may differ. For pool threads.
#pragma once

#include <QStringList>

namespace reader {

class TextSamples {
public:
    static TextSamples of(const QString& text);

    // Of a text without longer lines.
    bool isEmpty() const { return m_spread.isEmpty(); }
    bool recurIn(const QString& text) const;

private:
    // A dozen at most.
    QStringList m_spread;
    // The last lines that stand nowhere else in the text.
    QStringList m_end;
};

}
