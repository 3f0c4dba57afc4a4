// The user's picture, and the way to another one.
#pragma once

#include "base/page_task.h"
#include "screens/account/picture_theme.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class AvatarLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ThemeData theme MEMBER m_theme CONSTANT)
    // Its address; empty without one.
    Q_PROPERTY(QString avatar READ avatar NOTIFY changed)

public:
    static QString avatar();
    Q_INVOKABLE void showActions();
    void pickImage();

signals:
    void changed();

protected:
    void onReady() override;

private:
    PageTask<> change();
    static Task<> uploadAvatar(QString path);

    const ThemeData m_theme = pictureTheme();
    PageTask<> m_change;
};

}
