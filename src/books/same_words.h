// Finds a place again after the text around it has changed.
#pragma once

#include <QString>

namespace reader {

// Where the words that stood at `place` in the old text begin in the new one. Of those that have gone, the first ones behind
// them count; among repeated ones, those nearest to the old count.
qint64 placeOfWords(const QString& before, qint64 place, const QString& now);

}
