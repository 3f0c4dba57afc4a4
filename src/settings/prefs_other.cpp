/*
 * Reads and writes the preferences that need more than a plain Pref: lists without repetitions,
 * and a switch that falls back to an older key.
 */
#include "settings/prefs_other.h"

namespace reader {

QStringList TextSetPref::operator()() const
{
    QStringList texts = Pref::operator()();
    texts.removeDuplicates();
    return texts;
}

Deferred<> TextSetPref::set(const QStringList& texts) const
{
    QStringList once = texts;
    once.removeDuplicates();
    return Pref::set(once);
}

namespace {
const auto olderDiscover = QStringLiteral("hideDiscovery");
}

bool PrefsOther::DiscoverPref::operator()() const
{
    const auto value = Prefs::box().read<bool>(key());
    // The newer key wins even when it holds false; the older one counts only while the newer gives
    // no value.
    return value ? *value : Prefs::box().read<bool>(olderDiscover).value_or(fallback());
}

bool PrefsOther::DiscoverPref::follows(const QString& key) const { return Pref::follows(key) || key == olderDiscover; }

}
