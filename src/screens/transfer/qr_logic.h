// Reads the QR code in a picture, and hands back its text.
#pragma once

#include "base/page_task.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class QrLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title CONSTANT)

public:
    QString title() const;
    Q_INVOKABLE void pickPicture();

private:
    PageTask<> scan();

    PageTask<> m_scan;
};

}
