// The file in which a theme travels, with the fonts and pictures that it names. These work on the calling thread, and throw
// Error.
#pragma once

#include "base/json.h"

#include <QString>

#include <limits>

namespace reader {

// What came in with a theme's file.
struct ThemeParts {
    qint64 themes = 0;
    qint64 fonts = 0;
    qint64 pictures = 0;
    qint64 size = 0; // of the files
};

// Nothing of the user's own is replaced: a font or picture whose name is taken gets another, which the theme then carries, and a
// theme whose id is taken another id.
// `limit` as for `extractArchive`.
ThemeParts unpackTheme(const QString& path, qint64 limit = std::numeric_limits<qint64>::max());

// Gives the file's path, in the program's temporary folder. Only what light sections name comes along.
QString packTheme(const Json& theme, const QString& id);

}
