// Takes a model for speech without a network into the library.
#pragma once

#include <QString>

namespace reader {

// Out of its archive, in place of an older one of that name. Gives its size. Works on the calling thread, and throws Error;
// `limit` as for `extractArchive`.
qint64 unpackModel(const QString& path, const QString& name, qint64 limit);

}
