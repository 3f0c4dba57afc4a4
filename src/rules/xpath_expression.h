// Runs XPath expressions on libxml2.
#pragma once

#include "base/html.h"

#include <QString>

#include <optional>

namespace reader::XPathExpression {

// The nodes that the expression finds from the node on; none when it is invalid, takes too long or yields no nodes.
// With `startsHere`, "/a" and "//a" anywhere in it begin at the node instead of the top of its page.
std::optional<QList<HtmlNode>> evaluate(const QString& expression, const HtmlNode& node, bool startsHere);

// "//a | /b[//c]" as "$here//a | $here/b[$here//c]".
QString startedHere(const QString& expression);

}
