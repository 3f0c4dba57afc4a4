// Carries cookies between the browser engine and the program's jar, for the sites that one web page is led through. A source
// for which the page was opened gets its share.
#pragma once

#include <QHash>
#include <QSet>
#include <QString>

#include <optional>

class QUrl;

namespace reader {

class BrowserEngine;

class PageCookies {
public:
    // For whom a page was opened, if for any source: what sites set as cookies meanwhile goes to the source, too.
    struct Source {
        // In SourceRights.
        QString id;
        // The source's own address.
        QString home;
        // The source gets no login from other sites than its own.
        bool staysHome = false;
    };
    PageCookies(BrowserEngine& engine, Source source);
    ~PageCookies();
    Q_DISABLE_COPY_MOVE(PageCookies)

    // Before the page asks a site, under that name.
    void visit(const QUrl& url, const QString& userAgent);
    // Gives the jar what the sites have set. The site of the address in view may still be setting cookies.
    void save(const QString& address);
    // From here on a link or the user leads to other sites, which are no business of the source.
    void onLoadEnd(const QString& address);
    void onClose(const QString& address);

private:
    // Names and values by site. Without them the source gets no login.
    using Before = QHash<QString, std::optional<QSet<QByteArray>>>;
    QSet<QString> takeUnsaved(const QString& address);
    static void save(BrowserEngine& engine, const QSet<QString>& sites, const QString& source, Before& before);

    static inline QSet<const PageCookies*> s_open;
    BrowserEngine& m_engine;
    const Source m_source;
    // Sites that the page was led through, and those among them whose cookies aren't in the jar yet.
    QSet<QString> m_sites;
    QSet<QString> m_unsaved;
    // The cookies that were there before the page was opened for the source.
    Before m_before;
    bool m_hasCome = false;
};

}
