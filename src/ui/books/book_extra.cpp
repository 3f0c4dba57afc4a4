/*
 * Leads a press to its target: a book goes to the caller's action or, without one, to the reader,
 * and an advertised item's link is opened before the press is noted in the settings.
 */
#include "ui/books/book_extra.h"

#include "model/taobaoke_goods.h"
#include "settings/prefs_other.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/web/open_link.h"

#include <QDateTime>

namespace reader {

void BookExtra::toReadOrAction(const BookPtr& book, const std::function<void(const BookPtr&)>& action)
{
    if (action)
        action(book);
    else
        GetNavigationExt::gotoRead(book);
}

Task<> TaobaokeGoodsExt::openLink(TaobaokeGoods goods)
{
    constexpr qint64 fourHours = 14'400'000;
    if (!makerAnswers() || !co_await openLinkUrl(goods.taobaokeLink.value_or(QString())))
        co_return;
    // Stored four hours back: a press at 20:00 counts as one at 16:00.
    PrefsOther::lastAdClick.set(QDateTime::currentMSecsSinceEpoch() - fourHours);
    if (!PrefsOther::sponsorDialogShown())
        PrefsOther::sponsorDialogShown.set();
}

}
