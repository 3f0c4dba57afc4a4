#include "ui/web/open_link.h"

#include "base/screen.h"
#include "books/refused_text.h"
#include "model/rss_source.h"
#include "net/hosts.h"
#include "rules/source_rights.h"
#include "settings/net_link.h"
#include "settings/trans.h"
#include "ui/navigation/navigator.h"

#include <QDesktopServices>
#include <QProcess>
#include <QUrl>

namespace reader {

namespace {

const QString webPage = QStringLiteral("/web");

// Qt counts a link as opened when a helper program has started, which may find no program for it.
bool hasProgramFor(const QString& scheme)
{
    QProcess query;
    query.start(u"xdg-mime"_qs, {u"query"_qs, u"default"_qs, u"x-scheme-handler/"_qs + scheme});
    // Without the helper nobody knows whether there is a program.
    return !query.waitForFinished(2000) || !query.readAllStandardOutput().trimmed().isEmpty();
}

}

Task<bool> openWithProgram(QUrl url)
{
    // Links come from strangers: none may start what lies on this machine.
    if (url.scheme().isEmpty() || url.isLocalFile())
        co_return false;
    const QString kind = url.scheme();
    if (!co_await runOnPool([kind] { return hasProgramFor(kind); }))
        co_return false;
    // A browser knows what strangers send. Other programs take what the link holds for the user's own wish.
    if (kind != u"http" && kind != u"https") {
        constexpr qsizetype longest = 200;
        const QString link = QString::fromLatin1(url.toEncoded()).left(longest);
        if (!co_await Screen::shared().confirm(
                Trans::tr("web_program"), Trans::tr("web_programTips", {{"kind", kind}, {"link", link}})))
            co_return true;
    }
    co_return QDesktopServices::openUrl(url);
}

Task<bool> openLinkUrl(QString link)
{
    QUrl url(link.trimmed());
    if (link.isEmpty() || url.isLocalFile()) {
        Screen::shared().toast(Trans::tr("common_couldNotLaunch") + u": "_qs + link, ToastKind::error);
        co_return false;
    }
    if (co_await openWithProgram(url))
        co_return true;
    if (url.scheme().isEmpty())
        url = QUrl(u"https://"_qs + link.trimmed());
    else if (url.scheme() != u"http")
        url.setScheme(u"https"_qs);
    Navigator::shared().open(webPage, {}, {{u"url"_qs, url.toString(QUrl::FullyEncoded)}});
    co_return true;
}

QVariantMap visitFor(const BaseSource* source)
{
    if (!source)
        return {};
    return {{u"source"_qs, SourceRights::idOf(source->toJson())}, {u"home"_qs, source->key()},
        {u"staysHome"_qs, dynamic_cast<const RssSource*>(source) != nullptr}};
}

Task<> openPageFor(std::shared_ptr<const BaseSource> source, QList<std::pair<QString, QString>> parameters, bool staysHome)
{
    QVariantMap visit = visitFor(source.get());
    if (staysHome)
        visit[u"staysHome"_qs] = true;
    co_await Screen::shared().open(webPage, visit, parameters);
    // Many sites have no other page to sign in at.
    const auto address = std::ranges::find(parameters, u"url"_qs, &std::pair<QString, QString>::first)->second;
    RefusedText::noteSignIn(source ? source->key() : hosts::registeredDomain(hosts::hostOf(address)));
}

Task<> openLogin(std::shared_ptr<const BaseSource> source, QString page, QString title)
{
    const auto siteOf = [](const QString& url) { return hosts::registeredDomain(hosts::hostOf(url)); };
    const bool isShared = co_await SourceRights::signIn(source, page);
    // After a no the user can still sign in for the source alone, but not at another site.
    if (siteOf(page) != siteOf(source->key())) {
        if (!isShared)
            co_return;
        // Its page leads back to the source's own.
        co_await SourceRights::signIn(source, source->key());
    }
    co_await openPageFor(source, {{u"url"_qs, page}, {u"title"_qs, title}}, true);
}

bool makerAnswers()
{
    const bool isSet = NetLink::areSet();
    if (!isSet)
        Screen::shared().toast(Trans::tr("common_noMaker"));
    return isSet;
}

void openWeb(const QString& url, const QString& title)
{
    if (!url.isEmpty())
        Navigator::shared().open(webPage, {}, {{u"url"_qs, url}, {u"title"_qs, title}, {u"readonly"_qs, u"true"_qs}});
}

}
