// Colours from the CSS texts that reader themes are written in.
#pragma once

#include "base/color.h"

#include <QHash>
#include <QString>

#include <optional>

namespace reader::ColorExt {

// Reads #rrggbb, #aarrggbb (alpha first), rgb(), rgba(), hsl(), hsla() and names. None for what can't be read.
std::optional<Color> fromCss(const std::optional<QString>& css);

// The 148 CSS names in lower case, with the colours that this program gives them.
const QHash<QString, Color>& cssNamedColors();

// A colour that stands out against this one: light channels get darker, the others lighter.
Color stress(const Color& color);

}
