/*
 * Writes the row of a running request as JSON.
 */
#include "model/crash_source.h"

namespace reader {

Json CrashSource::toJson() const
{
    return {{"url", url}, {"reserved", reserved}};
}

}
