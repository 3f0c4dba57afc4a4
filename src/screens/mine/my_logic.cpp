/*
 * Gathers what the user's tab shows, and answers its clicks. load() renews the counts, the reading
 * time and the adverts; it runs at the start, when a route event finds the tab or the home page
 * current, and when the language changes. Name and picture aren't stored here but read from the
 * account service each time, so userChanged only tells the page to ask again.
 */
#include "screens/mine/my_logic.h"

#include "base/events.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "model/taobaoke_goods.h"
#include "net/account/casdoor_service.h"
#include "settings/net_link.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"
#include "ui/books/book_extra.h"
#include "ui/dialogs/share_text.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/route_event.h"
#include "ui/web/open_link.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QGuiApplication>

namespace reader {

void MyLogic::onReady()
{
    load();
    // Back from one of the pages, where something may have changed.
    follow<RouteEvent>([this](const RouteEvent& event) {
        if (GetNavigationExt::isRoute("/") || GetNavigationExt::isRoute("/mine"))
            load();
    });
    keep(CasdoorService::onChange([this] { emit userChanged(); }));
    follow<SourceEvent>([this](const SourceEvent&) { m_counts.load(); });
    follow<VoiceEvent>([this](const VoiceEvent&) { m_counts.load(); });
    // The duration is stored with its units already translated, and the nickname may be the
    // translated text for signing in, so both have to be made anew.
    follow<LanguageEvent>([this](const LanguageEvent&) {
        load();
        emit userChanged();
    });
}

void MyLogic::load()
{
    m_counts.load();
    start(loadDuration(), "loading the reading time");
    loadSponsors();
}

PageTask<> MyLogic::loadDuration()
{
    // Whole minutes: 7,530,000 ms are 125, shown as 2 hours and 5 minutes.
    const qint64 minutes = co_await Dbm::readRecord().getTotalDuration() / 60'000;
    // Under an hour nothing is assigned below, and the minutes would be added to the former text.
    m_duration.clear();
    if (minutes >= 60)
        m_duration = QString::number(minutes / 60) + Trans::tr("duration_unitFull_hour");
    m_duration += QString::number(minutes % 60) + Trans::tr("duration_unitFull_minute");
    emit durationChanged();
}

void MyLogic::loadSponsors()
{
    constexpr qint64 eightHours = 28'800'000;
    m_adverts.clear();
    // Within eight hours of the last click the list stays empty, and the page is told so all the
    // same.
    if (QDateTime::currentMSecsSinceEpoch() - PrefsOther::lastAdClick() > eightHours) {
        BookExtra::loadAdBooks();
        m_adverts = BookExtra::adverts();
    }
    emit advertsChanged();
}

QString MyLogic::version() { return "v " + QCoreApplication::applicationVersion(); }

QString MyLogic::nickname()
{
    const QString nickname = CasdoorService::nickname();
    return nickname.isEmpty() ? Trans::tr("mine_signIn") : nickname;
}

QString MyLogic::avatar() { return CasdoorService::user().value_or(User()).avatar.value_or(QString()); }

QVariantList MyLogic::adverts() const
{
    QVariantList adverts;
    for (const BookPtr& book : m_adverts)
        adverts.append(QVariantMap {
            {"name", book->goods->name.value_or(QString())}, {"detail", book->goods->intro()}, {"image", book->goods->cover()}});
    return adverts;
}

void MyLogic::clickUser()
{
    // Another click would replace the coroutine that may still be waiting for the sign-in.
    if (m_account.isRunning())
        return;
    m_account = openAccount();
    startForUser(m_account, QStringLiteral("mine_signIn"));
}

PageTask<> MyLogic::openAccount()
{
    auto& account = CasdoorService::instance();
    if (!account.isLoggedIn()) {
        // Held only to the end of this block, so it is gone before the account's page or the
        // sign-in opens.
        const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
        co_await account.ensureLoggedIn();
    }
    // Without a network, too.
    const User user = account.user().value_or(User());
    if (user.owner == QStringLiteral("reader"))
        co_await Screen::shared().open(QStringLiteral("/mine/user"));
    else
        co_await account.signIn();
}

void MyLogic::shareApp()
{
    if (!makerAnswers())
        return;
    const QString title = Trans::tr("mine_shareTitle", {{"m", QGuiApplication::applicationDisplayName()}});
    start(shareText(title + " - " + Trans::tr("mine_shareSubject"), title + u' ' + NetLink::storeURL.url()), "sharing");
}

// The index counts in m_adverts, whose order adverts() keeps; it must come from the list as it is
// now.
void MyLogic::openAdvert(int index) { start(TaobaokeGoodsExt::openLink(*m_adverts.at(index)->goods), "opening a link"); }

}
