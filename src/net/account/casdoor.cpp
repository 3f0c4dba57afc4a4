/*
 * Builds the addresses for signing in at the account service and checks the one that comes back.
 * Each Casdoor object draws its verifier, nonce and state once; getSigninUrl() sends the state and
 * a hash of the verifier, isState() compares the returned state, and the verifier itself is later
 * sent with the code.
 */
#include "net/account/casdoor.h"

#include "net/http_client.h"
#include "settings/prefs_account.h"

#include <QCryptographicHash>
#include <QRandomGenerator>
#include <QUrl>
#include <QUrlQuery>

namespace reader {

bool Casdoor::isConfigured()
{
    return !PrefsAccount::endpoint().isEmpty() && !PrefsAccount::clientId().isEmpty() && !PrefsAccount::redirectUri().isEmpty();
}

QString Casdoor::address(const QString& path, const Query& query)
{
    QString endpoint = PrefsAccount::endpoint().trimmed();
    // Without a scheme QUrl would take the host for a path.
    if (!endpoint.contains(QLatin1String("://")))
        endpoint.prepend(QLatin1String("https://"));
    const QUrl::FormattingOptions rest = QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment;
    const QString parameters = query.empty() ? QString() : u'?' + QString::fromLatin1(http::formEncode(query));
    return QUrl(endpoint).toString(rest | QUrl::FullyEncoded) + path + parameters;
}

QString Casdoor::getSigninUrl() const
{
    return address(u"/login/oauth/authorize"_qs,
        {{"client_id", PrefsAccount::clientId()}, {"response_type", "code"}, {"scope", "openid profile email"},
            {"state", m_state}, {"code_challenge_method", "S256"}, {"nonce", m_nonce},
            {"code_challenge", generateCodeChallenge(m_codeVerifier)}, {"redirect_uri", PrefsAccount::redirectUri()}});
}

bool Casdoor::isState(const QString& url) const
{
    // An address without a state gives an empty text, which never equals the 32 characters drawn
    // here.
    return QUrlQuery(QUrl(url)).queryItemValue(QStringLiteral("state"), QUrl::FullyDecoded) == m_state;
}

QString Casdoor::generateRandomString(int length)
{
    constexpr QLatin1StringView letters("AaBbCcDdEeFfGgHhIiJjKkLlMmNnOoPpQqRrSsTtUuVvWwXxYyZz1234567890");
    QString text;
    // The system generator is fit for secrets, and bounded() excludes its limit, so the index
    // stays within the letters.
    for (int i = 0; i < length; ++i)
        text += letters[QRandomGenerator::system()->bounded(int(letters.size()))];
    return text;
}

QString Casdoor::generateCodeChallenge(const QString& verifier)
{
    // The 32 bytes of the digest become 43 characters once the padding is left out.
    const QByteArray digest = QCryptographicHash::hash(verifier.toUtf8(), QCryptographicHash::Sha256);
    return QString::fromLatin1(digest.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

}
