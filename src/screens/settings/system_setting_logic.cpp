/*
 * Stops the hot keys in onReady and sets them up again in onClose.
 */
#include "screens/settings/system_setting_logic.h"

#include "ui/window/my_window.h"

namespace reader {

void SystemSettingLogic::onReady() { MyWindow::pauseHotKeys(); }

void SystemSettingLogic::onClose() { MyWindow::setupHotKeys(); }

}
