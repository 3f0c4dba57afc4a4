/*
 * Mirrors the preferences into a property map that QML binds to. The constructor fills the map
 * from AnyPref and then follows the box, so a change from elsewhere in the program reaches the
 * bindings too. A write from QML goes the other way, through updateValue into the preference.
 * shown and stored convert at this border, because views deal in QColor and preferences in Color.
 */
#include "ui/prefs/qml_prefs.h"

#include "settings/prefs_network.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_action.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_status.h"
#include "settings/prefs_read_theme.h"

#include <QColor>
#include <QJSValue>

namespace reader {

namespace {

const AnyPref* find(const QString& key)
{
    const AnyPref* pref = AnyPref::find(key);
    if (!pref)
        qWarning().noquote() << "--> there is no preference" << key;
    return pref;
}

QVariant shown(const AnyPref& pref)
{
    const QVariant value = pref.value();
    if (value.metaType() == QMetaType::fromType<Color>())
        return QColor::fromRgba(value.value<Color>().toArgb());
    return value;
}

// What a view gives, as preferences take it.
QVariant stored(const QVariant& value)
{
    // A value from a script can arrive wrapped; it is unwrapped first, since a preference is given
    // plain variants.
    if (value.metaType() == QMetaType::fromType<QJSValue>())
        return value.value<QJSValue>().toVariant();
    if (value.typeId() == QMetaType::QColor)
        return QVariant::fromValue(Color::fromArgb(value.value<QColor>().rgba()));
    return value;
}

}

// Handing `this` to the base lets QML see the invokable methods of this class beside the map's
// properties.
QmlPrefs::QmlPrefs(QObject* parent) : QQmlPropertyMap(this, parent)
{
    QVariantHash values;
    for (const AnyPref* pref : AnyPref::all())
        values.insert(pref->key(), shown(*pref));
    insert(values);
    // insert() doesn't pass through updateValue, so refreshing the map never writes back to the
    // preferences. A change with an empty key concerns all of them.
    m_changes = Prefs::box().onChange([this](const Box::Change& change) {
        for (const AnyPref* pref : AnyPref::all()) {
            if (change.key.isEmpty() || pref->follows(change.key))
                insert(pref->key(), shown(*pref));
        }
    });
}

QStringList QmlPrefs::names(const QString& key)
{
    const AnyPref* pref = find(key);
    return pref ? pref->names() : QStringList();
}

QVariant QmlPrefs::low(const QString& key)
{
    const AnyPref* pref = find(key);
    return pref ? pref->low() : QVariant();
}

QVariant QmlPrefs::high(const QString& key)
{
    const AnyPref* pref = find(key);
    return pref ? pref->high() : QVariant();
}

QVariant QmlPrefs::updateValue(const QString& key, const QVariant& input)
{
    const AnyPref* pref = find(key);
    // An unknown name stores nothing, and its property becomes undefined.
    if (!pref)
        return {};
    if (!pref->setValue(stored(input)))
        qWarning().noquote() << "-->" << key << "can't be" << input;
    // What is returned becomes the property's value. It is read back from the preference, so the
    // map shows what holds there even if the input was refused.
    return shown(*pref);
}

}
