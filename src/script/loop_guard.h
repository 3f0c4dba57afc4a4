// Ends `while` loops that never would.
#pragma once

#include <QString>

namespace reader {

// The code with each `while (condition) {` whose condition calls nothing made to stop before its 10,000th pass, or at
// the first pass that begins 30 s after the loop did. A loop stays one statement.
QString guardLoops(const QString& code);

}
