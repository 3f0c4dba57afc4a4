// Pages are made by strangers and link to any host. Which ones a source means, its own text tells; where it may go beyond that,
// the user does.
#pragma once

#include "model/base_source.h"
#include "net/http_client.h"

namespace reader {

class SourceHosts {
public:
    // The hosts of the source; without one, none.
    explicit SourceHosts(const BaseSource* source = nullptr);

    // Whether the source's `Authorization` and `Cookie` go to the host, for books, feeds and their pictures alike: the text
    // names it, or another one of the same registered domain.
    bool getsLogin(const QString& host) const;
    // Those of the headers that may go to the address.
    TextMap headersFor(const QString& url, const TextMap& headers) const;
    // The source shares the browser's cookies where the user has signed in for it.
    const SourceCookies& cookies() const { return m_cookies; }

    // Whether it may ask a server in the local network: only the one that its own address names, once the user has agreed. A
    // voice may ask any that the user allows to voices.
    bool mayReach(const LocalServer& server) const;
    // Asks the user for that. False at once for every other server, and when the user has said no since the source was opened.
    static Task<bool> askFor(SourceHosts hosts, LocalServer server);
    // The question itself, for whatever else strangers have named so.
    static Task<bool> ask(QString name, LocalServer server);
    // The user opens the source by itself: from now on this record may ask.
    static void open(BaseSource& source);
    // The user wants to hear voices: after a no they may ask again.
    static void openVoices();

    // Pictures and sounds come without their source: they may lie on servers that the user has allowed to any.
    static bool mayShow(const LocalServer& server);
    // The user reads a page that no source has brought, and sees its pictures.
    static void allowPicturesOf(const QString& page);

    // For tests, whose sites all lie on this computer.
    inline static bool s_reachAll = false;

private:
    bool isOwn(const LocalServer& server) const;
    QString rightFor(const LocalServer& server) const;

    QString m_text;
    SourceCookies m_cookies;
    QString m_name;
    // The server of its own address.
    LocalServer m_own;
    // The source's id in SourceRights; one for all voices, since a speech server has many.
    QString m_id;
};

}
