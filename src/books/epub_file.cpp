#include "books/epub_file.h"

#include "base/archive.h"
#include "base/string_ext.h"
#include "base/task.h"
#include "books/epub_package.h"
#include "books/epub_page.h"

#include <map>

namespace reader {

namespace {

// An entry of the table of contents before it has its text.
struct Heading {
    QString title;
    EpubPackage::Link target;
    QList<Heading> children;
};

QString oneLine(const HtmlNode& node) { return node.text().simplified(); }

// The headings of an EPUB 3: nested lists of links. A heading without a link stands for the first one below it.
QList<Heading> headingsOfList(const HtmlNode& list, const QString& file)
{
    QList<Heading> headings;
    for (const HtmlNode& item : list.children()) {
        Heading heading;
        for (const HtmlNode& part : item.children()) {
            if (part.tag() == u"ol") {
                heading.children = headingsOfList(part, file);
            } else if (heading.title.isEmpty()) {
                heading.title = oneLine(part);
                const auto links = findElements(part, u"a"_qs);
                if (!links.isEmpty())
                    heading.target = EpubPackage::resolve(file, links.first().attribute(u"href"_qs));
            }
        }
        if (heading.target.file.isEmpty() && !heading.children.isEmpty())
            heading.target = heading.children.first().target;
        if (!heading.target.file.isEmpty())
            headings.append(heading);
    }
    return headings;
}

QList<Heading> headingsOfNavigation(const HtmlNode& page, const QString& file)
{
    for (const HtmlNode& nav : findElements(page, u"nav"_qs)) {
        const auto lists = findElements(nav, u"ol"_qs);
        if (nav.attribute(u"epub:type"_qs).split(u' ').contains(u"toc") && !lists.isEmpty())
            return headingsOfList(lists.first(), file);
    }
    return {};
}

// Those of an EPUB 2: points within points.
QList<Heading> headingsOfPoints(const HtmlNode& parent, const QString& file)
{
    QList<Heading> headings;
    for (const HtmlNode& point : parent.children()) {
        if (point.tag().section(u':', -1) != u"navpoint")
            continue;
        Heading heading {{}, {}, headingsOfPoints(point, file)};
        for (const HtmlNode& part : point.children()) {
            const QString name = part.tag().section(u':', -1);
            if (name == u"navlabel")
                heading.title = oneLine(part);
            else if (name == u"content")
                heading.target = EpubPackage::resolve(file, part.attribute(u"src"_qs));
        }
        headings.append(heading);
    }
    return headings;
}

QStringList filesOf(const QList<Heading>& headings)
{
    QStringList files;
    for (const Heading& heading : headings)
        files += QStringList(heading.target.file) + filesOf(heading.children);
    return files;
}

// All pages as one text, and where their parts begin in it.
class EpubText {
public:
    void add(const QString& file, const EpubPage& page)
    {
        m_files[file] = m_text.size();
        for (const auto& [anchor, place] : page.anchors.asKeyValueRange())
            m_anchors[{file, anchor}] = m_text.size() + place;
        m_text += page.text + u'\n';
    }

    // Behind everything when the book lacks the file.
    qsizetype placeOf(const EpubPackage::Link& target) const
    {
        const qsizetype file = m_files.value(target.file, m_text.size());
        return target.anchor ? m_anchors.value({target.file, *target.anchor}, file) : file;
    }

    // Each entry's text reaches to the next one that begins behind it. Of those that begin together the last has it.
    QList<EpubEntry> entries(const QList<Heading>& headings) const
    {
        Places places;
        collect(headings, places);
        places.last[m_text.size()] = -1;
        int next = 0;
        return entries(headings, places, next);
    }

private:
    struct Places {
        int count = 0;
        // Which of the entries that begin at a place is the last one, by their numbers.
        std::map<qsizetype, int> last;
    };

    void collect(const QList<Heading>& headings, Places& places) const
    {
        for (const Heading& heading : headings) {
            places.last[placeOf(heading.target)] = places.count++;
            collect(heading.children, places);
        }
    }

    QList<EpubEntry> entries(const QList<Heading>& headings, const Places& places, int& next) const
    {
        QList<EpubEntry> result;
        for (const Heading& heading : headings) {
            const auto place = places.last.find(placeOf(heading.target));
            const qsizetype from = place->first;
            const qsizetype to = place->second == next++ ? std::next(place)->first : from;
            const QString html = u"<p>"_qs + escapeHtml(m_text.sliced(from, to - from)) + u"</p>"_qs;
            EpubEntry entry {heading.title, heading.target.file, heading.target.anchor, html, {}};
            entry.children = entries(heading.children, places, next);
            result.append(entry);
        }
        return result;
    }

    QString m_text;
    QHash<QString, qsizetype> m_files;
    QHash<std::pair<QString, QString>, qsizetype> m_anchors;
};

// A book without a table of contents: each file is an entry, named by its first heading.
Heading headingOfPage(const QString& file, const HtmlNode& page)
{
    for (const QString& tag : {u"h1"_qs, u"h2"_qs, u"h3"_qs, u"title"_qs}) {
        const auto found = findElements(page, tag);
        if (!found.isEmpty() && !oneLine(found.first()).isEmpty())
            return {oneLine(found.first()), {file, {}}, {}};
    }
    return {file.section(u'/', -1).section(u'.', 0, -2), {file, {}}, {}};
}

void refuseEncrypted(const HtmlNode& list, const QStringList& pages)
{
    for (const HtmlNode& reference : findElements(list, u"cipherreference"_qs)) {
        if (pages.contains(StringExt::urlDecoded(reference.attribute(u"uri"_qs))))
            throw Error(QStringLiteral("the book is encrypted"));
    }
}

}

EpubFile EpubFile::read(const QString& path)
{
    auto files = readZip(path, [](const QString& name) { return name.startsWith(u"META-INF/") || name.endsWith(u".opf"); });
    const auto roots = findElements(parseEpubPage(files.value(u"META-INF/container.xml"_qs)), u"rootfile"_qs);
    const QString root = roots.isEmpty() ? QString() : roots.first().attribute(u"full-path"_qs);
    if (!files.contains(root))
        throw Error(path + u": no EPUB book"_qs);
    const EpubPackage package = EpubPackage::read(root, parseEpubPage(files[root]));
    refuseEncrypted(parseEpubPage(files.value(u"META-INF/encryption.xml"_qs)), package.spine);

    const QSet<QString> named {package.cover, package.navigation, package.ncx};
    files = readZip(path, [&](const QString& name) {
        return named.contains(name) || package.spine.contains(name) || name.endsWith(u"html", Qt::CaseInsensitive);
    });
    QList<Heading> headings = headingsOfNavigation(parseEpubPage(files.value(package.navigation)), package.navigation);
    const auto maps = findElements(parseEpubPage(files.value(package.ncx)), u"navmap"_qs);
    if (headings.isEmpty() && !maps.isEmpty())
        headings = headingsOfPoints(maps.first(), package.ncx);

    EpubText text;
    const bool isListed = !headings.isEmpty();
    QStringList pages = package.spine + filesOf(headings);
    pages.removeDuplicates();
    for (const QString& file : pages) {
        const HtmlNode page = parseEpubPage(files.value(file));
        text.add(file, EpubPage::read(page));
        if (!isListed)
            headings.append(headingOfPage(file, page));
    }
    if (headings.isEmpty())
        throw Error(path + u": no text"_qs);
    return {package.author, files.value(package.cover), text.entries(headings)};
}

}
