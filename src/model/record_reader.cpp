#include "model/record_reader.h"

#include "base/task.h"
#include "model/json_fields.h"

#include <cmath>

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
    if (value(key).is_null())
        return;
    // A whole number is the same whatever the fallback.
    field = jsonFields::looseNumber(m_map, key, 0);
    if (field != jsonFields::looseNumber(m_map, key, 1))
        throw Error(QStringLiteral("\"%1\" holds no whole number").arg(this->key()));
}

void RecordReader::exactInteger(const char* key, qint64& field)
{
    m_key = key;
    field = jsonFields::number(m_map, key, field);
}

void RecordReader::flag(const char* key, bool& field)
{
    if (!value(key).is_null())
        field = jsonFields::looseFlag(m_map, key);
}

void RecordReader::strictFlag(const char* key, bool& field)
{
    m_key = key;
    field = jsonFields::flag(m_map, key, field);
}

QString textFormOf(const Json& value)
{
    if (value.is_string())
        return *textOf(value);
    if (!value.is_number_float())
        return toText(value);
    const double number = value.get<double>();
    const QString text = scriptNumber(number);
    return std::trunc(number) == number && std::fabs(number) < 1e21 ? text + ".0" : text;
}

}
