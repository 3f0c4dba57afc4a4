#include "ui/books/book_extra.h"

#include "base/screen.h"
#include "model/taobaoke_goods.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"

#include <QDateTime>
#include <QDesktopServices>
#include <QProcess>
#include <QUrl>

namespace reader {

// Qt counts a link as opened when a helper program has started, which may find no program for it.
static bool hasProgramFor(const QString& scheme)
{
    QProcess query;
    query.start(u"xdg-mime"_qs, {u"query"_qs, u"default"_qs, u"x-scheme-handler/"_qs + scheme});
    // Without the helper nobody knows.
    return !query.waitForFinished(2000) || !query.readAllStandardOutput().trimmed().isEmpty();
}

Task<bool> openLinkUrl(QString link)
{
    QUrl url(link);
    const bool canOpen = !url.scheme().isEmpty() && co_await runOnPool([scheme = url.scheme()] { return hasProgramFor(scheme); });
    if (canOpen && QDesktopServices::openUrl(url))
        co_return true;
    url.setScheme(u"https"_qs);
    if (link.isEmpty() || !routes::exists(u"/web"_qs)) {
        Screen::shared().toast(Trans::tr("common_couldNotLaunch") + u": "_qs + link, ToastKind::error);
        co_return false;
    }
    Navigator::shared().open(u"/web"_qs, {}, {{u"url"_qs, url.toString()}});
    co_return true;
}

void openWeb(const QString& url, const QString& title)
{
    if (url.isEmpty())
        return;
    if (routes::exists(u"/web"_qs))
        Navigator::shared().open(u"/web"_qs, {}, {{u"url"_qs, url}, {u"title"_qs, title}, {u"readonly"_qs, u"true"_qs}});
    else
        start(openLinkUrl(url), QStringLiteral("opening a page"));
}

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
    if (!co_await openLinkUrl(goods.taobaokeLink.value_or(QString())))
        co_return;
    PrefsOther::lastAdClick.set(QDateTime::currentMSecsSinceEpoch() - fourHours);
    if (!PrefsOther::sponsorDialogShown())
        PrefsOther::sponsorDialogShown.set();
}

}
