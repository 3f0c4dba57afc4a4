/*
 * Decides when adverts appear and reacts to what the network's SDK reports. registerSdk has to
 * succeed before splashes or the mall advert are shown; it also connects onEvent, which sorts
 * reports by action and slot. A splash that can't be shown gives way to a sponsor dialog. Clicks
 * and splashes leave timestamps that hold back the next splash, and two timers renew the banner
 * and end a splash's state.
 */
#include "ui/adverts/advert_helper.h"

#include "base/global.h"
#include "base/screen.h"
#include "model/taobaoke_goods.h"
#include "settings/prefs_adverts.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/dialogs/app_dialog.h"
#include "ui/theme/theme.h"

#include <QDateTime>

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr qint64 kHour = 3'600'000;
// Twenty minutes in milliseconds, the least time between two splashes.
constexpr qint64 kSplashGap = 1'200'000;
constexpr qint64 kClickPause = 6 * kHour;
// A click on something of our own counts for less.
constexpr qint64 kOwnClick = 4 * kHour;

qint64 now() { return QDateTime::currentMSecsSinceEpoch(); }

// A clock that was set back doesn't stop them for ever.
bool hasPassed(qint64 since, qint64 time) { return since > now() || now() - since >= time; }

bool isSplash(const QString& slot) { return slot == PrefsAdverts::coldSplash() || slot == PrefsAdverts::hotSplash(); }

}

// The helper is created at the first call and never deleted, so no destructor touches its timers
// while the program exits.
AdvertHelper& AdvertHelper::shared()
{
    static auto* helper = new AdvertHelper;
    return *helper;
}

AdvertHelper::AdvertHelper()
{
    m_banner.setSingleShot(true);
    // The value has to be false for a moment, as a property that is set to true twice tells nobody
    // of a change.
    m_banner.callOnTimeout(this, [this] {
        rxBannerMine = false;
        QTimer::singleShot(50, this, [this] { rxBannerMine = true; });
    });
    m_splashEnd.setSingleShot(true);
    // Clears the flag when no event has ended the splash before the time is up.
    m_splashEnd.callOnTimeout(this, [] { Global::shared().isAdShowing = false; });
}

bool AdvertHelper::isReady() const { return sdk && m_isRegistered && !PrefsAdverts::appId().isEmpty(); }

Task<> AdvertHelper::registerSdk()
{
    if (!sdk || PrefsAdverts::appId().isEmpty())
        co_return;
    try {
        if (!co_await sdk->setup(PrefsAdverts::appId(), Theme::application().dark)) {
            qWarning() << "广告SDK注册失败: false";
            co_return;
        }
        m_isRegistered = true;
        refreshBannerMine(1s);
        co_await sdk->askForId();
        sdk->onEvent
            = [this](const QString& slot, const QString& advert, const QString& action) { onEvent(slot, advert, action); };
    } catch (...) {
        qWarning().noquote() << "广告SDK注册失败:" << currentErrorText();
    }
}

bool AdvertHelper::isDue() const
{
    // Both pauses must be over: six hours since the last click and twenty minutes since the last
    // splash. A time of 0 lies far enough back to count as passed.
    return isReady() && hasPassed(PrefsOther::lastAdClick(), kClickPause) && hasPassed(m_lastSplash, kSplashGap);
}

Task<> AdvertHelper::showSplashAd()
{
    // Another call may have come first while the books were counted.
    if (!isDue() || co_await Dbm::book().count() < 1 || !isDue())
        co_return;
    // No splash since the start means the cold slot; later ones use the hot slot.
    const QString slot = m_lastSplash == 0 ? PrefsAdverts::coldSplash() : PrefsAdverts::hotSplash();
    // Set before the wait, so that a call that arrives while this splash is on finds that it isn't
    // due.
    m_lastSplash = now();
    bool isShown = true;
    try {
        co_await sdk->showSplash(slot);
    } catch (...) {
        isShown = false;
    }
    // The sponsor is awaited out here because C++ allows no co_await inside a catch block.
    if (!isShown)
        co_await showSponsorAd();
}

