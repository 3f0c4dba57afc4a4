// The tree that XPath rules read: the page without scripts, comments between elements and server-side template code.
// In `_private` each node has its place in the document.
#pragma once

#include "base/html.h"

#include <QList>

namespace reader::XmlTree {

// A page of its own around the element, whose root it gives: "html" with what is around the element left out.
HtmlNode fromHtml(const HtmlNode& element);
// A page that holds just these nodes. Gives the page itself.
HtmlNode fromNodes(const QList<HtmlNode>& nodes);

}
