// The drawer with the tabs of the program, as the pages behind them know it: Logic::find<Drawer>(), or
// Navigator.openDrawer() in QML. The home page has it, if the user wants one.
#pragma once

namespace reader {

class Drawer {
public:
    virtual ~Drawer() = default;

    virtual void setDrawerOpen(bool open) = 0;
};

}
