// Why something can't be imported, in the user's language.
#pragma once

#include "base/task.h"
#include "settings/trans.h"

namespace reader {

struct ImportError : Error {
    using Error::Error;
    explicit ImportError(const char* key, const Trans::Parameters& parameters = {})
        : Error(Trans::tr(QString::fromLatin1(key), parameters))
    {
    }
};

// What the user is told of an error, whatever it is. Call it inside a catch block.
QString importFailure();

}
