/*
 * Finds the img tags in a text and gives each an address with request headers, in their order.
 * Options behind an address are cut off before the attributes are searched, then put back for
 * AnalyzeUrl, which works out the final address. When that throws, the plain address is used.
 */
#include "rules/image_links.h"

#include "base/html.h"
#include "base/regex.h"
#include "base/task.h"
#include "rules/analyze_url.h"
#include "rules/rule_limits.h"

#include <QDebug>

namespace reader {

QList<std::pair<QString, TextMap>> StringExt::extractImageUrls(
    const QString& text, const QString& baseUrl, const MediaHeaders& headers)
{
    static const Regex image(u"<img[^>]+>"_qs);
    static const Regex options(u",\\s*\\{.+}"_qs);
    static const auto attribute = [](const QString& name) { return Regex(name + u"=(?:\"([^\"]+)\"|'([^'\"]+)['\"])"_qs); };
    // Until it is in view, a picture's page shows another one in its place.
    static const std::array sources {attribute(u"data-original"_qs), attribute(u"data-src"_qs), attribute(u"src"_qs)};
    QList<std::pair<QString, TextMap>> links;
    const RuleLimits limits(std::chrono::seconds(20));
    for (const Regex::Match& element : image.matchAll(text)) {
        QString tag = element.text();
        QString tail;
        // Options hold quotes, and would end the attribute.
        if (const auto found = options.match(tag)) {
            // From `src="a.jpg,{...}"` the tail is `,{...}`, and the tag is cut to `src="a.jpg`
            // and closed with a new quote.
            tail = found->text();
            tag = tag.first(found->start()) + '"';
        }
        std::optional<Regex::Match> match;
        // The first source that matches wins; the later ones are not tried.
        for (const Regex& source : sources)
            match = match ? match : source.match(tag);
        // Only one of the two groups takes part in a match, by the kind of quote.
        const QString address = unescapeHtml(match ? match->text(1) + match->text(2) : QString());
        try {
            const AnalyzeUrl url(address + unescapeHtml(tail), {.baseUrl = baseUrl});
            links.emplaceBack(url.url, headers.headersFor(url.url, url.headerMap));
        } catch (...) {
            // Broken options don't cost the chapter its images.
            qWarning().noquote() << "extractImageUrls:" << currentErrorText();
            links.emplaceBack(address, headers.headersFor(address));
        }
    }
    return links;
}

}
