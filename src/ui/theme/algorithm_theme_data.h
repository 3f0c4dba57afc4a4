// The theme that grows from a seed colour.
#pragma once

#include "base/color.h"
#include "base/enums.h"
#include "ui/theme/theme_data.h"

namespace reader {

enum class Brightness { light, dark };

struct AlgorithmThemeData : ThemeData {
    // Algorithms that the user isn't offered count as `chroma`. The font is a name as preferences store it.
    AlgorithmThemeData(PksAlgorithm algorithm, Brightness brightness, const QString& fontFamily, const Color& seed);
};

}
