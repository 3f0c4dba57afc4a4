// White on black, as pictures are looked at.
#pragma once

#include "ui/theme/theme.h"

namespace reader {

inline ThemeData pictureTheme()
{
    ThemeData theme = Theme::application();
    theme.dark = true;
    theme.surface = Qt::black;
    theme.primary = theme.onSurface = theme.onSurfaceVariant = Qt::white;
    return theme;
}

}
