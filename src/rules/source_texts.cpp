#include "rules/source_texts.h"

#include "base/regex.h"
#include "base/string_ext.h"

namespace reader {

QString pureAuthor(const QString& text)
{
    static const Regex label(u"作\\s*者[：:]*\\s*"_qs);
    return label.replace(text, QString());
}

QString pureWordCount(const QString& text)
{
    static const Regex label(u"字\\s*[數数][：:]*\\s*"_qs);
    return label.replace(text, QString());
}

QString withoutFragment(const QString& link)
{
    // Options may hold a "#" of their own, and tell apart pages of one address.
    static const Regex options(u"\\s*,\\s*(?=\\{)"_qs);
    const auto tail = options.match(link);
    const qsizetype end = tail ? tail->start() : link.size();
    return link.first(end).section(u'#', 0, 0) + link.sliced(end);
}

QString comparableLink(const QString& link) { return StringExt::urlDecoded(withoutFragment(link)); }

}
