#include "rules/rss_parser.h"

#include "base/html.h"
#include "base/network_utils.h"
#include "base/reg_exps.h"
#include "base/regex.h"
#include "base/string_ext.h"
#include "base/task.h"
#include "rules/analyze_rule.h"
#include "rules/source_texts.h"
#include "settings/trans.h"

#include <QXmlStreamReader>

namespace reader {

namespace {

// On one page, as for books.
constexpr qsizetype kMostArticles = 5000;

struct ItemRules {
    SourceRules title;
    SourceRules pubDate;
    SourceRules description;
    SourceRules image;
    SourceRules link;
};

RssArticlePtr getItem(
    AnalyzeRule& rule, const RuleValue& item, const ItemRules& rules, const QString& variable, const RssSource& source)
{
    auto article = std::make_shared<RssArticle>();
    article->variable = variable;
    rule.state.ruleData = article;
    rule.state.areRecordsBound = false;
    rule.setContent(item);
    article->title = shortened(rule.getStringFromRules(rules.title));
    article->pubDate = rule.getStringFromRules(rules.pubDate);
    if (!rules.description.empty())
        article->description = rule.getStringFromRules(rules.description);
    article->image = rule.getStringFromRules(rules.image, {}, true);
    article->link = NetworkUtils::getAbsoluteURL(source.sourceUrl, rule.getStringFromRules(rules.link), false);
    return StringExt::trim(article->title).isEmpty() ? nullptr : article;
}

std::optional<QString> nextPage(AnalyzeRule& rule, const QString& nextRule, const QString& sortUrl)
{
    if (nextRule.isEmpty())
        return {};
    // The caller then asks for the next number of the same address.
    if (nextRule.compare(u"PAGE", Qt::CaseInsensitive) == 0)
        return sortUrl;
    // A list rule that is a regular expression is for the items alone.
    const bool isRegex = std::exchange(rule.state.isRegex, false);
    const QString link = rule.getString(nextRule);
    rule.state.isRegex = isRegex;
    return leadsToPage(link) ? NetworkUtils::getAbsoluteURL(sortUrl, link) : QString();
}

// Feeds write HTML's names for characters without declaring them. Other names stand for themselves.
class HtmlEntities : public QXmlStreamEntityResolver {
public:
    QString resolveUndeclaredEntity(const QString& name) override { return unescapeHtml(u'&' + name + u';').toHtmlEscaped(); }
};

bool isXml(char32_t c) { return c >= u' ' ? c != 0xFFFE && c != 0xFFFF : c == u'\t' || c == u'\n' || c == u'\r'; }

// Whether the text, which follows an "&", makes a reference of it.
bool isReference(QStringView text)
{
    constexpr qsizetype longest = 40;
    const qsizetype end = text.first(std::min(text.size(), longest)).indexOf(u';');
    if (end < 1)
        return false;
    const QStringView name = text.first(end);
    if (name[0] != u'#')
        return std::ranges::all_of(name, [](QChar c) { return c.isLetterOrNumber() || c == u'_'; });
    const bool isHex = name.startsWith(u"#x");
    bool isNumber = false;
    const uint code = name.sliced(isHex ? 2 : 1).toUInt(&isNumber, isHex ? 16 : 10);
    return isNumber && isXml(code);
}

// Whether the text, which follows a "<", makes a tag of it.
bool beginsTag(QStringView text) { return !text.isEmpty() && (text[0].isLetter() || QStringView(u"/!?_:").contains(text[0])); }

// Feeds are put together from texts of all kinds: an "&" that begins no reference and a "<" that begins no tag stand for
// themselves, and characters that XML doesn't know are left out.
QString repaired(const QString& xml)
{
    QString text;
    text.reserve(xml.size());
    // Up to here nothing is a reference.
    qsizetype literalEnd = 0;
    // The parser compares each attribute of a tag with all others.
    constexpr int mostAttributes = 1000;
    bool isTag = false;
    int attributes = 0;
    for (qsizetype i = 0; i < xml.size(); ++i) {
        const QChar c = xml[i];
        if (!isXml(c.unicode()))
            continue;
        const QStringView rest = QStringView(xml).sliced(i + 1);
        if (i >= literalEnd && c == u'<' && !beginsTag(rest)) {
            text += u"&lt;";
            continue;
        }
        text += c;
        if (i < literalEnd)
            continue;
        if (c == u'<' && rest.startsWith(u"![CDATA[")) {
            const qsizetype end = xml.indexOf(u"]]>", i);
            literalEnd = end < 0 ? xml.size() : end;
        } else if (c == u'&' && !isReference(rest)) {
            text += u"amp;";
        }
        if (c == u'<' || c == u'>') {
            isTag = c == u'<';
            attributes = 0;
        } else if (isTag && c == u'=' && ++attributes > mostAttributes) {
            throw Error(Trans::tr("rssSource_unreadable"));
        }
    }
    return text;
}

// The text was decoded already, whatever charset its declarations name. Besides its own it may have got one on the way.
QString withoutDeclarations(const QString& xml)
{
    QString text = StringExt::trim(xml);
    for (int i = 0; i < 2 && text.startsWith(u"<?xml "); ++i) {
        const qsizetype end = text.indexOf(u"?>");
        if (end < 0)
            break;
        text = StringExt::trim(text.sliced(end + 2));
    }
    return text;
}

void addImage(RssArticle& article, const QString& html)
{
    if (article.image.isEmpty())
        article.image = unescapeHtml(RssParserDefault::getImageUrl(RssParserDefault::showLazyPictures(html)).value_or(QString()));
}

// What RSS and Atom call the parts of an article.
struct Names {
    QString item;
    QString description;
    QString content;
    QString date;
};
const Names rss {u"item"_qs, u"description"_qs, u"content:encoded"_qs, u"pubDate"_qs};
const Names atom {u"entry"_qs, u"summary"_qs, u"content"_qs, u"updated"_qs};

// The text of the element at whose start the reader stands, with that of all elements in it. Sites nest them as deeply as they
// like.
QString readText(QXmlStreamReader& xml)
{
    QString text;
    for (int depth = 1; depth > 0 && !xml.atEnd();) {
        const auto token = xml.readNext();
        if (token == QXmlStreamReader::Characters || token == QXmlStreamReader::EntityReference)
            text += xml.text();
        else if (token == QXmlStreamReader::StartElement)
            ++depth;
        else if (token == QXmlStreamReader::EndElement)
            --depth;
    }
    return text;
}

// The reader stands at the item's start and ends at its end. Only the first child of a name counts.
RssArticlePtr readItem(QXmlStreamReader& xml, const Names& names)
{
    QHash<QString, QString> texts;
    std::optional<QString> thumbnail;
    std::optional<QString> enclosure;
    QString sound;
    while (xml.readNextStartElement()) {
        const QString name = xml.qualifiedName().toString();
        const QXmlStreamAttributes attributes = xml.attributes();
        const bool hasUrl = attributes.hasAttribute(u"url"_qs);
        if (name == u"media:thumbnail" && !texts.contains(name) && hasUrl)
            thumbnail = attributes.value(u"url"_qs).toString();
        if (name == u"enclosure" && !enclosure && hasUrl && attributes.value(u"type"_qs).contains(u"image/"))
            enclosure = attributes.value(u"url"_qs).toString();
        const auto type = attributes.value(u"type"_qs);
        const bool isEnclosed = name == u"enclosure" || (name == u"link" && attributes.value(u"rel"_qs) == u"enclosure");
        if (isEnclosed && sound.isEmpty() && (type.startsWith(u"audio/") || type.startsWith(u"video/")))
            sound = attributes.value(name == u"link" ? u"href"_qs : u"url"_qs).trimmed().toString();
        QString text = readText(xml);
        if (name == u"link" && attributes.hasAttribute(u"href"_qs)) {
            // Other links lead to the feed itself, to comments or to files.
            if (attributes.hasAttribute(u"rel"_qs) && attributes.value(u"rel"_qs) != u"alternate")
                continue;
            text = attributes.value(u"href"_qs).toString();
        }
        if (name == u"title" && attributes.value(u"type"_qs) == u"html")
            text = unescapeHtml(RegExps::htmlTag().replace(text, QString()));
        // The elements of XHTML are lost in a text: the article's address shows them.
        if (name == atom.content && attributes.value(u"type"_qs) == u"xhtml")
            continue;
        if (name == u"guid" && attributes.value(u"isPermaLink"_qs) == u"false")
            continue;
        if (!texts.contains(name))
            texts[name] = text;
    }

    auto article = std::make_shared<RssArticle>();
    article->title = shortened(StringExt::trim(texts[u"title"_qs]));
    article->link = StringExt::trim(texts[u"link"_qs]);
    if (const QString id = StringExt::trim(texts[u"guid"_qs]); article->link.isEmpty() && id.startsWith(u"http"))
        article->link = id;
    article->image = enclosure.value_or(thumbnail.value_or(QString()));
    article->description = StringExt::trim(texts[names.description]);
    addImage(*article, texts[names.description]);
    article->content = StringExt::trim(texts[names.content]);
    addImage(*article, texts[names.content]);
    // Many podcasts have no pages, and with notes of its own an episode is shown without its page. Beside a text to read the
    // sound waits.
    if (!sound.isEmpty() && (article->link.isEmpty() || !article->content.isEmpty())
        && !article->content.contains(u"<audio"_qs)) {
        const QString words = article->content.isEmpty() ? article->description : article->content;
        const QString begin = article->link.isEmpty() ? u" autoplay"_qs : QString();
        article->content = u"<p><audio controls%1 src=\"%2\"></audio></p>"_qs.arg(begin, sound.toHtmlEscaped()) + words;
    }
    article->pubDate
        = texts.contains(u"time"_qs) ? texts[u"time"_qs] : StringExt::trim(texts.value(names.date, texts.value(u"dc:date"_qs)));
    return article;
}

}

RssPage RssParserByRule::parseXML(const std::optional<QString>& body, const QString& redirectUrl, RssSource& source,
    const std::shared_ptr<RssSource>& ruleData, const QString& sortName, const QString& sortUrl)
{
    if (!body || body->isEmpty())
        throw Error("请求失败:" + sortName);
    QString ruleArticles = source.ruleArticles;
    if (ruleArticles.isEmpty())
        return RssParserDefault::parseXML(sortName, *body, source.sourceUrl);

    AnalyzeRule rule(&source, ruleData);
    rule.setContent(*body);
    rule.state.baseUrl = sortUrl;
    rule.setRedirectUrl(redirectUrl);
    const bool reversed = ruleArticles.startsWith(u'-');
    if (reversed)
        ruleArticles.remove(0, 1);
    const RuleValue::List items = rule.getElements(ruleArticles);

    RssPage page;
    page.next = nextPage(rule, source.ruleNextPage, sortUrl);
    const ItemRules rules {rule.splitSourceRule(source.ruleTitle), rule.splitSourceRule(source.rulePubDate),
        rule.splitSourceRule(source.ruleDescription), rule.splitSourceRule(source.ruleImage),
        rule.splitSourceRule(source.ruleLink)};
    const QString variable = ruleData->getAllVariable().value_or(QString());
    for (const RuleValue& item : items.mid(0, kMostArticles)) {
        if (auto article = getItem(rule, item, rules, variable, source)) {
            article->sort = sortName;
            article->origin = source.sourceUrl;
            page.articles += std::move(article);
        }
    }
    if (reversed)
        std::reverse(page.articles.begin(), page.articles.end());
    return page;
}

RssPage RssParserDefault::parseXML(const QString& sortName, const QString& xml, const QString& origin)
{
    HtmlEntities entities;
    QXmlStreamReader reader(repaired(withoutDeclarations(xml)));
    // Names count as they are written: many feeds don't declare their prefixes.
    reader.setNamespaceProcessing(false);
    reader.setEntityResolver(&entities);
    RssPage page;
    int depth = 0;
    while (!reader.atEnd()) {
        const auto token = reader.readNext();
        // Sites write more behind the feed.
        if ((token == QXmlStreamReader::EndElement && --depth == 0) || page.articles.size() == kMostArticles)
            return page;
        if (token != QXmlStreamReader::StartElement)
            continue;
        const bool isAtom = reader.qualifiedName() == atom.item;
        if (!isAtom && reader.qualifiedName() != rss.item) {
            ++depth;
            continue;
        }
        const RssArticlePtr article = readItem(reader, isAtom ? atom : rss);
        if (reader.hasError())
            break;
        article->origin = origin;
        article->sort = sortName;
        page.articles += article;
    }
    // What comes before the fault can be read all the same.
    if (reader.hasError() && page.articles.isEmpty())
        throw Error(Trans::tr("rssSource_unreadable") + u'\n' + reader.errorString());
    return page;
}

std::optional<QString> RssParserDefault::titleOf(const QString& xml)
{
    static const Regex root(u"^(?:\\s|<\\?[^>]*>|<!DOCTYPE[^>]*>|<!--[^]*?-->)*<(?:rss|feed|rdf:RDF)[\\s>]"_qs);
    static const Regex title(u"<title[^>]*>\\s*(?:<!\\[CDATA\\[)?([^<\\]]*)"_qs);
    if (!root.hasMatch(xml))
        return std::nullopt;
    const auto match = title.match(xml);
    return match ? shortened(StringExt::trim(unescapeHtml(match->text(1)))) : QString();
}

QString RssParserDefault::showLazyPictures(const QString& html)
{
    static const Regex tag(u"<img\\b[^<>]*\\sdata-[^<>]*>"_qs, Regex::IgnoreCase);
    // What stands in for a picture is drawn or moves.
    static const Regex standIn(u"^\\s*$|^data:|\\.(gif|svg)\\b"_qs, Regex::IgnoreCase);
    return tag.replace(html, [](const Regex::Match& match) {
        const HtmlNode image = parseHtml(match.text()).children().last().firstChild();
        if (!standIn.hasMatch(image.attribute(u"src"_qs)))
            return match.text();
        for (const QString& name : {u"data-src"_qs, u"data-original"_qs, u"data-lazy-src"_qs, u"data-actualsrc"_qs}) {
            // Of two attributes of one name the first one counts.
            if (const QString address = image.attribute(name); address.contains(u'/'))
                return u"<img src=\"%1\""_qs.arg(escapeHtml(address, true)) + match.text().sliced(4);
        }
        return match.text();
    });
}

std::optional<QString> RssParserDefault::getImageUrl(const QString& html)
{
    static const Regex tag(u"(<img\\s[^>]*>)"_qs, Regex::IgnoreCase);
    static const Regex source(u"src\\s*=\\s*\"([^\"]+)\""_qs);
    const auto image = tag.match(html);
    const auto address = image ? source.match(image->text()) : std::nullopt;
    return address ? std::optional(StringExt::trim(address->text(1))) : std::nullopt;
}

}
