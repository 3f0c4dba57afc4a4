// The colours that a scheme has, by what they are for. READER_COLOR_ROLES(X) makes X(role) of each.
#pragma once

// The order is a contract: ColorSchemeCache asks the script for colours by this list, and
// AlgorithmThemeData deals them out by counting along it. Each name must be one that the script
// knows and a colour member of the theme. The number counts too: a scheme on disk is taken only if
// it has as many colours as there are roles, so adding or removing one drops the kept schemes.
// Swapping or renaming roles leaves the number alone and needs a new `version` in
// color_scheme_cache.cpp, or old colours would land in the wrong roles. X brings its own comma or
// semicolon.
#define READER_COLOR_ROLES(X)                                                                                                    \
    X(primary)                                                                                                                   \
    X(onPrimary)                                                                                                                 \
    X(primaryContainer)                                                                                                          \
    X(onPrimaryContainer)                                                                                                        \
    X(inversePrimary)                                                                                                            \
    X(secondary)                                                                                                                 \
    X(onSecondary)                                                                                                               \
    X(secondaryContainer)                                                                                                        \
    X(onSecondaryContainer)                                                                                                      \
    X(tertiary)                                                                                                                  \
    X(onTertiary)                                                                                                                \
    X(tertiaryContainer)                                                                                                         \
    X(onTertiaryContainer)                                                                                                       \
    X(error)                                                                                                                     \
    X(onError)                                                                                                                   \
    X(errorContainer)                                                                                                            \
    X(onErrorContainer)                                                                                                          \
    X(surface)                                                                                                                   \
    X(surfaceContainerLow)                                                                                                       \
    X(surfaceContainer)                                                                                                          \
    X(surfaceContainerHigh)                                                                                                      \
    X(surfaceContainerHighest)                                                                                                   \
    X(onSurface)                                                                                                                 \
    X(onSurfaceVariant)                                                                                                          \
    X(outline)                                                                                                                   \
    X(outlineVariant)                                                                                                            \
    X(inverseSurface)                                                                                                            \
    X(inverseOnSurface)
