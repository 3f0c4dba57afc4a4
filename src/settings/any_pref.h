// A preference whatever its type, as the views see it: enumerations by name, colours as Color, none as an invalid value.
// Each enters itself into the list of all.
#pragma once

#include "settings/stored.h"

#include <QVariant>

#include <cmath>
#include <vector>

namespace reader {

// What a preference changes in an open book, which follows at once: how its pages turn, by hand and by themselves, what
// they look like, and whether it has covers.
enum class Pkr { nothing, flip, autoFlip, pages, covers };

class AnyPref {
public:
    // The preferences of Prefs::box(), in the order in which they are declared.
    static const std::vector<const AnyPref*>& all() { return list(); }
    // By its stored name; null when there is none.
    static const AnyPref* find(const QString& key);

    const QString& key() const { return m_key; }
    Pkr changes() const { return m_changes; }
    // Whether a change of what is stored under that key may change the value.
    virtual bool follows(const QString& key) const { return key == m_key; }
    virtual QVariant value() const = 0;
    // False for what the preference can't hold.
    virtual bool setValue(const QVariant& value) const = 0;
    // The names of an enumeration's members, in their order.
    virtual QStringList names() const { return {}; }
    // The least and the greatest value; invalid without limits.
    virtual QVariant low() const { return {}; }
    virtual QVariant high() const { return {}; }

protected:
    AnyPref(const char* key, bool listed) : m_key(QString::fromLatin1(key))
    {
        if (listed)
            list().push_back(this);
    }
    ~AnyPref() { std::erase(list(), this); }
    Q_DISABLE_COPY(AnyPref)

    Pkr m_changes = Pkr::nothing;

private:
    static std::vector<const AnyPref*>& list();

    const QString m_key;
};

template <typename T> struct PrefVariant {
    static QStringList names() { return {}; }
    static QVariant from(const T& value) { return QVariant::fromValue(value); }
    static std::optional<T> to(const QVariant& value)
    {
        if constexpr (std::is_same_v<T, bool>) {
            return value.typeId() == QMetaType::Bool ? std::optional(value.toBool()) : std::nullopt;
        } else if constexpr (std::is_arithmetic_v<T>) {
            bool isNumber = false;
            const double number = value.typeId() == QMetaType::QString ? 0 : value.toDouble(&isNumber);
            return isNumber && std::isfinite(number) ? std::optional(value.value<T>()) : std::nullopt;
        } else {
            return value.canConvert<T>() ? std::optional(value.value<T>()) : std::nullopt;
        }
    }
};

template <Enumeration E> struct PrefVariant<E> {
    static QStringList names()
    {
        QStringList names;
        for (const E value : enumValues<E>())
            names.append(enumName(value));
        return names;
    }
    static QVariant from(E value) { return enumName(value); }
    static std::optional<E> to(const QVariant& value) { return enumFromName<E>(value.toString()); }
};

template <typename T> struct PrefVariant<std::optional<T>> {
    static QStringList names() { return PrefVariant<T>::names(); }
    static QVariant from(const std::optional<T>& value) { return value ? PrefVariant<T>::from(*value) : QVariant(); }
    static std::optional<std::optional<T>> to(const QVariant& value)
    {
        if (value.isNull())
            return std::optional<T>();
        if (auto inner = PrefVariant<T>::to(value))
            return inner;
        return std::nullopt;
    }
};

}
