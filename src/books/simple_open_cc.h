// Simplified to traditional Chinese and back, by words. A text keeps its length, on which places and marks count.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader::SimpleOpenCC {

// Loads the table of characters once. The conversions need it; afterwards any thread may call them.
Task<> init();
// As the preference `openCC` names it: "s2t", "tw2sp", ... The first text of a mode waits for its dictionaries, so this is
// for the pool. "none" and unknown ones change nothing.
QString convert(const QString& mode, const QString& text);
// The text as it may have been before the conversion.
QString convertBack(const QString& mode, const QString& text);
QString simplifiedToTraditional(const QString& text);
QString traditionalToSimplified(const QString& text);
// The same for texts that differ only in this, character by character. Without the table it changes nothing.
QString inOneScript(const QString& text);
// The same for straight and curly quotation marks, too.
QString comparable(const QString& text);

}
