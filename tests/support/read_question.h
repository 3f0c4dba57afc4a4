// Waits like somebody who reads the question on top: before that it takes no press.
#pragma once

#include "ui/navigation/navigator.h"
#include "ui/navigation/navigator_view.h"

#include <QTest>

namespace reader {

inline void readQuestion()
{
    const Route* top = Navigator::shared().top();
    const auto* view = top && top->frame() ? qobject_cast<NavigatorView*>(top->frame()->parentItem()) : nullptr;
    QTRY_VERIFY(!view || !view->isReading());
}

}
