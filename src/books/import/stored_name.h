// The name under which the program keeps a file that was named by others.
#pragma once

#include "base/string_ext.h"

#include <QFileInfo>

namespace reader {

// Letters and digits; a name without any that the clean form knows is told apart by its hash.
inline QString storedName(const QString& name)
{
    const QString clean = StringExt::clean(name);
    return clean == u"_" && name != u"_" ? StringExt::md5Code(name) : clean;
}

// The same for a name with its extension.
inline QString storedFileName(const QString& name)
{
    const QFileInfo info(name);
    return storedName(info.completeBaseName()) + (info.suffix().isEmpty() ? QString() : '.' + info.suffix());
}

}
