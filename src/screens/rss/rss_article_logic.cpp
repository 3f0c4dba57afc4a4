#include "screens/rss/rss_article_logic.h"

#include "base/html.h"
#include "base/network_utils.h"
#include "base/reg_exps.h"
#include "rules/rss_parser.h"
#include "ui/navigation/navigator.h"
#include "ui/web/open_link.h"

#include <QRegularExpression>

namespace reader {

namespace {

QVariantMap toMap(const TextMap& headers)
{
    QVariantMap map;
    for (const auto& [name, value] : headers)
        map.insert(name, value);
    return map;
}

// Descriptions are often whole articles in HTML.
QString plainText(const QString& html)
{
    constexpr qsizetype longestHtml = 20'000, longestText = 500;
    const QString text = RegExps::htmlTag().replace(html.left(longestHtml), u" "_qs);
    return unescapeHtml(text).simplified().left(longestText);
}

// What the list shows of the articles that aren't known yet: sites that have no more pages send an old one again.
QList<ArticleFace> facesOf(
    const QList<RssArticlePtr>& articles, QSet<QString>& known, const SourceHosts& hosts, const TextMap& headers)
{
    // A page of a site made to do harm may hold a million.
    constexpr qsizetype most = 10'000;
    QList<ArticleFace> faces;
    for (const RssArticlePtr& article : articles) {
        // Notices of one name may have no pages of their own.
        const QString text = plainText(article->description);
        QString key = article->link + u' ' + article->title;
        if (article->link.isEmpty())
            key += article->pubDate + text;
        if (known.contains(key) || faces.size() >= most)
            continue;
        known.insert(key);
        const QString image
            = article->image.isEmpty() ? QString() : NetworkUtils::getAbsoluteURL(article->origin, article->image, false);
        faces.append({key, article->title, text.isEmpty() ? shortened(article->pubDate) : text, image,
            toMap(hosts.headersFor(image, headers)), article});
    }
    return faces;
}

// What the article may embed: any player but frames of the very host that it names. One could lie unseen above a button, and a
// click there act for the user; others know that they lie in a foreign page. A policy can only tell what is allowed.
QString framesOf(const QString& html, const QString& address)
{
    constexpr qsizetype most = 50;
    static const QRegularExpression frame(
        u"<(?:i?frame|embed|object)\\b[^<>]*?//([a-z0-9.-]+)"_qs, QRegularExpression::CaseInsensitiveOption);
    const QString own = QUrl(address).host();
    QSet<QString> hosts;
    for (auto match = frame.globalMatch(html); match.hasNext() && hosts.size() < most;)
        hosts.insert(match.next().captured(1).toLower());
    hosts.remove(own);
    QString allowed;
    // "http" stands for "https", too.
    for (const QString& host : hosts) {
        allowed += u" http://%1:*"_qs.arg(host);
        if (!own.endsWith(u'.' + host))
            allowed += u" http://*.%1:*"_qs.arg(host);
    }
    return allowed.isEmpty() ? u" 'none'"_qs : allowed;
}

// The article's text as a page of its own, or none when there is no text, or more than a browser takes.
std::optional<QVariantMap> pageOf(const RssSourceFields& source, const QString& title, const QString& text,
    const QString& address, const SourceHosts& hosts, const TextMap& headers)
{
    constexpr qsizetype longest = 2'000'000;
    if (text.isEmpty() || text.size() > longest)
        return std::nullopt;
    // The text counts as a page of the site that it names, where the user may be signed in: its scripts would act for the user,
    // and so would its forms at the first click.
    const QString frames = framesOf(text, address);
    const QString html = u"<meta http-equiv=\"Content-Security-Policy\" content=\"script-src 'none'\">\n"_qs
        + u"<meta http-equiv=\"Content-Security-Policy\" content=\"form-action 'none'; connect-src 'none'; frame-src"_qs + frames
        + u"; object-src"_qs + frames + u"\">\n<title>"_qs + escapeHtml(title) + u"</title>\n"_qs
        + RssSourceAnalyze::clHtml(source, RssParserDefault::showLazyPictures(text));
    QVariantMap page {{u"data"_qs, html}, {u"baseUrl"_qs, address}, {u"historyUrl"_qs, address}};
    if (const QVariantMap sent = toMap(hosts.headersFor(address, headers)); !sent.isEmpty())
        page.insert(u"headers"_qs, sent);
    return page;
}

}

RssArticleLogic::RssArticleLogic(RssSourcePtr source, RssSourceAnalyze::Sort category)
    : m_source(std::move(source))
    , m_category(std::move(category))
    , m_articles({{"key", &ArticleFace::key}, {"title", &ArticleFace::title}, {"summary", &ArticleFace::summary},
          {"image", &ArticleFace::image}, {"imageHeaders", &ArticleFace::imageHeaders}})
{
}

PageTask<bool> RssArticleLogic::load(int page)
{
    const auto& [name, address] = m_category;
    const QString former = page > 1 ? m_request : QString();
    RssPage found = co_await RssSourceAnalyze::getArticles(name, address, m_source, page, former);
    const QString request = found.request;
    if (request == former) {
        // An address that doesn't count pages leads to one only: that says where the next one is.
        if (m_next.isEmpty() || m_next == address)
            co_return false;
        found = co_await RssSourceAnalyze::getArticles(name, m_next, m_source, std::nullopt);
    }
    if (!m_headers)
        m_headers = co_await RssSourceAnalyze::getHeaders(m_source);
    const auto job = [articles = found.articles, known = page == 1 ? QSet<QString>() : m_known,
                         hosts = SourceHosts(m_source.get()), headers = *m_headers]() mutable {
        const auto faces = facesOf(articles, known, hosts, headers);
        return std::pair(faces, known);
    };
    const auto [fresh, known] = co_await runOnPool(job);
    m_known = known;
    m_next = found.next.value_or(QString());
    m_request = request;
    if (page == 1)
        m_articles.setRecords(fresh);
    else
        m_articles.append(fresh);
    co_return !fresh.isEmpty();
}

void RssArticleLogic::open(const QString& key)
{
    const int row = m_articles.rowOf(key);
    if (row < 0 || key == m_opening)
        return;
    m_opening = key;
    emit openingChanged();
    m_show.stop();
    m_show = show(m_articles.records()[row].article);
    start(m_show, QStringLiteral("opening an article"));
    m_show.whenDone([this](const std::exception_ptr&) {
        m_opening.clear();
        emit openingChanged();
    });
}

PageTask<> RssArticleLogic::show(RssArticlePtr article)
{
    const QString address = NetworkUtils::getAbsoluteURL(article->origin, article->link, false);
    if (!m_source->ruleContent.isEmpty() && !article->link.isEmpty()) {
        try {
            article->content = co_await RssSourceAnalyze::getContent(article, m_source->ruleContent, m_source);
        } catch (...) {
            // The article's address may still show it.
            qWarning().noquote() << "reading an article:" << currentErrorText();
        }
    }
    QString text = article->content;
    if (article->link.isEmpty()) {
        // No other page shows the article: its beginning is better than nothing, and a browser takes no more.
        constexpr qsizetype longest = 200'000;
        text = (text.isEmpty() ? article->description : text).left(longest);
    }
    const auto job
        = [source = RssSourceFields(*m_source), title = article->title, text, address, hosts = SourceHosts(m_source.get()),
              headers = m_headers.value_or(TextMap())] { return pageOf(source, title, text, address, hosts, headers); };
    const auto page = co_await runOnPool(job);
    QVariantMap argument = page.value_or(QVariantMap());
    argument.insert(visitFor(m_source.get()));
    Navigator::shared().open(
        QStringLiteral("/web"), argument, {{"url", address}, {"title", article->title}, {"transcode", "true"}});
}

}
