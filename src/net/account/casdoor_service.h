// The user's account at the account service: signing in and out, and what can be changed in it. The user and the tokens live in
// the preferences.
//
// What asks the service answers false when it didn't work, and prints why. A reply that comes after the user has signed out, or
// in again, is dropped.
#pragma once

#include "base/task.h"
#include "model/user.h"
#include "net/account/casdoor.h"
#include "net/nm.h"

namespace reader {

class CasdoorService {
public:
    static CasdoorService& instance();

    // None when nobody is signed in.
    static std::optional<User> user();
    // What to call the user; empty without one.
    static QString nickname();
    // Calls the listener when there is another user, and when this one has changed.
    [[nodiscard]] static Subscription onChange(std::function<void()> listener);

    // Whether there is a token that hasn't expired.
    static bool isLoggedIn();
    // The same, once an expired token was renewed. Signs out when the service refuses to.
    Task<bool> ensureLoggedIn();

    // Ends quietly when the user closes the page. Fails with what to tell the user.
    Task<> signIn();
    // Fails when the tokens couldn't be deleted from the disk.
    Task<> signOut();

    Task<bool> refreshAccount();
    Task<bool> updateUser(Json fields);
    // The picture's address; empty when it didn't work.
    Task<QString> updateAvatar(QByteArray jpeg);
    // Types are "email" and "phone".
    Task<bool> sendVerificationCode(QString dest, QString type);
    Task<bool> resetEmailOrPhone(QString dest, QString type, QString code);
    Task<bool> verifyIdentification(QString idCard, QString name);
    Task<bool> deleteUserAccount();

private:
    // Nothing is sent with GET.
    using Body = std::variant<std::monostate, Json, FormData>;
    using Reply = std::optional<Json>;

    CasdoorService();
    static Task<Json> send(QString operation, QString accessToken, Casdoor::Query query = {}, Body body = {});
    // None unless the service has agreed.
    Task<Reply> call(QString operation, Casdoor::Query query = {}, Body body = {});
    Task<bool> refreshIfExpired();
    Deferred<> clearAuth();

    const Casdoor m_casdoor;
    SharedLoad<bool> m_check;
    // Another one after each sign-in and sign-out.
    int m_session = 0;
};

}
