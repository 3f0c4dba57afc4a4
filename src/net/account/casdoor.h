// How the program signs in at the account service: OAuth2 with an authorisation code and PKCE (RFC 7636).
#pragma once

#include <QString>

#include <utility>
#include <vector>

namespace reader {

class Casdoor {
public:
    using Query = std::vector<std::pair<QString, QString>>;

    static bool isConfigured();
    // An address at the service.
    static QString address(const QString& path, const Query& query = {});

    QString getSigninUrl() const;
    // Whether the address answers a sign-in that began here.
    bool isState(const QString& url) const;
    const QString& codeVerifier() const { return m_codeVerifier; }

    static QString generateRandomString(int length);
    static QString generateCodeChallenge(const QString& verifier);

private:
    const QString m_codeVerifier = generateRandomString(43);
    const QString m_nonce = generateRandomString(32);
    const QString m_state = generateRandomString(32);
};

}
