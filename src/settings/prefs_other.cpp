#include "settings/prefs_other.h"

namespace reader {

QStringList TextSetPref::operator()() const
{
    QStringList texts = Pref::operator()();
    texts.removeDuplicates();
    return texts;
}

Deferred<> TextSetPref::set(QStringList texts) const
{
    texts.removeDuplicates();
    return Pref::set(texts);
}

bool PrefsOther::DiscoverPref::operator()() const
{
    const auto value = Prefs::box().read<bool>(key());
    return value ? *value : Prefs::box().read<bool>(QStringLiteral("hideDiscovery")).value_or(fallback());
}

}
