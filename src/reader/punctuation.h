// Chinese punctuation as printers set it: half of each mark is blank, and where two marks meet one blank is enough.
#pragma once

#include <QList>
#include <QString>

namespace reader::Punctuation {

// The text as the line breaker shall see it, of the same length. It takes curly quotes for either end of a quotation, and
// would break neither before nor behind them.
QString breakable(QString text);

struct Gap {
    // Behind this unit.
    int index;
    // So many characters' widths are taken away.
    double width;
};
// `wideQuotes` says whether the font draws curly quotes as wide as a Chinese character.
QList<Gap> surplus(const QString& text, bool wideQuotes);

}
