// Covers the window with a turning ring while something runs that the user has to wait for.
//
//   const Busy busy(text);             // until the end of the block, also when it fails; several may overlap
//   BusyOverlay::shared().setProgress(0.4);
#pragma once

#include <QObject>

namespace reader {

class BusyOverlay : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool shown READ isShown NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)
    // 0 to 1; negative when nobody knows.
    Q_PROPERTY(double progress READ progress NOTIFY changed)

public:
    static BusyOverlay& shared();

    void show(const QString& message = {});
    void hide();

    bool isShown() const { return m_count > 0; }
    const QString& message() const { return m_message; }
    double progress() const { return m_progress; }
    void setProgress(double progress);
    void setProgress(double progress, const QString& message);

signals:
    void changed();

private:
    BusyOverlay() = default;

    int m_count = 0;
    QString m_message;
    double m_progress = -1;
};

class Busy {
public:
    explicit Busy(const QString& message = {}) { BusyOverlay::shared().show(message); }
    ~Busy() { BusyOverlay::shared().hide(); }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;
};

}
