// Libraries that a start can do without are linked to modules of the program, loaded when they are needed. A module links to
// Qt and its library alone: with the program's libraries inside each singleton would exist twice.
#pragma once

#include "base/task.h"

#include <QCoreApplication>
#include <QPluginLoader>

namespace reader {

// The build folder is laid out as an installation is.
inline QString modulePath(const QString& name)
{
    return QCoreApplication::applicationDirPath() + QStringLiteral("/../lib/reader/") + name + QStringLiteral(".so");
}

// Loads the module, which then stays. Throws Error.
template <typename Interface> Interface& loadModule(const QString& name)
{
    QPluginLoader loader(modulePath(name));
    auto* const module = qobject_cast<Interface*>(loader.instance());
    if (!module)
        throw Error(loader.errorString());
    return *module;
}

}
