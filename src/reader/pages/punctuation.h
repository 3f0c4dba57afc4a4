// Chinese punctuation as printers set it: half of each mark is blank. Where marks meet, one such half is enough, and at either
// end of a line none is needed.
//
// Fonts differ in how wide their marks are, and on which side they are blank. Many draw curly quotes as wide as a Chinese
// character; between Latin letters these leave gaps, which are closed too.
#pragma once

#include <QFont>
#include <QList>
#include <QString>

#include <array>

namespace reader {

// The marks of one font. All widths are in widths of a character.
class Punctuation {
public:
    // A font whose marks have no blanks.
    Punctuation() = default;
    bool operator==(const Punctuation&) const = default;
    // On the interface thread.
    static Punctuation of(const QFont& font);
    // For two fonts that share a line: takes only what is blank in both.
    Punctuation with(const Punctuation& other) const;

    // A text of the same length and width, to find where lines may break. Brackets stand in place of quotes: the line breaker
    // takes quotes for either end of a quotation, and would break neither before nor behind them.
    QString breakable(const QString& text) const;

    struct Gap {
        // Behind this unit.
        int index;
        // How much of the mark's blank isn't needed there.
        double surplus;
        // What a full line may take away besides.
        double spare;
    };
    QList<Gap> gaps(const QString& text) const;
    // What is blank before a character that begins a line, and behind one that ends it.
    double lead(const QString& text, qsizetype index) const;
    double trail(const QString& text, qsizetype index) const;

    // Chinese characters, and marks that stand among them.
    static bool isChinese(const QString& text, qsizetype index);
    // A mark that can't begin a line.
    static bool isClosing(const QString& text, qsizetype index);
    // In Chinese text, no line may end before this unit.
    static bool isBound(const QString& text, qsizetype index);
    // How many units from there on are Chinese characters and marks of the same width.
    int wideRun(const QString& text, qsizetype start) const;

private:
    struct Mark {
        float before = 0;
        float after = 0;

        bool operator==(const Mark&) const = default;
    };

    // One for each code that marks have.
    std::array<Mark, 127> m_marks;
    bool m_hasWideQuotes = false;
};

}
