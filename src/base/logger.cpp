/*
 * Builds one record per line and hands it to the listeners, at once on the interface thread and by
 * a posted call from any other.
 */
#include "base/logger.h"

#include "base/enum_names.h"

#include <QThread>

namespace reader {

// The constructor is private, which std::make_shared couldn't reach.
std::shared_ptr<Logger> Logger::create(const QString& name) { return std::shared_ptr<Logger>(new Logger(name)); }

void Logger::log(AnaLogLevel level, const QString& message, const std::optional<QString>& error)
{
    const LogRecord record {QDateTime::currentDateTime(), levelValue(level), enumName(level), m_name, message, error};
    if (QThread::currentThread() == QCoreApplication::instance()->thread())
        m_listeners.call(record);
    else
        post([logger = weak_from_this(), record] {
            // The logger may have gone before the posted call runs; its line is then dropped.
            if (const auto alive = logger.lock())
                alive->m_listeners.call(record);
        });
}

AnaLogHook LoggerExt::hub(const std::shared_ptr<Logger>& logger)
{
    return [logger](AnaLogLevel level, const QString& message, const std::optional<QString>& error) {
        logger->log(level, message, error);
    };
}

}
