/*
 * Signs the user in and out, renews tokens and changes the account, keeping user and tokens in the
 * preferences. Most account requests go through call(), which first has ensureLoggedIn() renew an
 * expired token, then uses send() and judges the reply. signIn() and signOut() use send()
 * directly. Since every wait may see the user change, the coroutines remember m_session before it
 * and drop their result if the number differs afterwards.
 */
#include "net/account/casdoor_service.h"

#include "base/event_bus.h"
#include "base/events.h"
#include "base/screen.h"
#include "settings/prefs_account.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"

#include <QDateTime>
#include <QDebug>
#include <QUrlQuery>

namespace reader {

namespace {

const QString kAppName = QStringLiteral("com.mirt.reader");

// A missing text and an empty one become the same, so callers need only test for empty.
QString textAt(const Json& json, const char* key) { return textOf(at(json, key)).value_or(QString()); }

bool isSuccess(const Json& reply) { return textAt(reply, "status") == u"ok"; }

bool isKnown(const User& user) { return user.id && !user.id->isEmpty() && user.owner && !user.owner->isEmpty(); }

// By which the service knows the user.
QString keyOf(const User& user) { return user.owner.value_or(QString()) + u'/' + user.name.value_or(QString()); }

void store(const User& user) { PrefsSystem::casdoorUser.set(user.toJson()); }

// Any text counts as a token that never expires, unless it is a JSON web token that says otherwise.
bool hasExpired(const QString& token)
{
    // In "a.b.c" the payload is "b". A token without a readable payload or a numeric "exp" counts
    // as not expired.
    const auto payload = parseJson(QByteArray::fromBase64(token.section(u'.', 1, 1).toUtf8(), QByteArray::Base64UrlEncoding));
    const Json expiry = payload ? at(*payload, "exp") : Json();
    // Both sides are in seconds, and the token has already expired in the very second that "exp"
    // names.
    return expiry.is_number() && double(QDateTime::currentSecsSinceEpoch()) >= expiry.get<double>();
}

// What the service answers to a request for tokens. A page that someone else sends in its place, as in a hotel, is an error.
Task<Json> requestTokens(QString path, Json fields)
{
    NM::Options options;
    options.contentType = QStringLiteral("application/x-www-form-urlencoded");
    Json reply = co_await NM::post(Casdoor::address(path), std::move(fields), std::move(options));
    if (!reply.is_object())
        throw HttpError(HttpErrorKind::badResponse, QStringLiteral("no tokens"));
    co_return reply;
}

// Where an uploaded file lies; empty when the reply doesn't say.
QString resourceUrl(const Json& reply)
{
    // Either part may be the address itself or an object that holds it; "data2" is tried only when
    // "data" gives nothing.
    for (const char* part : {"data", "data2"}) {
        const Json& value = at(reply, part);
        QString url = textOf(value).value_or(QString());
        for (const char* key : {"url", "resourceUrl", "path"}) {
            if (url.isEmpty())
                url = textAt(value, key);
        }
        if (url.startsWith(u"http://") || url.startsWith(u"https://"))
            return url;
        // A relative path gets exactly one leading slash: "//files/a.jpg" becomes "/files/a.jpg"
        // at the service.
        while (url.startsWith(u'/'))
            url.remove(0, 1);
        if (!url.isEmpty())
            return Casdoor::address(u'/' + url);
    }
    return {};
}

}

CasdoorService& CasdoorService::instance()
{
    static CasdoorService service;
    return service;
}

CasdoorService::CasdoorService()
{
    // Tokens of nobody are of no use.
    if (!user() && !Prefs::accountBox().keys().isEmpty())
        clearAuth();
}

std::optional<User> CasdoorService::user()
{
    // A stored record without an id or owner counts as no user at all.
    const auto stored = PrefsSystem::casdoorUser();
    auto user = stored ? User::fromJson(*stored) : User();
    return isKnown(user) ? std::optional(std::move(user)) : std::nullopt;
}

QString CasdoorService::nickname()
{
    const User user = CasdoorService::user().value_or(User());
    const QString displayed = user.displayName.value_or(QString());
    return displayed.isEmpty() ? user.name.value_or(QString()) : displayed;
}

Subscription CasdoorService::onChange(std::function<void()> listener)
{
    // Watches only the stored user; a renewed token alone doesn't call the listener.
    return Prefs::accountBox().onChange(
        QStringLiteral("casdoorUser"), [listener = std::move(listener)](const Box::Change&) { listener(); });
}

bool CasdoorService::isLoggedIn()
{
    const QString accessToken = PrefsSystem::accessToken();
    // The id token counts only when there is no access token: an expired access token isn't made
    // up for by a valid id token.
    const QString token = accessToken.isEmpty() ? PrefsSystem::idToken() : accessToken;
    return user() && !token.isEmpty() && !hasExpired(token);
}

Task<bool> CasdoorService::ensureLoggedIn()
{
    return m_check.run([this] { return refreshIfExpired(); });
}

Task<bool> CasdoorService::refreshIfExpired()
{
    const QString refreshToken = PrefsSystem::refreshToken();
    // An id token alone isn't enough here, although isLoggedIn() accepts it, because requests need
    // an access token.
    if (!user() || (PrefsSystem::accessToken().isEmpty() && refreshToken.isEmpty()))
        co_return false;
    if (isLoggedIn())
        co_return true;
    // The token has expired and nothing can renew it, so the login is over.
    if (refreshToken.isEmpty()) {
        clearAuth();
        co_return false;
    }

    // Signing in or out during the request changes m_session, and the reply then belongs to a
    // login that is gone.
    const int session = m_session;
    Json reply;
    bool isRefused = false;
    try {
        reply = co_await requestTokens("/api/login/oauth/refresh_token",
            Json {{"grant_type", "refresh_token"}, {"refresh_token", refreshToken}, {"scope", "read"},
                {"client_id", PrefsAccount::clientId()}});
        // An answer without an access token is a refusal too, whatever its HTTP status.
        isRefused = textAt(reply, "access_token").isEmpty();
    } catch (const HttpError& error) {
        const int status = error.response.status;
        // Only these statuses end the login. After a 503 or a lost connection the tokens stay, and
        // a later call can try again.
        isRefused = status == 400 || status == 401 || status == 403;
        qWarning().noquote() << "ensureLoggedIn:" << error.message();
    } catch (...) {
        printFailure(QStringLiteral("ensureLoggedIn"), std::current_exception());
    }
    // Has to come before clearAuth(), or a late refusal of the old token would sign out the new
    // user.
    if (session != m_session)
        co_return false;
    if (isRefused)
        clearAuth();
    // The reply is still null when the request failed without being a refusal.
    if (isRefused || reply.is_null())
        co_return false;

    PrefsSystem::accessToken.set(textAt(reply, "access_token"));
    // The service may leave out these two tokens; the stored ones then stay in use.
    if (const QString token = textAt(reply, "id_token"); !token.isEmpty())
        PrefsSystem::idToken.set(token);
    if (const QString token = textAt(reply, "refresh_token"); !token.isEmpty())
        PrefsSystem::refreshToken.set(token);
    // Also when this computer's clock is wrong.
    co_return true;
}

// Neither checks the login nor judges the reply. That lets signIn() use a token that isn't stored
// yet. The parameters are values because the coroutine may outlive the caller's temporaries.
Task<Json> CasdoorService::send(QString operation, QString accessToken, Casdoor::Query query, Body body)
{
    const QString url = Casdoor::address("/api/" + operation, query);
    HttpHeaders headers;
    if (!accessToken.isEmpty())
        headers.emplace_back("Authorization", "Bearer " + accessToken);
    // An empty variant means GET, whereas a null Json still means POST. Callers pass Json() to
    // post without fields.
    if (std::holds_alternative<std::monostate>(body))
        co_return co_await NM::get(url, {}, headers);
    NM::Options options;
    options.headers = headers;
    if (auto* form = std::get_if<FormData>(&body))
        co_return co_await NM::post(url, std::move(*form), std::move(options));
    co_return co_await NM::post(url, std::get<Json>(body), std::move(options));
}

Task<CasdoorService::Reply> CasdoorService::call(QString operation, Casdoor::Query query, Body body)
{
    // Taken before the login check, which waits too and may itself sign the user out.
    const int session = m_session;
    // The service's refusal of an expired token would sign the user out.
    if (!co_await ensureLoggedIn() || session != m_session)
        co_return std::nullopt;
    Json reply;
    try {
        reply = co_await send(operation, PrefsSystem::accessToken(), std::move(query), std::move(body));
    } catch (...) {
        printFailure(operation, std::current_exception());
        co_return std::nullopt;
    }
    // Checked before the message is read, so that an old login's refusal can't end a new one.
    if (session != m_session)
        co_return std::nullopt;
    if (isSuccess(reply))
        co_return reply;

    const QString message = textAt(reply, "msg");
    qWarning().noquote() << "--> account:" << operation << message;
    // The service tells of a lost login only in words. "Please login first" contains "login" and
    // signs the user out; other messages just make the call fail.
    for (const char* reason : {"access token", "refresh token", "login"}) {
        if (message.contains(QLatin1String(reason), Qt::CaseInsensitive)) {
            clearAuth();
            break;
        }
    }
    co_return std::nullopt;
}

Deferred<> CasdoorService::clearAuth()
{
    // This is no coroutine, so the number changes at once, even for callers that don't await the
    // result. Only signOut() awaits it, to learn whether the deletion failed.
    ++m_session;
    m_check = {};
    return PrefsSystem::clearLoginInfo();
}

Task<> CasdoorService::signIn()
{
    if (!Casdoor::isConfigured()) {
        Screen::shared().toast(Trans::tr("common_unsupported"));
        co_return;
    }
    const QVariant page = co_await Screen::shared().open(
        "/web", {}, {{"url", m_casdoor.getSigninUrl()}, {"callback", PrefsAccount::redirectUri()}});
    const QString callback = page.toString();
    // Nothing has been touched yet, so closing the page leaves an earlier login as it was.
    if (callback.isEmpty())
        co_return;
    // Comes before the code is used: a callback with another state doesn't belong to this sign-in.
    if (!m_casdoor.isState(callback))
        throw Error(QStringLiteral("state mismatch"));
    const QString code = QUrlQuery(QUrl(callback)).queryItemValue("code", QUrl::FullyDecoded);
    if (code.isEmpty())
        throw Error(QStringLiteral("missing code in callback url"));

    // From here on replies for the previous login are dropped, even if this sign-in fails. Of two
    // overlapping sign-ins only the later one can store its result.
    const int session = ++m_session;
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    // Tokens and user stay in local variables until both are complete, so a failure leaves the
    // stored ones untouched.
    Json tokens;
    User user;
    try {
        tokens = co_await requestTokens("/api/login/oauth/access_token",
            Json {{"client_id", PrefsAccount::clientId()}, {"grant_type", "authorization_code"}, {"code", code},
                {"code_verifier", m_casdoor.codeVerifier()}});
        if (const QString token = textAt(tokens, "access_token"); !token.isEmpty()) {
            const Json reply = co_await send("get-account", token);
            if (isSuccess(reply))
                user = User::fromJson(at(reply, "data"));
        }
    } catch (const HttpError& error) {
        throw Error(NM::errorMessageOf(error));
    }
    // Covers a missing access token, a refused account request and a record without id or owner.
    if (!isKnown(user))
        throw Error(Trans::tr("dio_badResponse"));
    if (session != m_session)
        co_return;

    // A check begun with the old tokens must not answer for the new ones.
    m_check = {};
    PrefsSystem::accessToken.set(textAt(tokens, "access_token"));
    // Unlike a renewal, this also stores empty tokens, so that none of the previous user's remain.
    PrefsSystem::idToken.set(textAt(tokens, "id_token"));
    PrefsSystem::refreshToken.set(textAt(tokens, "refresh_token"));
    // Follows the tokens, so that they are in place when listeners hear of the new user.
    store(user);
    Event::bus().fire(LoginSuccessEvent {*user.id});
}

Task<> CasdoorService::signOut()
{
    // The service is told only while the login holds. Whether that works or not, the tokens are
    // deleted here.
    if (co_await ensureLoggedIn()) {
        try {
            co_await send("logout", PrefsSystem::accessToken(), {}, Json());
        } catch (...) {
            qWarning().noquote() << "signOut failed:" << currentErrorText();
        }
    }
    co_await clearAuth();
}

Task<bool> CasdoorService::refreshAccount()
{
    // Kept to notice a change, such as one by updateUser(), made while the request is under way.
    const auto before = PrefsSystem::casdoorUser();
    const Reply reply = co_await call("get-account");
    const User user = reply ? User::fromJson(at(*reply, "data")) : User();
    if (!isKnown(user))
        co_return false;
    // What was changed meanwhile may not be in it.
    if (PrefsSystem::casdoorUser() == before)
        store(user);
    // True means that the service sent a usable account, even if it wasn't stored.
    co_return true;
}

Task<bool> CasdoorService::updateUser(Json fields)
{
    const auto user = CasdoorService::user();
    if (!user || fields.empty())
        co_return false;
    // Names the fields to change: avatar and tag give "avatar,tag".
    QStringList columns;
    for (const auto& field : fields.items())
        columns += QString::fromStdString(field.key());
    if (!co_await call("update-user", {{"columns", columns.join(',')}, {"id", keyOf(*user)}}, fields))
        co_return false;
    // Read anew after the wait. Only the sent fields are replaced, so other changes made meanwhile
    // are kept.
    Json changed = PrefsSystem::casdoorUser().value_or(Json::object());
    changed.update(fields);
    store(User::fromJson(changed));
    co_return true;
}

Task<QString> CasdoorService::updateAvatar(QByteArray jpeg)
{
    const auto user = CasdoorService::user();
    if (!user)
        co_return QString();
    const QString owner = user->owner.value_or(QString());
    const QString name = user->name.value_or(QString());
    const QString fileName = name + ".jpg";
    // Owner "a" and name "b" give the path "avatar/a/b.jpg", the same for each upload by that
    // user.
    const Casdoor::Query query {{"owner", owner}, {"user", name}, {"application", kAppName},
        {"fullFilePath", "avatar/" + owner + u'/' + fileName}, {"provider", QString()}, {"tag", "avatar"}};
    const Reply reply = co_await call("upload-resource", query, FormData {{}, {{"file", fileName, jpeg}}});
    const QString url = reply ? resourceUrl(*reply) : QString();
    // The upload alone isn't enough: if the address can't be saved in the account, the result is
    // empty as well.
    if (url.isEmpty() || !co_await updateUser(Json {{"avatar", url}}))
        co_return QString();
    co_return url;
}

Task<bool> CasdoorService::sendVerificationCode(QString dest, QString type)
{
    // Without a user the key would be just "/", but call() then gives up before anything is sent.
    const User user = CasdoorService::user().value_or(User());
    Json body {{"type", type}, {"dest", dest}, {"method", "reset"}};
    if (type == u"phone")
        body["countryCode"] = "CN";
    const Casdoor::Query query {{"id", keyOf(user)}, {"type", type}, {"dest", dest}, {"captchaType", "none"},
        {"applicationId", "admin/" + kAppName}, {"method", "reset"}};
    co_return (co_await call("send-verification-code", query, body)).has_value();
}

Task<bool> CasdoorService::resetEmailOrPhone(QString dest, QString type, QString code)
{
    const User user = CasdoorService::user().value_or(User());
    Casdoor::Query query {{"id", keyOf(user)}, {"type", type}, {"dest", dest}, {"code", code}};
    if (type == u"phone")
        query.emplace_back("countryCode", "CN");
    if (!co_await call("reset-email-or-phone", query, Json()))
        co_return false;
    // Its result is ignored, since the service has already made the change. If reading the account
    // fails, the stored user keeps the old value for now.
    co_await refreshAccount();
    co_return true;
}

Task<bool> CasdoorService::verifyIdentification(QString idCard, QString name)
{
    if (!co_await call("verify-identification", {}, Json {{"name", name}, {"idCard", idCard}}))
        co_return false;
    // The result is that of the update: a confirmed identity that can't be saved in the account
    // gives false.
    co_return co_await updateUser(Json {{"realName", name}, {"idCard", idCard}});
}

Task<bool> CasdoorService::deleteUserAccount()
{
    const auto user = CasdoorService::user();
    // The test for a user comes first, because the key and the body are both made from it.
    if (!user || !co_await call("delete-user", {{"id", keyOf(*user)}}, user->toJson()))
        co_return false;
    // Only after the service has agreed; a refused deletion doesn't by itself end the login.
    clearAuth();
    co_return true;
}

}
