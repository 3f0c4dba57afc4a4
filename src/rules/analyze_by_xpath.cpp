/*
 * Evaluates XPath rules, which may be several expressions joined by separators, against a root
 * chosen once from the value. A rule is split first; each piece goes through the same method again
 * until a single expression is left, and getResult evaluates that one. Pieces that find nothing
 * are passed over, and after "||" the first one that finds something ends the search.
 */
#include "rules/analyze_by_xpath.h"

#include "base/fault_notes.h"
#include "rules/analyze_by_jsoup.h"
#include "rules/combined.h"
#include "rules/rule_analyzer.h"
#include "rules/rule_limits.h"
#include "rules/xml_tree.h"
#include "rules/xpath.h"

namespace reader {

namespace {

struct Pieces {
    QStringList pieces;
    QString separator;
};

Pieces split(const QString& rule, const QStringList& separators)
{
    RuleAnalyzer analyzer(rule);
    const QStringList pieces = analyzer.splitRule(separators);
    return {pieces, analyzer.separator()};
}

const QStringList& allSeparators()
{
    static const QStringList separators = {u"&&"_qs, u"||"_qs, u"%%"_qs};
    return separators;
}

}

AnalyzeByXPath::AnalyzeByXPath(const RuleValue& value, const HtmlNode& page)
    : m_root(parse(value, page))
    , m_isHit(value.xmlNode() != nullptr)
{
}

HtmlNode AnalyzeByXPath::parse(const RuleValue& value, const HtmlNode& page)
{
    if (const XmlNode* node = value.xmlNode())
        return node->node;
    // JSON is not asked for its items and goes to the HTML parser below. A list counts as nodes
    // only when it has items and all are nodes, since all_of is also true for an empty list.
    const RuleValue::List items = value.json() ? RuleValue::List() : value.items();
    const bool isNodes
        = !items.isEmpty() && std::all_of(items.begin(), items.end(), [](const auto& item) { return item.xmlNode(); });
    if (!isNodes)
        return XmlTree::fromHtml(page ? page : AnalyzeByJSoup::parse(value));
    // Several nodes are put under one new tree, so that one expression can search them together.
    Nodes nodes;
    for (const RuleValue& item : items)
        nodes += item.xmlNode()->node;
    return XmlTree::fromNodes(nodes);
}

std::optional<AnalyzeByXPath::Nodes> AnalyzeByXPath::getResult(const QString& expression) const
{
    const auto compiled = XPath::of(expression);
    // A libxml2 document begins with the same fields as a node and may be passed as one. For an
    // earlier hit the node itself takes the document's place, so the search begins there and not
    // at the top of its page.
    auto* const page = reinterpret_cast<_xmlNode*>(m_root.page().get());
    const auto found = compiled ? compiled->select(m_root.raw(), m_isHit ? m_root.raw() : page) : std::nullopt;
    if (!found)
        return std::nullopt;
    Nodes nodes;
    // Each node is stored with its page, because a bare pointer would not say which document it
    // belongs to.
    for (auto* node : *found)
        nodes.emplaceBack(m_root.page(), node);
    return nodes;
}

std::optional<AnalyzeByXPath::Nodes> AnalyzeByXPath::getElements(const QString& rule) const
{
    if (rule.isEmpty())
        return std::nullopt;
    const auto [pieces, separator] = split(rule, allSeparators());
    if (pieces.size() == 1) {
        // getResult gives none both for an invalid expression and for one that yields no nodes, so
        // only the invalid one is noted here.
        if (!XPath::of(pieces.first()))
            FaultNotes::add("no XPath: " + pieces.first());
        return getResult(pieces.first());
    }
    std::vector<Nodes> lists;
    for (const QString& piece : pieces) {
        const auto nodes = getElements(piece);
        if (!nodes || nodes->isEmpty())
            continue;
        lists.push_back(*nodes);
        RuleLimits::foundList(nodes->size());
        if (separator == u"||"_qs)
            break;
    }
    return combined(lists, separator);
}

QStringList AnalyzeByXPath::getStringList(const QString& rule) const
{
    const auto [pieces, separator] = split(rule, allSeparators());
    if (pieces.size() == 1) {
        QStringList texts;
        for (const HtmlNode& node : getResult(rule).value_or(Nodes()))
            texts += RuleLimits::foundText(node.text());
        return texts;
    }
    std::vector<QStringList> lists;
    for (const QString& piece : pieces) {
        const QStringList texts = getStringList(piece);
        if (texts.isEmpty())
            continue;
        lists.push_back(texts);
        RuleLimits::foundList(texts.size());
        if (separator == u"||"_qs)
            break;
    }
    return combined(lists, separator);
}

// Splits at "&&" and "||" only, so "%%" is no separator here. Nodes of one expression are joined
// directly and pieces by a line break: nodes "a" and "b" give "ab", and a second piece "c" makes
// it "ab", line break, "c".
std::optional<QString> AnalyzeByXPath::getString(const QString& rule) const
{
    const auto [pieces, separator] = split(rule, {u"&&"_qs, u"||"_qs});
    if (pieces.size() == 1) {
        const Nodes nodes = getResult(rule).value_or(Nodes());
        if (nodes.isEmpty())
            return std::nullopt;
        QString joined = u""_qs;
        for (const HtmlNode& node : nodes)
            joined += RuleLimits::foundText(node.text());
        return joined;
    }
    QStringList texts;
    for (const QString& piece : pieces) {
        // A piece without nodes and one whose nodes are empty are skipped alike. When this happens
        // to all of them the result is an empty text, not none.
        const QString text = getString(piece).value_or(QString());
        if (text.isEmpty())
            continue;
        texts += text;
        if (separator == u"||"_qs)
            break;
    }
    return texts.join(u'\n');
}

}
