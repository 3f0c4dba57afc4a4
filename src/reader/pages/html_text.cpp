/*
 * Builds one HTML document from a page's columns, with a style sheet from the theme and marks
 * around found words and the text that is read aloud. A new page, a changed area and newly known
 * picture widths lead to update(), which puts the whole text together again and reports it only
 * when it differs. A change of marks goes through remark(), which first checks whether this page
 * is concerned. Places count in the joined HTML, tags included.
 */
#include "reader/pages/html_text.h"

#include "base/enum_names.h"
#include "base/regex.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/simple_open_cc.h"
#include "reader/pages/mark_ink.h"
#include "reader/pages/safe_html.h"
#include "ui/web/open_link.h"

namespace reader {

namespace {

QString colorText(QColor color, float opacity = 1)
{
    // The alpha is written from 0 to 255: an opacity of 0.4 becomes 102.
    return u"rgba(%1,%2,%3,%4)"_qs.arg(color.red()).arg(color.green()).arg(color.blue()).arg(qRound(opacity * 255));
}

QString mark(const QString& text, qint64 start, const QString& keyword, std::optional<qint64> highlight)
{
    if (text.isEmpty())
        return text;
    QString marked = keyword.isEmpty() ? text : QString();
    if (!keyword.isEmpty()) {
        qsizetype offset = 0;
        for (const auto& [piece, isWord] :
            StringExt::splitTextWithHighlightWords(SimpleOpenCC::comparable(text), {SimpleOpenCC::comparable(keyword)})) {
            // The pieces are found in the comparable text but cut by length from the page's own,
            // which keeps its characters as written. This needs both texts to be equally long.
            const QString own = text.mid(offset, piece.size());
            marked += isWord ? u"<span class=\"keyword\">"_qs + own + u"</span>"_qs : own;
            offset += piece.size();
        }
    }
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
    // Only the text between tags is marked, so a keyword that also occurs inside a tag leaves it
    // whole. After one letter and a tag of 3 characters, the next piece begins at 4.
    for (const auto& match : tag.matchAll(html)) {
        marked += mark(html.mid(from, match.start() - from), from, keyword, highlight) + match.text(0);
        from = match.end();
    }
    return marked + mark(html.mid(from), from, keyword, highlight);
}

HtmlText::HtmlText(QObject* parent) : QObject(parent)
{
    m_adding.setSingleShot(true);
    m_adding.setInterval(100);
    m_adding.callOnTimeout(this, &HtmlText::update);
}

void HtmlText::setLogic(Reader3rdLogic* logic)
{
    m_logic = logic;
    connect(&logic->frame, &Read3rdFrame::areaChanged, this, &HtmlText::update);
    connect(logic, &Reader3rdLogic::marksChanged, this, &HtmlText::remark);
    update();
}

void HtmlText::setPage(const ReaderPageData& page)
{
    m_page = page;
    emit pageChanged();
    update();
}

QStringList HtmlText::pictures() const
{
    // Finds only images whose one attribute is the source, as they stand in the page before
    // update() adds widths to its own copy.
    static const Regex picture(u"<img src=\"([^\"]+)\">"_qs);
    QStringList sources;
    for (const auto& match : picture.matchAll(m_page.htmlColumns ? m_page.htmlColumns->join(QString()) : QString()))
        sources += match.text(1);
    sources.removeDuplicates();
    return sources;
}

void HtmlText::addPicture(const QString& source, double width)
{
    m_widths[source] = qRound(width);
    // A running timer isn't started again: pictures that come within 100 ms share one update, and
    // a steady stream can't put it off.
    if (!m_adding.isActive())
        m_adding.start();
}

void HtmlText::openLink(const QString& link) const
{
    const auto [title, isPlayable] = SafeHtml::linkTo(link, m_page.htmlColumns->join(QString()));
    if (isPlayable) {
        start(openLinkUrl(link), u"opening a link"_qs);
        return;
    }
    if (link.isEmpty())
        return;
    // The coroutine can outlive this call, and its frame keeps parameters but not captures, so
    // both strings are passed by value.
    const auto open = [](QString url, QString title) -> Task<> {
        co_await Screen::shared().open(u"/web"_qs, {}, {{u"url"_qs, url}, {u"title"_qs, title}});
    };
    start(open(link, title.isEmpty() ? link : title), QStringLiteral("opening a link"));
}

void HtmlText::remark()
{
    // update() notes the keyword and the place it used, so a signal that changes neither for this
    // page costs no new layout.
    if (!m_page.htmlColumns || (m_keyword == m_logic->ftsKeyword() && m_spoken == spokenPiece()))
        return;
    update();
    emit m_logic->flip.remarked(m_page);
}

// Where the text between two tags begins that is read aloud.
std::optional<qint64> HtmlText::spokenPiece() const
{
    const QString html = m_page.htmlColumns->join(QString());
    const auto place = m_logic->speech.placeIn(m_page.chUrl, html.size());
    // Goes back to the end of the last tag before the place. With no tag there, lastIndexOf gives
    // -1 and the text begins at 0.
    return place ? std::optional<qint64>(html.lastIndexOf('>', *place) + 1) : std::nullopt;
}

void HtmlText::update()
{
    if (!m_logic || !m_page.htmlColumns)
        return;
    const ScopeStyle& scope = m_logic->theme.pageStyle().of(TextScope::content);
    m_color = scope.text.color.value_or(Qt::gray);
    // Any other alignment is written as left.
    const bool isSided = scope.align == TextAlign::right || scope.align == TextAlign::center || scope.align == TextAlign::justify;
    const QColor ground = m_logic->frame.decorationOf(m_logic->flip.scrolls(), m_page.pageIdx).color;
    const auto marked = [&](float opacity) {
        return u"background-color: %1; color: %2;"_qs.arg(
            colorText(m_color, opacity), colorText(inkOnMark(m_color, ground, opacity)));
    };
    const QString style = u"body { color: %1; font-size: %2px; font-family: '%3'; letter-spacing: %4px; }"
                          " p, div { line-height: %5px; text-align: %6; }"
                          " .highlight { %7 } .keyword { %8 }"_qs.arg(colorText(m_color))
                              .arg(scope.text.fontSize)
                              .arg(scope.text.family)
                              .arg(scope.text.letterSpacing)
                              .arg(qRound(scope.text.lineHeight()))
                              .arg(isSided ? enumName(scope.align) : u"left"_qs, marked(0.4F), marked(0.6F));
    m_keyword = m_logic->ftsKeyword();
    m_spoken = spokenPiece();
    QString page = markup(m_page.htmlColumns->join(QString()), m_keyword, m_spoken);
    for (auto picture = m_widths.cbegin(); picture != m_widths.cend(); ++picture) {
        const QString source = "src=\"" + picture.key() + '"';
        // The source "a.png" with a known width of 300 is followed by width=300. Widths of
        // pictures that aren't on this page find nothing to replace.
        page.replace(source, source + u" width=%1"_qs.arg(picture.value()));
    }
    const QString text = u"<html><head><style>"_qs + style + u"</style></head><body><div>"_qs + page + u"</div></body></html>"_qs;
    // Setting the same text again would lay it out anew.
    if (text == m_text)
        return;
    m_text = text;
    emit changed();
}

}
