/*
 * Asks the reader whether it has ended, which needs its full type.
 */
#include "reader/reader_part.h"

#include "reader/reader3rd_logic.h"

namespace reader {

bool ReaderPart::hasEnded() const { return m_reader.hasEnded(); }

}
