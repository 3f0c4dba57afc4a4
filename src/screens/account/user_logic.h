// The signed-in user's account.
#pragma once

#include "base/page_task.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Offers the account's details to QML as read-only properties. The getters are static, so they
// read nothing from this object, and the one changed signal makes bindings to all five details
// read again. The static actions have no object at hand, so unlike changeNickname they can't emit
// that signal themselves.
class UserLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The address of a picture; empty without one.
    Q_PROPERTY(QString avatar READ avatar NOTIFY changed)
    Q_PROPERTY(QString nickname READ nickname NOTIFY changed)
    Q_PROPERTY(QString username READ username NOTIFY changed)
    // Only partly shown.
    Q_PROPERTY(QString phone READ phone NOTIFY changed)
    Q_PROPERTY(QString email READ email NOTIFY changed)

public:
    static QString avatar();
    static QString nickname();
    static QString username();
    static QString phone();
    static QString email();

    Q_INVOKABLE void changeNickname();
    Q_INVOKABLE static void changePhone();
    Q_INVOKABLE static void changeEmail();
    // Asks first.
    Q_INVOKABLE static void logout();

signals:
    void changed();

protected:
    void onReady() override;

private:
    PageTask<> refresh();
    PageTask<> askForNickname();
};

}
