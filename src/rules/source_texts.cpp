/*
 * Cuts long values and labels, and brings links into one comparable form. comparableLink gives the
 * key by which both distinctLinks and ReadPages tell whether two links are the same page. Options
 * behind an address, as in "/s,{...}", are split off before anything else is cut or decoded.
 */
#include "rules/source_texts.h"

#include "base/json.h"
#include "base/network_utils.h"
#include "base/regex.h"
#include "base/string_ext.h"

namespace reader {

namespace {

// The length of the link without the options behind it.
qsizetype addressLength(const QString& link)
{
    // The lookahead asks for a brace, so in "/list?a=1,2 ,{...}" the comma between 1 and 2 stays
    // in the address.
    static const Regex options(u"\\s*,\\s*(?=\\{)"_qs);
    const auto tail = options.match(link);
    return tail ? tail->start() : link.size();
}

}

QString shortened(const QString& text) { return text.left(1000); }
QString shortenedIntro(const QString& text) { return text.left(20'000); }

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
    // Options may hold a "#" of their own.
    const qsizetype end = addressLength(link);
    return link.first(end).section(u'#', 0, 0) + link.sliced(end);
}

QString comparableLink(const QString& link)
{
    const qsizetype end = addressLength(link);
    // The fragment goes before the decoding: an escaped "%23" would otherwise turn into a "#" and
    // cut the address short.
    QString address = StringExt::urlDecoded(link.first(end).section(u'#', 0, 0));
    // Pages that came over one of the two link to the other.
    if (address.startsWith(u"https:", Qt::CaseInsensitive))
        address.remove(4, 1);
    static const Regex post(u"\\bmethod['\"]?\\s*:\\s*['\"]post"_qs, Regex::IgnoreCase);
    if (!post.match(link, end))
        return address;
    // The match began behind the address, so there are options and a brace is found.
    const QString text = link.sliced(link.indexOf(u'{', end));
    const auto options = parseJson(text);
    // A script's literal is compared as it stands, not run: it may be anybody's.
    if (!options)
        return address + u'\n' + text;
    const Json& body = at(*options, "body");
    return address + u'\n' + textOf(body).value_or(toText(body));
}

bool leadsToPage(const QString& link)
{
    static const Regex other(u"^(?!https?:|data:)[a-z][a-z0-9+.-]*:"_qs, Regex::IgnoreCase);
    return !link.isEmpty() && !other.hasMatch(link);
}

QStringList distinctLinks(const QString& address, const QStringList& links)
{
    QStringList distinct;
    QSet<QString> known;
    for (const QString& link : links) {
        // An empty link stays empty, so that it isn't taken for the page itself; leadsToPage then
        // drops it.
        const QString whole = link.isEmpty() ? link : NetworkUtils::getAbsoluteURL(address, link, false);
        const QString comparable = comparableLink(whole);
        if (leadsToPage(whole) && !known.contains(comparable))
            distinct += whole;
        known += comparable;
    }
    return distinct;
}

bool ReadPages::add(const QString& link)
{
    // The set doesn't say whether it took the link, but its size does.
    const qsizetype before = m_links.size();
    m_links += comparableLink(link);
    return m_links.size() > before;
}

bool ReadPages::addAnswer(const QString& link, const QString& answered)
{
    // True without adding anything if the answer came from the address asked; false if it came
    // from another that was read before.
    return answered.isEmpty() || comparableLink(answered) == comparableLink(link) || add(answered);
}

}
