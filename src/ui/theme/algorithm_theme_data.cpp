/*
 * Builds a theme from a seed colour. The constructor takes the scheme from ColorSchemeCache and
 * deals its colours out to the roles; prepare puts the same scheme into the cache beforehand. Both
 * must pass seed and algorithm through seedOf and nameOf, or the constructor would look for
 * another key and compute again.
 */
#include "ui/theme/algorithm_theme_data.h"

#include "settings/prefs_system.h"
#include "ui/theme/color_scheme_cache.h"
#include "ui/theme/fonts.h"

namespace reader {

namespace {

QString nameOf(PksAlgorithm algorithm)
{
    return enumName(PksAlgorithmExt::supports().contains(algorithm) ? algorithm : PksAlgorithm::chroma);
}

// Schemes have no transparency.
QRgb seedOf(const Color& color) { return color.toArgb() | 0xff000000; }

}

Task<> AlgorithmThemeData::prepare(PksAlgorithm algorithm, Brightness brightness, Color seed)
{
    co_await ColorSchemeCache::shared().prepare(seedOf(seed), nameOf(algorithm), brightness == Brightness::dark);
}

AlgorithmThemeData::AlgorithmThemeData(
    PksAlgorithm algorithm, Brightness brightness, const QString& fontFamily, const Color& seed)
{
    dark = brightness == Brightness::dark;
    this->fontFamily = Fonts::family(fontFamily);
    const QList<QRgb> colors = ColorSchemeCache::shared().colors(seedOf(seed), nameOf(algorithm), dark);
    // The colours come in the order of READER_COLOR_ROLES, by which the cache asked for them: the
    // first is primary, the second onPrimary.
    qsizetype next = 0;
// Past the end of a list, value() gives 0, which is black.
#define X(role) role = QColor::fromRgb(colors.value(next++));
    READER_COLOR_ROLES(X)
#undef X
}

}
