/*
 * Reads single keys of a JSON record into fields that already hold their defaults. Each method
 * notes its key before it touches the value, so after an exception `key()` still names the
 * culprit. The map and the key texts are held by reference and pointer and must outlive the
 * reader.
 */
#include "model/record_reader.h"

#include "base/task.h"
#include "model/json_fields.h"
#include "script/js_engine.h"

namespace reader {

const Json& RecordReader::value(const char* key)
{
    m_key = key;
    return at(m_map, key);
}

void RecordReader::text(const char* key, QString& field)
{
    m_key = key;
    field = jsonFields::text(m_map, key, field);
}

void RecordReader::anyText(const char* key, QString& field)
{
    const Json& value = this->value(key);
    // A number is welcome here and becomes its text, 2 becoming "2"; null must be caught first, or
    // it would be turned into text as well.
    if (!value.is_null())
        field = textFormOf(value);
}

void RecordReader::integer(const char* key, qint64& field)
{
    m_key = key;
    field = jsonFields::looseNumber(m_map, key, field);
}

void RecordReader::strictInteger(const char* key, qint64& field)
{
    const Json& value = this->value(key);
    if (value.is_null())
        return;
    const auto number = jsonFields::wholeNumber(value);
    if (!number)
        throw Error(QStringLiteral("\"%1\" holds no whole number").arg(this->key()));
    // Reached with a whole number in hand, so a failure leaves the field untouched.
    field = *number;
}

void RecordReader::exactInteger(const char* key, qint64& field)
{
    m_key = key;
    field = jsonFields::number(m_map, key, field);
}

void RecordReader::flag(const char* key, bool& field)
{
    // `looseFlag` takes no fallback and reads a missing key as off; this test keeps the field's
    // own value instead.
    if (!value(key).is_null())
        field = jsonFields::looseFlag(m_map, key);
}

void RecordReader::strictFlag(const char* key, bool& field)
{
    m_key = key;
    field = jsonFields::flag(m_map, key, field);
}

QString textFormOf(const Json& value) { return value.is_structured() ? toText(value) : valueText(value); }

}
