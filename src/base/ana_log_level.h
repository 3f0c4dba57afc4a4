// The levels of the log that the rule engine writes.
#pragma once

#include <QString>

#include <functional>
#include <optional>

namespace reader {

enum class AnaLogLevel {
    ALL,
    FINEST,
    FINER,
    FINE,
    CONFIG,
    INFO,
    WARNING,
    SEVERE,
    SHOUT,
    OFF,
};

// "AnaLogLevel.INFO" and the like.
QString toString(AnaLogLevel level);
// The number by which loggers order the levels: INFO is 800.
int levelValue(AnaLogLevel level);

// Where an analysis writes: level, message, and the error if there was one.
using AnaLogHook = std::function<void(AnaLogLevel, const QString&, const std::optional<QString>&)>;

}
