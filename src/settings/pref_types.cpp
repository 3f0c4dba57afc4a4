/*
 * Compiles the members of Pref for each value type listed, so that files which see the type
 * declared extern can link to this code. A type declared extern in a header needs its line here,
 * or the files that use it may fail to link.
 */
#include "settings/prefs_other.h"
#include "settings/prefs_read_action.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_status.h"
#include "settings/prefs_system.h"

namespace reader {

template class Pref<bool>;
template class Pref<qint64>;
template class Pref<double>;
template class Pref<QString>;
template class Pref<QStringList>;
template class Pref<Color>;
template class Pref<ThemeMode>;
template class Pref<PksShelfBar>;
template class Pref<PksAlgorithm>;
template class Pref<Locale>;
template class Pref<HotKey>;
template class Pref<std::optional<bool>>;
template class Pref<std::optional<qint64>>;
template class Pref<std::optional<Collation>>;
template class Pref<TapAreaAction>;
template class Pref<SpeechFloat>;
template class Pref<SpeechSpectrum>;
template class Pref<FlipMode>;
template class Pref<ReadStatus>;

}
