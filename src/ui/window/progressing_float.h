// What the floating badge shows: one of the downloads or caching jobs that run, each for a second.
#pragma once

#include "books/progressing_service.h"

#include <qqmlregistration.h>

namespace reader {

class ProgressingFloat : public QObject {
    Q_OBJECT
    QML_ELEMENT
    // How many jobs run; 0 hides the badge.
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    Q_PROPERTY(bool isDownload READ isDownload NOTIFY changed)

public:
    explicit ProgressingFloat(QObject* parent = nullptr);

    int count() const { return int(m_current.count); }
    double progress() const { return m_current.item.progress; }
    bool isDownload() const { return m_current.item.type == ProgressingType::download; }

signals:
    void changed();

private:
    void show();

    ProgressingService::Current m_current;
    QTimer m_timer;
};

}
