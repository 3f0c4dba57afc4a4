// Element rules: short steps joined by "@" that select elements and read a value from them, and plain CSS selectors
// behind "@CSS:".
#pragma once

#include "rules/css_selector.h"
#include "rules/rule_value.h"

#include <QStringList>

namespace reader {

class AnalyzeByJSoup {
public:
    explicit AnalyzeByJSoup(HtmlNode root) : m_root(std::move(root)) { }

    // The element that rules read a value from: itself, or a page made of its text.
    static HtmlNode parse(const RuleValue& value);

    const HtmlNode& root() const { return m_root; }

    // Both throw an Error when the rule isn't balanced.
    RuleValue::List getElements(const QString& rule) const;
    QStringList getStringList(const QString& rule) const;

private:
    HtmlNode wrap(_xmlNode* node) const { return {m_root.page(), node}; }
    QStringList valuesOfPiece(const QString& piece) const;
    QStringList valuesOfCssPiece(const QString& piece) const;
    QStringList valuesOf(const Elements& elements, const QString& key) const;

    HtmlNode m_root;
};

}
