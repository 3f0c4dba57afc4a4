#include "reader/pages/html_text.h"

#include "base/enum_names.h"
#include "base/html.h"
#include "base/network_utils.h"
#include "base/regex.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "settings/trans.h"
#include "ui/books/book_extra.h"
#include "ui/navigation/routes.h"

namespace reader {

namespace {

QString colorText(QColor color, float opacity = 1)
{
    return u"rgba(%1,%2,%3,%4)"_qs.arg(color.red()).arg(color.green()).arg(color.blue()).arg(qRound(opacity * 255));
}

QString mark(const QString& text, qint64 start, const QString& keyword, std::optional<qint64> highlight)
{
    if (text.isEmpty())
        return text;
    QString marked = text;
    if (!keyword.isEmpty())
        marked.replace(
            keyword, u"<span class=\"keyword\">"_qs + keyword.toHtmlEscaped().replace(u"&quot;"_qs, u"\""_qs) + u"</span>"_qs);
    const bool isSpoken = highlight && start <= *highlight && *highlight < start + text.size();
    return isSpoken ? u"<span class=\"highlight\">"_qs + marked + u"</span>"_qs : marked;
}

}

QString HtmlText::markup(const QString& html, const QString& keyword, std::optional<qint64> highlight)
{
    if (keyword.isEmpty() && !highlight)
        return html;
    static const Regex tag(u"<[^>]*>"_qs);
    QString marked;
    qint64 from = 0;
    for (const auto& match : tag.matchAll(html)) {
        marked += mark(html.mid(from, match.start() - from), from, keyword, highlight) + match.text(0);
        from = match.end();
    }
    return marked + mark(html.mid(from), from, keyword, highlight);
}

void HtmlText::setLogic(Reader3rdLogic* logic)
{
    m_logic = logic;
    connect(&logic->frame, &Read3rdFrame::areaChanged, this, &HtmlText::update);
    connect(logic, &Reader3rdLogic::marksChanged, this, &HtmlText::update);
    update();
}

void HtmlText::setPage(const ReaderPageData& page)
{
    m_page = page;
    emit pageChanged();
    update();
}

void HtmlText::openLink(const QString& link) const
{
    if (m_playable.contains(link)) {
        start(openLinkUrl(link), u"opening a link"_qs);
        return;
    }
    static const Regex anchor(u"<a\\s[^>]*href\\s*=\\s*[\"']?([^\"'\\s>]+)[^>]*>([\\s\\S]*?)</a>"_qs), tag(u"<[^>]*>"_qs);
    QString title;
    for (const auto& match : anchor.matchAll(m_page.htmlColumns->join(QString()))) {
        if (match.text(1) == link)
            title = StringExt::trim(tag.replace(match.text(2), QString()));
    }
    if (link.isEmpty() || !routes::exists(u"/web"_qs))
        return;
    const auto open = [](QString url, QString title) -> Task<> {
        co_await Screen::shared().open(u"/web"_qs, {}, {{u"url"_qs, url}, {u"title"_qs, title}});
    };
    start(open(link, title.isEmpty() ? link : title), QStringLiteral("opening a link"));
}

// An element without an address that can be opened stays as it is: what it holds for such cases is shown.
QString HtmlText::withPlayLinks(const QString& html)
{
    static const Regex tag(u"<(/?)(audio|video)\\b([^>]*)>"_qs, Regex::IgnoreCase);
    static const Regex source(u"<source\\b([^>]*)>"_qs, Regex::IgnoreCase);
    static const Regex address(u"\\ssrc\\s*=\\s*(?:\"([^\"]*)\"|'([^']*)'|([^\\s\"'>]+))"_qs, Regex::IgnoreCase);
    m_playable.clear();
    const QString page = NetworkUtils::getAbsoluteURL(m_logic->book()->bookUrl, m_page.chUrl, false);
    const auto tags = tag.matchAll(html);
    QString linked;
    qsizetype from = 0;
    for (qsizetype i = 0; i < tags.size(); ++i) {
        if (!tags[i].text(1).isEmpty())
            continue;
        const bool isClosed = i + 1 < tags.size() && !tags[i + 1].text(1).isEmpty();
        const qsizetype end = isClosed ? tags[i + 1].end() : tags[i].end();
        auto link = address.match(tags[i].text(3));
        if (const auto child = source.match(html.mid(tags[i].end(), end - tags[i].end())); child && !link)
            link = address.match(child->text(1));
        if (!link)
            continue;
        const QString url
            = NetworkUtils::getAbsoluteURL(page, unescapeHtml(link->text(1) + link->text(2) + link->text(3)), false);
        if (!NetworkUtils::getBaseUrl(url))
            continue;
        m_playable.insert(url);
        linked += html.mid(from, tags[i].start() - from)
            + u"<a href=\"%1\">▶ %2</a>"_qs.arg(url.toHtmlEscaped(), Trans::tr("tts_play"));
        from = end;
    }
    return linked + html.mid(from);
}

void HtmlText::update()
{
    if (!m_logic || !m_page.htmlColumns)
        return;
    const ScopeStyle& scope = m_logic->theme.pageStyle().of(TextScope::content);
    m_color = scope.text.color.value_or(Qt::gray);
    const bool isSided = scope.align == TextAlign::right || scope.align == TextAlign::center || scope.align == TextAlign::justify;
    const QString style
        = u"body { color: %1; font-size: %2px; font-family: '%3'; letter-spacing: %4px; }"
          " p, div { line-height: %5%; text-align: %6; }"
          " .highlight { background-color: %7; } .keyword { background-color: %8; }"_qs.arg(colorText(m_color))
              .arg(scope.text.fontSize)
              .arg(scope.text.family)
              .arg(scope.text.letterSpacing)
              .arg(qRound(scope.text.height * 100))
              .arg(isSided ? enumName(scope.align) : u"left"_qs, colorText(m_color, 0.4F), colorText(m_color, 0.6F));
    const QString text = u"<html><head><style>"_qs + style + u"</style></head><body><div>"_qs
        + withPlayLinks(markup(m_page.htmlColumns->join(QString()), m_logic->ftsKeyword(), {})) + u"</div></body></html>"_qs;
    // Setting the same text again would lay it out anew.
    if (text == m_text)
        return;
    m_text = text;
    emit changed();
}

}
