/*
 * Evaluates rules on a tree of HTML nodes and gives either elements or texts. piecesOf cuts a rule
 * at "&&", "||" or "%%"; each piece is a CSS selector or a chain of steps split at "@", where a
 * step runs on every element the step before it found. For texts the part after the last "@"
 * selects nothing but tells valuesOf what to read. The results of the pieces are joined by
 * combined. Cut rules and prepared steps are remembered per thread.
 */
#include "rules/analyze_by_jsoup.h"

#include "base/string_ext.h"
#include "base/task.h"
#include "rules/combined.h"
#include "rules/elements_single.h"
#include "rules/rule_analyzer.h"
#include "rules/rule_limits.h"
#include "rules/rule_memo.h"

#include <QDebug>
#include <QSet>

namespace reader {

namespace {

// A rule without its prefix, cut into the pieces that are evaluated one by one.
struct Pieces {
    bool isCss = false;
    // For "@CSS: .a@text" this is ".a@text".
    QString text;
    QStringList pieces;
    QString separator;
};

std::shared_ptr<const Pieces> piecesOf(const QString& rule)
{
    // One memo per thread needs no lock. Callers hold a shared pointer, so their pieces stay valid
    // while nested calls use the memo too.
    thread_local RuleMemo<std::shared_ptr<const Pieces>> memo;
    return memo.get(rule, [&rule] {
        auto result = std::make_shared<Pieces>();
        result->isCss = rule.startsWith(u"@CSS:"_qs, Qt::CaseInsensitive);
        result->text = result->isCss ? StringExt::trim(rule.sliced(5)) : rule;
        RuleAnalyzer analyzer(result->text);
        result->pieces = analyzer.splitRule({u"&&"_qs, u"||"_qs, u"%%"_qs});
        result->separator = analyzer.separator();
        return result;
    });
}

QStringList stepsOf(const QString& piece)
{
    thread_local RuleMemo<QStringList> memo;
    return memo.get(piece, [&piece] {
        RuleAnalyzer analyzer(piece);
        analyzer.trim();
        return analyzer.splitRule({u"@"_qs});
    });
}

Elements getElementsSingle(_xmlNode* root, const QString& step)
{
    thread_local RuleMemo<std::shared_ptr<const ElementsSingle>> memo;
    const auto single = memo.get(step, [&step] { return std::make_shared<const ElementsSingle>(step); });
    return single->getElementsSingle(root);
}

// Declared ahead because it and selectByPiece call each other: each step of a chain is evaluated
// as a rule of its own. A piece with fewer than two steps ends the recursion.
Elements selectElements(_xmlNode* root, const QString& rule);

Elements selectByPiece(_xmlNode* root, const QString& piece)
{
    const QStringList steps = stepsOf(piece);
    // As written: a leading "@" stays, and then nothing matches.
    if (steps.size() < 2)
        return getElementsSingle(root, piece);
    Elements current = {root};
    for (const QString& step : steps) {
        // Results are appended in the order of the elements they were found from, and repeats
        // stay: an element found from two of them stands here twice. An empty step finds nothing
        // and so empties the chain.
        Elements next;
        for (auto* element : current) {
            const Elements found = selectElements(element, step);
            next.insert(next.end(), found.begin(), found.end());
            RuleLimits::foundNodes(next.size());
        }
        current = std::move(next);
    }
    return current;
}

Elements selectElements(_xmlNode* root, const QString& rule)
{
    if (rule.isEmpty())
        return {};
    const auto pieces = piecesOf(rule);
    // Empty lists count: with "%%" an empty first one leaves nothing.
    std::vector<Elements> lists;
    for (const QString& piece : pieces->pieces) {
        lists.push_back(pieces->isCss ? tryQuerySelectorAll(root, piece) : selectByPiece(root, piece));
        if (pieces->pieces.size() > 1)
            RuleLimits::foundList(qsizetype(lists.back().size()));
        // The lists before this one were empty, so it is the only one with elements.
        if (!lists.back().empty() && pieces->separator == u"||"_qs)
            break;
    }
    return combined(lists, pieces->separator);
}

// Takes the direct text children, not the text inside nested elements: "<p>a<b>c</b> d</p>" gives
// "a" and "d" on two lines.
QString textNodesOf(const HtmlNode& element)
{
    QStringList texts;
    for (HtmlNode node = element.firstChild(); node; node = node.nextSibling()) {
        const QString text = node.isText() ? StringExt::trim(node.text()) : QString();
        if (!text.isEmpty())
            texts += text;
    }
    return texts.join(u'\n');
}

}

HtmlNode AnalyzeByJSoup::parse(const RuleValue& value)
{
    if (const HtmlNode* element = value.element())
        return *element;
    // Its tree has the same form, so it needn't be written and read again.
    if (const XmlNode* xml = value.xmlNode(); xml && xml->node.isElement())
        return xml->node;
    if (const HtmlNode page = parseHtml(value.isNone() ? QString() : value.toString()))
        return page;
    qWarning().noquote() << "The page is nested too deeply or takes too long to parse.";
    // A node of a tiny page takes the place of the one that couldn't be parsed, so that rules
    // still have a root to run on.
    return parseHtml(u"<p></p>"_qs).children().last().firstChild();
}

RuleValue::List AnalyzeByJSoup::getElements(const QString& rule) const
{
    RuleValue::List result;
    for (auto* element : selectElements(m_root.raw(), rule))
        result += wrap(element);
    return result;
}

QStringList AnalyzeByJSoup::getStringList(const QString& rule) const
{
    if (rule.isEmpty())
        return {};
    const auto pieces = piecesOf(rule);
    // "@CSS:" with nothing after it reads the text of the whole root.
    if (pieces->isCss && pieces->text.isEmpty())
        return {m_root.text()};
    std::vector<QStringList> lists;
    for (const QString& piece : pieces->pieces) {
        QStringList values = pieces->isCss ? valuesOfCssPiece(piece) : valuesOfPiece(piece);
        // Unlike in selectElements, a piece without values leaves no list behind, so with "%%" the
        // others are combined as if it weren't there.
        if (values.isEmpty())
            continue;
        RuleLimits::foundList(values.size());
        lists.push_back(std::move(values));
        if (pieces->separator == u"||"_qs)
            break;
    }
    return combined(lists, pieces->separator);
}

QStringList AnalyzeByJSoup::valuesOfCssPiece(const QString& piece) const
{
    // The last "@" counts: "a.next@href" selects "a.next" and reads "href".
    const qsizetype key = piece.lastIndexOf(u'@');
    if (key < 0)
        throw Error(u"\"%1\" doesn't say what to read from the elements"_qs.arg(piece));
    return valuesOf(tryQuerySelectorAll(m_root.raw(), piece.first(key)), piece.sliced(key + 1));
}

QStringList AnalyzeByJSoup::valuesOfPiece(const QString& piece) const
{
    const QStringList steps = stepsOf(piece);
    Elements current = {m_root.raw()};
    // The last step is held back as the key. A piece with one step, such as "text", therefore
    // reads from the root itself. The steps go straight to getElementsSingle, so they aren't cut
    // again at "&&", "||" or "%%".
    for (const QString& step : steps.first(steps.size() - 1)) {
        Elements next;
        for (auto* element : current) {
            const Elements found = getElementsSingle(element, step);
            next.insert(next.end(), found.begin(), found.end());
            RuleLimits::foundNodes(next.size());
        }
        current = std::move(next);
    }
    return valuesOf(current, steps.last());
}

// Empty values are left out, except for "all", so the result can be shorter than the list of
// elements and its places needn't match theirs.
QStringList AnalyzeByJSoup::valuesOf(const Elements& elements, const QString& key) const
{
    QStringList values;
    const auto add = [&values](const QString& value) {
        if (!value.isEmpty())
            values += RuleLimits::foundText(value);
    };
    if (key == u"text"_qs || key == u"ownText"_qs) {
        for (auto* element : elements)
            add(wrap(element).text());
    } else if (key == u"textNodes"_qs) {
        for (auto* element : elements)
            add(textNodesOf(wrap(element)));
    } else if (key == u"html"_qs) {
        for (auto* element : elements) {
            const QString inner = wrap(element).innerHtml();
            // An element without content, such as an image, is given with its own tag instead.
            add(inner.isEmpty() ? wrap(element).outerHtml() : inner);
        }
    } else if (key == u"all"_qs) {
        QString all;
        for (auto* element : elements)
            all += RuleLimits::foundText(wrap(element).outerHtml());
        // All elements together give one value; no elements give none.
        if (!elements.empty())
            values += all;
    } else {
        // Any other key is the name of an attribute. Here repeats are dropped and the first place
        // is kept: "/1", "/2", "/1" gives "/1", "/2".
        QSet<QString> known;
        for (auto* element : elements) {
            const QString value = wrap(element).attribute(key);
            if (!value.isEmpty() && !known.contains(value)) {
                known += value;
                values += value;
            }
        }
    }
    return values;
}

}
