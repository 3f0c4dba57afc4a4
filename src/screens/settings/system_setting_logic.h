// The settings of the program as a whole. While their page is open the boss key is off, so that another can be recorded.
#pragma once

#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class SystemSettingLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT

protected:
    void onReady() override;
    void onClose() override;
};

}
