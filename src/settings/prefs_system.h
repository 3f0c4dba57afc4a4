// Preferences of the application as a whole.
#pragma once

#include "base/enums.h"
#include "settings/hot_key.h"
#include "settings/locale.h"
#include "settings/prefs.h"

#include <QSizeF>

namespace reader {

// What the shelf's top bar shows.
enum class PksShelfBar { none, manage, group };

namespace PksAlgorithmExt {
// The algorithms offered to the user. Every other one counts as the first.
const QList<PksAlgorithm>& supports();
}

template <> struct Stored<PksAlgorithm> {
    static std::optional<PksAlgorithm> read(const Json& json);
    static Json write(PksAlgorithm algorithm) { return Json(enumName(algorithm)); }
};

extern template class Pref<ThemeMode>;
extern template class Pref<PksShelfBar>;
extern template class Pref<PksAlgorithm>;
extern template class Pref<Locale>;
extern template class Pref<HotKey>;

// Fonts by name: a preset one, or the file of an imported one in the font folder.
namespace ReadFont {
// "system", "fangSong", "hei", "kai", "puHui".
const QStringList& keys();
// The empty name counts as "system".
bool isPreset(const QString& name);
// The name to show.
QString getName(const QString& name);
}

struct SystemEffects;

namespace PrefsSystem {

inline const Pref<ThemeMode> themeMode {"themeMode", ThemeMode::system};
inline const Pref<PksAlgorithm> algorithm {"algorithm", PksAlgorithm::chroma};
inline const Pref<Color> lightSeedColor {"lightSeedColor", Color::fromArgb(0xFF674F55)};
inline const Pref<Color> darkSeedColor {"darkSeedColor", Color::fromArgb(0xFF674F55)};
// The reader stores the background and font of its current theme as seed colour and global font.
inline const Pref<bool> followReaderTheme {"followReaderTheme", false};
inline const Pref<QString> globalFontName {"globalFontName", QStringLiteral("system")};
// The program's language; dates name their months in it.
struct LocalePref : Pref<Locale> {
    using Pref::Pref;
    Deferred<> set(const Locale& locale) const override;
};
inline const LocalePref locale {"locale", {QStringLiteral("zh"), QStringLiteral("CN")}};

inline const Pref<double> brightness {"brightness", 1.0, {0.1, 1.0}};
inline const Pref<bool> useSystemBrightness {"useSystemBrightness", true};
inline const Pref<bool> eyeProtectionMode {"eyeProtectionMode", false};
inline const Pref<bool> autoRotate {"autoRotate", false};

inline const Pref<double> windowWidth {"windowWidth", 1024, {375, std::numeric_limits<double>::infinity()}};
inline const Pref<double> windowHeight {"windowHeight", 768, {667, std::numeric_limits<double>::infinity()}};
inline const CombinedPref<QSizeF> windowSize {[] { return QSizeF(windowWidth(), windowHeight()); },
    [](const QSizeF& size) {
        windowWidth.set(size.width());
        windowHeight.set(size.height());
    }};
// Hides the window and shows it again, from anywhere. Ctrl+Q.
inline const Pref<HotKey> bossKey {"bossKey", {QStringLiteral("bossKey"), 'q', std::nullopt, {HotKeyModifier::control}}};

inline const Pref<PksShelfBar> shelfBar {"shelfBar", PksShelfBar::group};
// Whether the shelf has a group of finished books, and whether these are then left out of the other groups.
inline const Pref<bool> hasReadGroup {"hasReadGroup", true};
inline const Pref<bool> hideReadInNormalGroup {"hideReadInNormalGroup", false};

inline const Pref<QString> iconName {"iconName", QString()};
// Empty for none.
inline const Pref<QString> lightGlobalBackdrop {"lightGlobalBackdrop", QString()};
inline const Pref<QString> darkGlobalBackdrop {"darkGlobalBackdrop", QString()};

// The version of the last run: an update does its work when it differs from the running one.
inline const Pref<QString> lastVersion {"lastVersion", QString()};
inline const Pref<QString> lastBuildNumber {"lastBuildNumber", QStringLiteral("1")};

// The font family of the application's themes.
inline QString globalFontFamily() { return globalFontName(); }

// The signed-in user; empty or none without one.
inline const Pref<QString> accessToken {"accessToken", QString(), Prefs::accountBox};
inline const Pref<QString> idToken {"idToken", QString(), Prefs::accountBox};
inline const Pref<QString> refreshToken {"refreshToken", QString(), Prefs::accountBox};
// A JSON object.
std::optional<Json> readCasdoorUser();
void writeCasdoorUser(const std::optional<Json>& user);
inline const CombinedPref<std::optional<Json>> casdoorUser {readCasdoorUser, writeCasdoorUser};
Deferred<> clearLoginInfo();

// Applies brightness, orientations and theme mode, loads the global font, and does so again on every change, for the
// rest of the run. Called once, by the user interface, when its objects stand.
void listenSystem(SystemEffects effects);

}

}
