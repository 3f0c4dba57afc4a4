// Reads the keys of records' JSON forms. The readers of the records differ on purpose: a file that one of them takes
// half of, another refuses.
#pragma once

#include "base/json.h"

namespace reader::jsonFields {

// Throws unless the value is an object.
const Json& object(const Json& json);

// The text; the fallback when the key is absent or null. Throws for every other kind.
QString text(const Json& map, const char* key, const QString& fallback = {});

// A whole number, or a text that holds one, such as " 12" or "0x1F"; none for everything else, 7.0 included.
std::optional<qint64> wholeNumber(const Json& value);
// The same of a key; the fallback instead of none.
qint64 looseNumber(const Json& map, const char* key, qint64 fallback = 0);
// True for `true` and for the number 1 only. An absent key is false.
bool looseFlag(const Json& map, const char* key);

// The value; the fallback when the key is absent or null. Throws for every other kind.
qint64 number(const Json& map, const char* key, qint64 fallback = 0);
bool flag(const Json& map, const char* key, bool fallback = false);

}
