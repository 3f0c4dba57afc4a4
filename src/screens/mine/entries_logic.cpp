/*
 * Picks the group that the page of entries opens with, and loads the counts at the start and again
 * whenever a route event finds that page current.
 */
#include "screens/mine/entries_logic.h"

#include "settings/net_link.h"
#include "settings/trans.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/route_event.h"
#include "ui/web/open_link.h"

namespace reader {

int EntriesLogic::group() const
{
    bool isNumber = false;
    // A missing index and one that is no number both fail to parse, and give group 1.
    const int group = parameter("index").value_or(QString()).toInt(&isNumber);
    return isNumber ? group : 1;
}

void EntriesLogic::openQuestions()
{
    if (makerAnswers())
        openWeb(NetLink::question.url(), Trans::tr("mine_question"));
}

void EntriesLogic::onReady()
{
    m_counts.load();
    // Back from one of the pages, where something may have changed.
    follow<RouteEvent>([this](const RouteEvent&) {
        if (GetNavigationExt::isRoute("/mine/entries"))
            m_counts.load();
    });
}

}
