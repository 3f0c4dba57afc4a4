/*
 * Gives a log level its text and its number; the number is looked up by the enumerator's position.
 */
#include "base/ana_log_level.h"

#include "base/enum_names.h"

namespace reader {

QString toString(AnaLogLevel level) { return u"AnaLogLevel."_qs + enumName(level); }

int levelValue(AnaLogLevel level)
{
    static constexpr int values[] = {0, 300, 400, 500, 700, 800, 900, 1000, 1200, 2000};
    const auto index = size_t(level);
    return index < std::size(values) ? values[index] : 0;
}

}
