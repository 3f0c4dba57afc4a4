// A few facts about the running process that many parts of the program read.
#pragma once

#include "base/connectivity_manager.h"
#include "base/enums.h"
#include "base/event_bus.h"

namespace reader {

enum class ThermalStatus { none, light, moderate, severe, critical, emergency, shutdown };

class Global {
public:
    static Global& shared();

    ConnectivityManager& connectivity = ConnectivityManager::instance();
    // Carries each new ThermalStatus. Desktops report none.
    EventBus thermal;
    // A splash advertisement covers the reader, which ignores keys and taps meanwhile.
    bool isAdShowing = false;
    // Read-aloud was playing when the advertisement appeared, and goes on after it.
    bool wasPlaying = false;
    // Foldable devices get narrower columns of text. No desktop says that it is one.
    bool isFoldable = false;
    AppLifecycleState state = AppLifecycleState::resumed;

private:
    // Qt's plug-ins for the network load slowly: the first frame goes before them.
    Global()
    {
        QTimer::singleShot(100, qApp, [this] { connectivity.setup(); });
    }
};

}