Task<> AdvertHelper::showSponsorAd(BookPtr advert)
{
    const BookPtr book = advert ? advert : BookExtra::splashAd();
    // Goods with a name get a short skip time and a link to jump to; anything else shows its
    // address as the message, with a close button.
    const bool isNamed = book->goods && !book->goods->name.value_or(QString()).isEmpty();
    DialogOptions options;
    options.id = book->bookUrl;
    options.type = 1;
    options.fullscreen = true;
    options.showConfirmButton = false;
    if (isNamed) {
        options.skip = 5;
        options.jumpUrl = book->bookUrl;
    } else {
        options.messageType = 2;
        options.messageUrl = book->bookUrl;
        options.skip = 20;
        options.jumpBtn = Trans::tr("common_close");
    }
    // The click is dated four hours back, so of the six hours' pause two remain.
    if (co_await showAppDialog(options, DialogCheck::shown, isNamed ? book : nullptr))
        PrefsOther::lastAdClick.set(now() - kOwnClick);
    m_lastSplash = now();
}

// Starting a running timer begins its time anew, so only the latest request counts. A negative
// delay is raised to 0.
void AdvertHelper::refreshBannerMine(std::chrono::seconds delay) { m_banner.start(std::max(delay, 0s)); }

Task<> AdvertHelper::showEcMallAd()
{
    if (!isReady())
        co_return;
    const QString slot = PrefsAdverts::mall();
    if (slot.isEmpty()) {
        Screen::shared().toast(Trans::tr("purchase_ad_mallNotConfigured"));
        co_return;
    }
    m_busy = Screen::shared().busy();
    try {
        co_await sdk->showInterstitial(slot);
        // The busy mark stays for another second, unless onAdLoaded removes it earlier.
        QTimer::singleShot(1s, this, [this] { m_busy.reset(); });
    } catch (...) {
        m_busy.reset();
        Screen::shared().toast(Trans::tr("purchase_ad_mallShowFailure"));
    }
}

void AdvertHelper::onEvent(const QString& slot, const QString& advert, const QString& action)
{
    qInfo().noquote() << "广告加载事件: " + slot + ", " + advert + ", " + action;
    const bool isBanner = slot == PrefsAdverts::bannerMine();
    if (action == u"onAdLoaded") {
        m_busy.reset();
    } else if (action == u"onAdClicked") {
        PrefsOther::lastAdClick.set(now());
    } else if (action == u"onAdExposure") {
        onExposure(slot);
    } else if (action == u"onAdClosed") {
        Global::shared().isAdShowing = false;
        if (isBanner) {
            rxBannerMine = false;
            refreshBannerMine();
        }
    } else if (action == u"onAdSkip" || action == u"onAdComplete") {
        endSplash();
    } else if (action == u"onAdError") {
        onError(slot);
    }
}

void AdvertHelper::onExposure(const QString& slot)
{
    if (isSplash(slot)) {
        Global::shared().isAdShowing = true;
        // Remembered now, as endSplash uses it to decide whether the voice goes on.
        Global::shared().wasPlaying = isPlaying();
        m_splashEnd.start(10s);
    } else if (slot == PrefsAdverts::bannerMine()) {
        refreshBannerMine();
    }
}

void AdvertHelper::endSplash()
{
    Global::shared().isAdShowing = false;
    // The exchange clears the mark, so a skip followed by a completion resumes the voice once at
    // most.
    if (std::exchange(Global::shared().wasPlaying, false) && !isPlaying())
        play();
}

void AdvertHelper::onError(const QString& slot)
{
    Global::shared().isAdShowing = false;
    if (slot == PrefsAdverts::bannerMine()) {
        // A banner that failed is tried again after 10 seconds rather than the usual 30.
        refreshBannerMine(10s);
    } else if (isSplash(slot)) {
        if (m_retryAds.remove(slot)) {
            start(showSponsorAd(), QStringLiteral("showing a sponsor"));
        } else {
            m_retryAds.insert(slot);
            start(showSplashAd(), QStringLiteral("showing a splash"));
        }
    }
}

}
