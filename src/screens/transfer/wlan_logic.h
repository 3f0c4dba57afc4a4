// Switches the local web server, and shows other devices the way to it.
#pragma once

#include "base/page_task.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>
#include <QTimer>

namespace reader {

class WlanLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    Q_PROPERTY(bool switching READ isSwitching NOTIFY changed)
    // Why it doesn't run, or can't be reached; empty when all is well.
    Q_PROPERTY(QString problem READ problem NOTIFY changed)
    // Empty while there is none.
    Q_PROPERTY(QString link READ link NOTIFY changed)
    // A picture.
    Q_PROPERTY(QString qrCode READ qrCode NOTIFY changed)

public:
    static bool isRunning();
    bool isSwitching() const { return m_switching; }
    const QString& problem() const { return m_problem; }
    const QString& link() const { return m_link; }
    const QString& qrCode() const { return m_qrCode; }

    Q_INVOKABLE void toggleServer();
    Q_INVOKABLE void copyServerAddress() const;

signals:
    void changed();

protected:
    void onReady() override;

private:
    PageTask<> toggle();
    // The machine may have joined another network.
    void followNetwork();

    bool m_switching = false;
    QString m_problem;
    QString m_link;
    QString m_qrCode;
    QTimer m_look;
};

}
