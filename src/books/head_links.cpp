/*
 * Picks the link tags out of the head, keeps those whose text matches the kind, and returns their
 * targets resolved against the page's address.
 */
#include "books/head_links.h"

#include "base/html.h"
#include "base/uri.h"

namespace reader {

QStringList headLinks(const QString& head, const QString& address, const Regex& kind)
{
    static const Regex link(u"<link\\b[^>]*>"_qs, Regex::IgnoreCase);
    static const Regex href(u"\\bhref\\s*=\\s*(?:\"([^\"]+)\"|'([^']+)'|([^\\s>]+))"_qs, Regex::IgnoreCase);
    const Uri page = UriExt::parseX(address);
    QStringList links;
    for (const auto& tag : link.matchAll(head)) {
        const auto target = kind.hasMatch(tag.text()) ? href.match(tag.text()) : std::nullopt;
        // One group holds the target, depending on its quotes; the others add nothing.
        if (target)
            links += page.resolve(UriExt::parseX(unescapeHtml(target->text(1) + target->text(2) + target->text(3)))).toString();
    }
    return links;
}

}
