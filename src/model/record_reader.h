// Reads the keys of one record in turn and knows at which it is, for readers that stop at a value of a wrong kind and
// keep what they have. An absent key and null leave the field as it is; what fails throws.
#pragma once

#include "base/json.h"

#include <QString>

namespace reader {

class RecordReader {
public:
    explicit RecordReader(const Json& map) : m_map(map) { }

    // The key that was read last, and so the one at which the reading failed.
    QString key() const { return QString::fromLatin1(m_key); }
    const Json& value(const char* key);

    // Fails for anything but a text.
    void text(const char* key, QString& field);
    void anyText(const char* key, QString& field);
    // Leaves the field as it is when the value is no whole number and no text of one.
    void integer(const char* key, qint64& field);
    // The same, but fails for such a value.
    void strictInteger(const char* key, qint64& field);
    // Fails for anything but a whole number, a text of one included.
    void exactInteger(const char* key, qint64& field);
    // On for true and the number 1, off for everything else.
    void flag(const char* key, bool& field);
    // Fails for anything but a truth value.
    void strictFlag(const char* key, bool& field);

private:
    const Json& m_map;
    const char* m_key = "";
};

// A text as it is, everything else as JSON writes it: 2, 2.0, true.
QString textFormOf(const Json& value);

}
