/*
 * Keeps a Deferred that is done while the machine is online, for tasks to await. setup links Qt's
 * network reports to update, which resolves or replaces it; isMobile and waitUntilOnline call
 * setup themselves.
 */
#include "base/connectivity_manager.h"

#include <QNetworkInformation>

namespace reader {

ConnectivityManager& ConnectivityManager::instance()
{
    static ConnectivityManager manager;
    return manager;
}

void ConnectivityManager::setup()
{
    if (std::exchange(m_isSetUp, true))
        return;
    if (!QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability)) {
        qWarning().noquote() << "Network: 读取网络状态失败:" << "no source of the network's state";
        return;
    }
    const auto* network = QNetworkInformation::instance();
    const auto follow = [this](QNetworkInformation::Reachability reachability) {
        // A local network may hold a proxy or the user's own sites.
        if (reachability != QNetworkInformation::Reachability::Unknown)
            update(reachability != QNetworkInformation::Reachability::Disconnected);
    };
    QObject::connect(network, &QNetworkInformation::reachabilityChanged, network, follow);
    // The signal tells only of changes, so the present state is read once by hand.
    follow(network->reachability());
}

bool ConnectivityManager::isMobile()
{
    setup();
    const auto* network = QNetworkInformation::instance();
    return network && network->transportMedium() == QNetworkInformation::TransportMedium::Cellular;
}

Task<> ConnectivityManager::waitUntilOnline()
{
    setup();
    // A copy, since update may replace the member during the wait.
    const auto online = m_online;
    co_await online;
}

void ConnectivityManager::update(bool online)
{
    // Replaced only when done: a repeated offline report must not discard one that tasks await.
    if (online)
        m_online.resolve();
    else if (isOnline())
        m_online = {};
}

}
