// What searches in the tables compare: texts with straight quotation marks, as keyboards type them, and in one script.
#pragma once

#include <QByteArray>

#include <array>

namespace reader::store {

// Each character takes as much room as before, quotation marks less. Empty when nothing differs, which costs no copy.
QByteArray comparableText(QByteArrayView text);

// The simplified character for each UTF-16 unit. Until it is there, texts keep their script. It must stay for good: any thread
// may search.
void setSimplifiedCharacters(const std::array<char16_t, 0x10000>& characters);

}
