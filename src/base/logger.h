// A named log whose lines can be followed while they are written. Any thread writes; listeners hear on the
// interface thread.
#pragma once

#include "base/ana_log_level.h"
#include "base/listeners.h"

#include <QDateTime>

#include <memory>

namespace reader {

struct LogRecord {
    QDateTime time;
    int level = 0;
    QString levelName; // such as "INFO"
    QString loggerName;
    QString message;
    std::optional<QString> error;
};

class Logger : public std::enable_shared_from_this<Logger> {
public:
    using Listener = std::function<void(const LogRecord&)>;

    static std::shared_ptr<Logger> create(const QString& name);

    const QString& name() const { return m_name; }
    void log(AnaLogLevel level, const QString& message, const std::optional<QString>& error = {});
    [[nodiscard]] Subscription listen(Listener listener) { return m_listeners.add(std::move(listener)); }

private:
    explicit Logger(const QString& name) : m_name(name) { }

    const QString m_name;
    Listeners<const LogRecord&> m_listeners;
};

namespace LoggerExt {
// Lets an analysis write into a logger.
AnaLogHook hub(const std::shared_ptr<Logger>& logger);
}

}
