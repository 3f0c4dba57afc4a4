// The theme that grows from a seed colour.
#pragma once

#include "base/color.h"
#include "base/enums.h"
#include "base/task.h"
#include "ui/theme/theme_data.h"

namespace reader {

enum class Brightness { light, dark };

struct AlgorithmThemeData : ThemeData {
    // Algorithms that the user isn't offered count as `chroma`. The font is a name as preferences store it.
    AlgorithmThemeData(PksAlgorithm algorithm, Brightness brightness, const QString& fontFamily, const Color& seed);
    // Makes its colours on the pool, if they are new: the constructor takes some 15 ms for that.
    static Task<> prepare(PksAlgorithm algorithm, Brightness brightness, Color seed);
};

}
