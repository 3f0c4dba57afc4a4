// Measures how fast the sites of many sources answer.
#pragma once

#include "screens/source/source_run.h"

#include <memory>

namespace reader {

class SpeedTest : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)

public:
    bool isRunning() const { return bool(m_run); }
    double progress() const { return m_run ? m_run->progress() : 0; }
    // One run at a time.
    void begin(const QStringList& urls);
    void stop();
    void withdraw(const QStringList& urls);

signals:
    void changed();
    // The test has ended by itself.
    void finished();

private:
    static Task<bool> measure(QString url, CancelToken cancel);
    void end();

    std::unique_ptr<SourceRun> m_run;
};

}
