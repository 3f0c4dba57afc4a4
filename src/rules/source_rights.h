// What the user has allowed a source beyond what everybody gets: to share the browser's cookies where the user has signed in for
// it, and to reach the server in the local network that its own address names.
//
// It holds for the source's rules as they are then. Whatever an import, a backup or a net disk has changed has no rights; what
// the user changes by hand keeps them. They lie beside the library, where nothing gets from outside.
#pragma once

#include "model/base_source.h"
#include "net/http_client.h"

#include <QNetworkCookie>
#include <QStringList>

namespace reader {

class SourceRights {
public:
    // Stands for the rules of a source, whatever lists and checks change about it.
    static QString idOf(Json source);
    // On any thread. Without any, nothing is allowed.
    explicit SourceRights(QString id);
    void store() const;

    const QString id;
    // The name under which its own cookies are kept, on sites where it doesn't share the browser's. Other rules under the same
    // address have another one.
    QString cookies;
    // The sites where the source shares the browser's cookies.
    QStringList sites;
    // The servers in the local network that the source may ask.
    QStringList servers;

    // The user wants to sign in for the source on that page. It gets the cookies that its own site sets from now on. Those that
    // the browser has already, and another site's, it shares after a question. False without a yes.
    static Task<bool> signIn(std::shared_ptr<const BaseSource> source, QString page);
    // The user was on a site for the source, and these are the site's cookies now. The source gets those that weren't there
    // before, as "name=value", and what is renewed of its own, which `before` then has, too. Without `before` it gets only what
    // proves that no machine asks.
    static void addCookies(
        const QString& id, const QString& address, QList<QNetworkCookie> cookies, std::optional<QSet<QByteArray>>& before);
    // The user has changed the source.
    static void carryOver(const Json& before, const Json& source);
    // Keeps the rights that the user gave by signing in while they still belonged to addresses. Once in an installation's life.
    static Task<> keepFormer();

private:
    bool lacksCookies(const QString& site) const;
};

}
