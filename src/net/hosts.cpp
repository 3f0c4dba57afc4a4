#include "net/hosts.h"

#include "net/wire_url.h"

#include <QHostAddress>
#include <QNetworkCookie>
#include <QNetworkCookieJar>
#include <QNetworkInterface>
#include <QUrl>

#include <unicode/uspoof.h>

namespace reader::hosts {

namespace {

// Cookies can't be set for a whole "co.uk": Qt has the list of such names for them alone.
struct PublicSuffixes : QNetworkCookieJar {
    bool contains(const QString& domain) const
    {
        QNetworkCookie cookie;
        cookie.setDomain('.' + domain);
        QUrl below;
        below.setScheme(QStringLiteral("http"));
        below.setHost("x." + domain);
        return !validateCookie(cookie, below);
    }
};

// IPv6 has a way to write the addresses of IPv4.
QHostAddress addressOf(const QString& text)
{
    const QHostAddress address(text);
    bool isMapped = false;
    const quint32 mapped = address.toIPv4Address(&isMapped);
    return isMapped ? QHostAddress(mapped) : address;
}

}

QString hostOf(const QString& url) { return QUrl::fromEncoded(wireUrl(wholeUrl(url))).host(); }

QString registeredDomain(const QString& host)
{
    static const PublicSuffixes suffixes;
    if (!QHostAddress(host).isNull())
        return host;
    for (qsizetype dot = host.lastIndexOf(u'.'); dot > 0;) {
        dot = host.lastIndexOf(u'.', dot - 1);
        const QString domain = host.sliced(dot + 1);
        if (!suffixes.contains(domain))
            return domain;
    }
    return host;
}

QString shownHost(const QString& host)
{
    static const USpoofChecker* const checker = [] {
        UErrorCode error = U_ZERO_ERROR;
        USpoofChecker* checker = uspoof_open(&error);
        // Names in Chinese and Japanese have Latin letters, too.
        uspoof_setRestrictionLevel(checker, USPOOF_HIGHLY_RESTRICTIVE);
        uspoof_setChecks(checker, USPOOF_RESTRICTION_LEVEL, &error);
        return checker;
    }();
    const auto isPlain = [](QChar letter) { return letter.unicode() < 128; };
    const auto misleads = [&](const QString& word) {
        if (std::ranges::all_of(word, isPlain))
            return false;
        UErrorCode error = U_ZERO_ERROR;
        const auto* text = reinterpret_cast<const UChar*>(word.utf16());
        // What people take it for.
        std::array<UChar, 500> look;
        const int length = uspoof_getSkeleton(checker, 0, text, int(word.size()), look.data(), int(look.size()), &error);
        return U_FAILURE(error) || std::all_of(look.begin(), look.begin() + length, isPlain)
            || uspoof_check(checker, text, int(word.size()), nullptr, &error) != 0;
    };
    return std::ranges::any_of(host.split(u'.'), misleads) ? QString::fromLatin1(QUrl::toAce(host)) : host;
}

bool isLocal(const QString& peer, const QString& own)
{
    const QHostAddress address = addressOf(peer);
    // Not among them: 198.18.0.0/15 and fc00::/18, which transparent proxies give to every site.
    static const QList<std::pair<QHostAddress, int>> networks = [] {
        QList<std::pair<QHostAddress, int>> networks;
        for (const char* network : {"0.0.0.0/8", "10.0.0.0/8", "100.64.0.0/10", "127.0.0.0/8", "169.254.0.0/16", "172.16.0.0/12",
                 "192.168.0.0/16", "::/96", "fd00::/8", "fe80::/10", "fec0::/10"})
            networks += QHostAddress::parseSubnet(QString::fromLatin1(network));
        return networks;
    }();
    // At home every device has a public address of IPv6 too, and a site knows where the network begins.
    const QHostAddress here(own);
    const bool isNeighbour = here.protocol() == QHostAddress::IPv6Protocol && address.protocol() == QHostAddress::IPv6Protocol
        && address.isInSubnet(here, 64);
    return (!own.isEmpty() && peer == own) || isNeighbour
        || std::any_of(networks.begin(), networks.end(), [&](const auto& network) { return address.isInSubnet(network); });
}

bool isLocalHost(const QString& host)
{
    static constexpr QStringView ends[]
        = {u".localhost", u".local", u".lan", u".home", u".internal", u".localdomain", u".home.arpa"};
    // The root of all names may stand behind them as a dot.
    const QString name = host.endsWith(u'.') ? host.chopped(1) : host;
    const bool isNumber = !QHostAddress(name).isNull();
    return isNumber ? isLocal(name)
                    : !name.contains(u'.') || std::ranges::any_of(ends, [&](QStringView end) { return name.endsWith(end); });
}

bool isThisComputer(const QString& peer, const QString& own)
{
    // Whoever asks for one of its own addresses asks from the same, or from the first of those in the same network.
    const QHostAddress address = addressOf(peer);
    return address.isLoopback() || address == QHostAddress(QHostAddress::AnyIPv4) || address == addressOf(own)
        || QNetworkInterface::allAddresses().contains(address);
}

bool isProxy(const QString& peer, int port)
{
    for (const char* name : {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"}) {
        QString text = qEnvironmentVariable(name);
        if (text.isEmpty())
            continue;
        if (!text.contains(u"://"))
            text.prepend(u"http://");
        const QUrl proxy(text);
        const int usual = 1080;
        if (proxy.port(usual) != port)
            continue;
        // A name isn't looked up here.
        const QHostAddress address(proxy.host());
        if (address.isNull() || address == QHostAddress(peer))
            return true;
    }
    return false;
}

}
