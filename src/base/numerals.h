// Numbers as people write them: "一百零八", "一〇八" and "108".
#pragma once

#include <QStringView>

namespace reader {

// All digits and units, for the class of a pattern.
extern const QString numerals;

// Of a digit its value, of a unit 10 for ten, 11 for a hundred and so on; -1 for all that is no numeral.
int numeral(QChar sign);

// The value of a text that consists of numerals. Whole, however many there are.
double numberOf(QStringView text);

}
