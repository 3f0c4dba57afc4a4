#include "ui/theme/algorithm_theme_data.h"

#include "settings/prefs_system.h"
#include "ui/theme/color_scheme_cache.h"
#include "ui/theme/fonts.h"

namespace reader {

AlgorithmThemeData::AlgorithmThemeData(
    PksAlgorithm algorithm, Brightness brightness, const QString& fontFamily, const Color& seed)
{
    if (!PksAlgorithmExt::supports().contains(algorithm))
        algorithm = PksAlgorithm::chroma;
    dark = brightness == Brightness::dark;
    this->fontFamily = Fonts::family(fontFamily);
    // Schemes have no transparency.
    const QList<QRgb> colors = ColorSchemeCache::shared().colors(seed.toArgb() | 0xff000000, enumName(algorithm), dark);
    qsizetype next = 0;
#define X(role) role = QColor::fromRgb(colors.value(next++));
    READER_COLOR_ROLES(X)
#undef X
}

}
