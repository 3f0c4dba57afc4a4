// What the program needs of an advertising network. No desktop has one: until somebody brings it, nothing is advertised so.
#pragma once

#include "base/task.h"

#include <QString>

#include <functional>

namespace reader {

class AdvertSdk {
public:
    virtual ~AdvertSdk() = default;

    virtual Task<bool> setup(QString appId, bool dark) = 0;
    // These end when the advert is over, and fail when it can't be shown.
    virtual Task<> showSplash(QString slot) = 0;
    virtual Task<> showInterstitial(QString slot) = 0;
    virtual Task<> askForId() = 0;
    // "onAdLoaded", "onAdClicked", "onAdExposure", "onAdClosed", "onAdSkip", "onAdComplete" and "onAdError".
    std::function<void(const QString& slot, const QString& advert, const QString& action)> onEvent;
};

}
