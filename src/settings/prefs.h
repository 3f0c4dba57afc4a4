// The preferences: one table of typed values. Each group is a header of its own with one line a preference:
//
//   PrefsReadLayoutOld::fontSize()          reads, from memory
//   PrefsReadLayoutOld::fontSize.set(20)    writes and notifies
//   PrefsReadLayoutOld::fontSize.key()      the stored name
//
// In QML they are properties by their stored names: Prefs.fontSize (ui/prefs/qml_prefs.h).
// They belong to the interface thread and are not touched before the data root stands.
#pragma once

#include "settings/any_pref.h"
#include "settings/box.h"

#include <algorithm>

namespace reader {

namespace Prefs {

// Everything but the account.
Box& box();
// The tokens of the signed-in user, apart from the data root, which users copy and synchronise.
Box& accountBox();
// What the program trusts without asking: the maker's addresses, and what was done on this computer. They lie apart, too, since
// a backup or what a net disk holds may be somebody else's.
Box& trustedBox();

// Loads the boxes and moves what older versions kept among the preferences. Called once at start-up.
Task<> setup();

}

enum class ClampOn { readingAndWriting, writing };

template <typename T> struct Clamp {
    T low;
    T high;
    ClampOn on = ClampOn::readingAndWriting;
};

template <typename T> class Pref : public AnyPref {
public:
    Pref(const char* key, T fallback, Box& (*box)() = Prefs::box)
        : AnyPref(key, box == Prefs::box)
        , m_fallback(std::move(fallback))
        , m_box(box)
    {
    }
    Pref(const char* key, T fallback, Pkr changes) : Pref(key, std::move(fallback)) { m_changes = changes; }
    Pref(const char* key, T fallback, Clamp<T> clamp, Pkr changes = Pkr::nothing) : Pref(key, std::move(fallback), changes)
    {
        m_clamp = clamp;
    }

    virtual T operator()() const
    {
        T value = m_box().read<T>(key()).value_or(m_fallback);
        return m_clamp && m_clamp->on == ClampOn::readingAndWriting ? clamped(std::move(value)) : value;
    }
    // What it returns comes when the value is on disk; nobody has to wait for it.
    virtual Deferred<> set(const T& value) const
    {
        return m_box().write(key(), Stored<T>::write(m_clamp ? clamped(value) : value));
    }
    const T& fallback() const { return m_fallback; }

    // Called after each write, also when the value stays the same.
    [[nodiscard]] Subscription onChange(std::function<void()> listener) const
    {
        return m_box().onChange(key(), [listener = std::move(listener)](const Box::Change&) { listener(); });
    }

    QVariant value() const override { return PrefVariant<T>::from((*this)()); }
    bool setValue(const QVariant& value) const override
    {
        const std::optional<T> known = PrefVariant<T>::to(value);
        if (known)
            set(*known);
        return known.has_value();
    }
    QStringList names() const override { return PrefVariant<T>::names(); }
    QVariant low() const override { return m_clamp ? QVariant::fromValue(m_clamp->low) : QVariant(); }
    QVariant high() const override { return m_clamp ? QVariant::fromValue(m_clamp->high) : QVariant(); }

private:
    T clamped(T value) const
    {
        if constexpr (std::is_arithmetic_v<T>)
            return std::clamp(value, m_clamp->low, m_clamp->high);
        else
            return value;
    }

    T m_fallback;
    std::optional<Clamp<T>> m_clamp;
    Box& (*m_box)();
};

// Each type is compiled once, in pref_types.cpp, and not in every file that reads a preference. One that is left out works
// too.
extern template class Pref<bool>;
extern template class Pref<qint64>;
extern template class Pref<double>;
extern template class Pref<QString>;
extern template class Pref<QStringList>;
extern template class Pref<Color>;

// A value that is spread over several preferences.
template <typename T> struct CombinedPref {
    T (*read)();
    void (*write)(const T&);

    T operator()() const { return read(); }
    void set(const T& value) const { write(value); }
};

}
