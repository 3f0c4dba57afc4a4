#include "base/logger.h"

#include "base/enum_names.h"
#include "base/task.h"

#include <QThread>

namespace reader {

std::shared_ptr<Logger> Logger::create(const QString& name) { return std::shared_ptr<Logger>(new Logger(name)); }

void Logger::log(AnaLogLevel level, const QString& message, const std::optional<QString>& error)
{
    const LogRecord record {QDateTime::currentDateTime(), levelValue(level), enumName(level), m_name, message, error};
    if (QThread::currentThread() == QCoreApplication::instance()->thread())
        publish(record);
    else
        post([logger = weak_from_this(), record] {
            if (const auto alive = logger.lock())
                alive->publish(record);
        });
}

void Logger::publish(const LogRecord& record)
{
    // Listeners may come and go while they are called.
    const std::map<int, Listener> listeners = m_listeners;
    for (const auto& [id, listener] : listeners) {
        if (m_listeners.contains(id))
            guarded("log listener", [&listener = listener, &record] { listener(record); });
    }
}

Subscription Logger::listen(Listener listener)
{
    const int id = ++m_lastId;
    m_listeners[id] = std::move(listener);
    return Subscription([logger = weak_from_this(), id] {
        if (const auto alive = logger.lock())
            alive->m_listeners.erase(id);
    });
}

AnaLogHook LoggerExt::hub(const std::shared_ptr<Logger>& logger)
{
    return [logger](AnaLogLevel level, const QString& message, const std::optional<QString>& error) {
        logger->log(level, message, error);
    };
}

}
