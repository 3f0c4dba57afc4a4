#include "ui/books/book_extra.h"

#include "model/taobaoke_goods.h"
#include "settings/prefs_other.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"

#include <QDateTime>
#include <QDesktopServices>
#include <QUrl>

namespace reader {

bool openLinkUrl(const QString& link)
{
    if (link.isEmpty())
        return false;
    QUrl url(link);
    if (!url.scheme().isEmpty() && QDesktopServices::openUrl(url))
        return true;
    url.setScheme(QStringLiteral("https"));
    Navigator::shared().open(QStringLiteral("/web"), {}, {{QStringLiteral("url"), url.toString()}});
    return true;
}

void BookExtra::toReadOrAction(const BookPtr& book, const std::function<void(const BookPtr&)>& action)
{
    if (action)
        action(book);
    else
        GetNavigationExt::gotoRead(book);
}

void TaobaokeGoodsExt::openLink(const TaobaokeGoods& goods)
{
    constexpr qint64 fourHours = 14'400'000;
    if (!openLinkUrl(goods.taobaokeLink.value_or(QString())))
        return;
    PrefsOther::lastAdClick.set(QDateTime::currentMSecsSinceEpoch() - fourHours);
    if (!PrefsOther::sponsorDialogShown())
        PrefsOther::sponsorDialogShown.set();
}

}
