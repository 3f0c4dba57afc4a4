// Chinese punctuation as printers set it: half of each mark is blank, and where two marks meet one blank is enough.
//
// This is for fonts that draw curly quotes as wide as a Chinese character; between Latin letters they then leave gaps, which
// are closed too.
#pragma once

#include <QList>
#include <QString>

namespace reader::Punctuation {

// A text of the same length for measuring lines. Narrow marks stand where a wide one loses its blank half, and brackets in
// place of quotes: the line breaker takes quotes for either end of a quotation and would break neither before nor behind them.
QString measured(const QString& text);

struct Surplus {
    // Behind this unit.
    int index;
    // In widths of a character.
    double width;
};
QList<Surplus> surplus(const QString& text);

// Chinese characters, and marks that stand among them.
bool isChinese(const QString& text, qsizetype index);

}
