// When adverts of the network are shown: over the window at a start and when the user comes back, but never soon after a click
// on one, and never to somebody without books.
#pragma once

#include "model/book.h"
#include "ui/adverts/advert_sdk.h"

#include <QObject>
#include <QSet>
#include <QTimer>

#include <memory>

namespace reader {

class AdvertHelper : public QObject {
    Q_OBJECT

public:
    static AdvertHelper& shared();

    // None on the desktop.
    std::unique_ptr<AdvertSdk> sdk;
    // The voice that reads aloud, which goes on after a splash.
    std::function<bool()> isPlaying = [] { return false; };
    std::function<void()> play = [] { };

    Task<> registerSdk();
    Task<> showSplashAd();
    // Shows the advert in place of a splash; something of our own without an argument.
    Task<> showSponsorAd(BookPtr advert = {});
    Task<> showEcMallAd();
    void refreshBannerMine(std::chrono::seconds delay = std::chrono::seconds(30));
    // The banner of the user's tab is there; it is made anew each time.
    QProperty<bool> rxBannerMine {false};

private:
    AdvertHelper();
    bool isReady() const;
    bool isDue() const;
    void onEvent(const QString& slot, const QString& advert, const QString& action);
    void onError(const QString& slot);
    void onExposure(const QString& slot);
    void endSplash();

    bool m_isRegistered = false;
    // Milliseconds since 1970; 0 before the first one.
    qint64 m_lastSplash = 0;
    // Each place gets a second try.
    QSet<QString> m_retryAds;
    QTimer m_banner;
    QTimer m_splashEnd;
    std::shared_ptr<void> m_busy;
};

}
