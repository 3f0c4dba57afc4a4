/*
 * Turns source events into reloads of the shared list: soon or paced while the page is in view,
 * otherwise put off until a route event finds it in view again.
 */
#include "screens/source/source_logic.h"

#include "base/events.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/route_event.h"

namespace reader {

void SourceLogic::onReady()
{
    service()->setShown(true);
    const auto isInView = [] { return GetNavigationExt::isRoute(QStringLiteral("/source")); };
    follow<SourceEvent>([=, this](const SourceEvent&) {
        m_isStale = !isInView();
        if (m_isStale)
            return;
        if (service()->isBusy())
            start(m_pace.run([] { return reloadNow(); }), QStringLiteral("following a test of the sources"));
        else
            service()->reload()->soon();
    });
    follow<RouteEvent>([=, this](const RouteEvent&) {
        if (m_isStale && isInView()) {
            // Cleared with the reload, so that further route events don't load the list again.
            m_isStale = false;
            service()->reload()->now();
        }
    });
}

Task<> SourceLogic::reloadNow()
{
    service()->reload()->now();
    co_return;
}

void SourceLogic::onClose() { service()->setShown(false); }

}
