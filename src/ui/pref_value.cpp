/*
 * Lets a view follow one stored preference. setKey subscribes to the box for that key and tells
 * the view at once, and each later change leads to changed() again, upon which value() reads the
 * box afresh: no value is kept here.
 */
#include "ui/pref_value.h"

#include "settings/prefs.h"

namespace reader {

void PrefValue::setKey(const QString& key)
{
    m_key = key;
    m_changes = key.isEmpty() ? Subscription() : Prefs::box().onChange(key, [this](const Box::Change&) { emit changed(); });
    emit changed();
}

QVariant PrefValue::value() const
{
    // A null in the box counts as nothing stored, like a missing entry.
    const Json* stored = m_key.isEmpty() ? nullptr : Prefs::box().find(m_key);
    if (!stored || stored->is_null())
        return {};
    if (stored->is_boolean())
        return stored->get<bool>();
    // Asked before is_number(), which holds for integers too and would turn them into doubles.
    if (stored->is_number_integer())
        return stored->get<qint64>();
    if (stored->is_number())
        return stored->get<double>();
    return toText(*stored);
}

}
