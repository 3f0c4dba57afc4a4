// XPath rules over a page, over one of its elements, or over a node that an earlier XPath rule found.
#pragma once

#include "rules/rule_value.h"

#include <QStringList>

#include <optional>

namespace reader {

class AnalyzeByXPath {
public:
    using Nodes = QList<HtmlNode>;

    // `page` is the value's HTML where that has been parsed already.
    explicit AnalyzeByXPath(const RuleValue& value, const HtmlNode& page = {});

    // All throw an Error when the rule isn't balanced. None: the rule is empty or can't be evaluated.
    std::optional<Nodes> getElements(const QString& rule) const;
    QStringList getStringList(const QString& rule) const;
    std::optional<QString> getString(const QString& rule) const;

    // The nodes of one expression, or none when it is invalid or yields something else.
    std::optional<Nodes> getResult(const QString& expression) const;

private:
    static HtmlNode parse(const RuleValue& value, const HtmlNode& page);

    HtmlNode m_root;
    // The root is a node that XPath found: for rules the page begins there.
    bool m_isHit;
};

}
