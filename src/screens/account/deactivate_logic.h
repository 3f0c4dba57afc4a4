// Deletes the user's account, once its name was typed.
#pragma once

#include "base/page_task.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class DeactivateLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString username READ username CONSTANT)

public:
    static QString username();
    Q_INVOKABLE static bool canConfirm(const QString& typed);
    Q_INVOKABLE void submit(const QString& typed);

private:
    static Task<> deleteAccount();
};

}
