// The kinds of file that can be imported, by their extensions (lower-case, with the dot).
#pragma once

#include "base/enums.h"

#include <QList>
#include <QStringList>

#include <utility>

namespace reader {

namespace ImportTypes {

QStringList extensions(ImportType type);
QStringList supportedExtensions();
// What the import dialog offers: kinds that share their extensions, and these.
const QList<std::pair<QList<ImportType>, QStringList>>& extensionTuples();

}

}
