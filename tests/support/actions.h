// Does what a menu, a panel or a bar offers: run(logic.actions(), "common_delete")
#pragma once

#include "ui/actions/action.h"

#include <algorithm>

namespace reader {

inline bool offers(const Actions& actions, const QString& label)
{
    return std::ranges::find(actions, label, &Action::label) != actions.end();
}

inline void run(const Actions& actions, const QString& label)
{
    const auto action = std::ranges::find(actions, label, &Action::label);
    if (action == actions.end())
        qFatal("%s isn't offered", qPrintable(label));
    action->run();
}

}
