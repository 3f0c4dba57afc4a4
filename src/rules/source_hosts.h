// Pages are made by strangers and link to any host. Which ones a source means, its own text tells.
#pragma once

#include "model/base_source.h"
#include "net/http_client.h"

namespace reader {

class SourceHosts {
public:
    // Without a source, none.
    explicit SourceHosts(const BaseSource* source = nullptr);

    // Whether the source's `Authorization` and `Cookie` go to the host, for books, feeds and their pictures alike: the text
    // names it, or another one of the same registered domain.
    bool getsLogin(const QString& host) const;
    // Those of the headers that go to the address.
    TextMap headersFor(const QString& url, const TextMap& headers) const;
    // Whether the text names this very host. Others may not lie in the local network.
    bool names(const QString& host) const;

    // It shares the browser's cookies on the site of its own address, and where the user has signed in for it.
    const SourceCookies& cookies() const { return m_cookies; }
    // The user opens the page where one signs in for the source.
    static void noteLogin(const QString& source, const QString& page);
    // Once in an installation's life: sources that were signed in to while all shared all cookies stay so.
    static Task<> keepFormerLogins();

private:
    QString m_text;
    SourceCookies m_cookies;
};

}
