#include "books/epub_file.h"

#include "base/string_ext.h"
#include "base/task.h"
#include "books/epub_archive.h"
#include "books/epub_package.h"
#include "books/epub_page.h"
#include "books/import_error.h"

#include <QDeadlineTimer>

#include <map>

namespace reader {

namespace {

// The longest novels take seconds.
constexpr std::chrono::minutes kLongestReading(2);

// An entry of the table of contents before it has its text.
struct Heading {
    QString title;
    EpubPackage::Link target;
    QList<Heading> children;
};

QString oneLine(const HtmlNode& node) { return node.text().simplified(); }

// Links to a place in the list itself lead nowhere.
EpubPackage::Link targetOf(const QString& file, const QString& link)
{
    return link.isEmpty() || link.startsWith(u'#') ? EpubPackage::Link() : EpubPackage::resolve(file, link);
}

// A heading without a link stands for the first one below it.
void add(QList<Heading>& headings, Heading heading)
{
    if (heading.target.file.isEmpty() && !heading.children.isEmpty())
        heading.target = heading.children.first().target;
    if (!heading.target.file.isEmpty())
        headings.append(std::move(heading));
}

// The headings of an EPUB 3: nested lists of links.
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
                    heading.target = targetOf(file, links.first().attribute(u"href"_qs));
            }
        }
        add(headings, heading);
    }
    return headings;
}

QList<Heading> headingsOfNavigation(const HtmlNode& page, const QString& file)
{
    HtmlNode contents;
    for (const HtmlNode& nav : findElements(page, u"nav"_qs)) {
        const QString type = nav.attribute(u"epub:type"_qs);
        const bool isNamed = type.split(u' ').contains(u"toc");
        if (isNamed || (type.isEmpty() && !contents))
            contents = nav;
        if (isNamed)
            break;
    }
    const auto lists = findElements(contents, u"ol"_qs);
    return lists.isEmpty() ? QList<Heading>() : headingsOfList(lists.first(), file);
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
                heading.target = targetOf(file, part.attribute(u"src"_qs));
        }
        add(headings, heading);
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

    // Behind everything when the book lacks the file. What stands before the first entry in its file belongs to it.
    qsizetype placeOf(const EpubPackage::Link& target, int number) const
    {
        const qsizetype file = m_files.value(target.file, m_text.size());
        return target.anchor && number > 0 ? m_anchors.value({target.file, *target.anchor}, file) : file;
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
            places.last[placeOf(heading.target, places.count)] = places.count;
            ++places.count;
            collect(heading.children, places);
        }
    }

    QList<EpubEntry> entries(const QList<Heading>& headings, const Places& places, int& next) const
    {
        QList<EpubEntry> result;
        for (const Heading& heading : headings) {
            const auto place = places.last.find(placeOf(heading.target, next));
            const qsizetype from = place->first;
            const qsizetype to = place->second == next++ ? std::next(place)->first : from;
            EpubEntry entry {heading.title, heading.target.file, heading.target.anchor, m_text.sliced(from, to - from), {}};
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
            throw ImportError("import_failure_encrypted");
    }
}

// Books of pictures alone may have headings.
bool holdText(const QList<EpubEntry>& entries)
{
    return std::ranges::any_of(entries, [](const EpubEntry& entry) {
        const QString text = entry.text.simplified();
        return (!text.isEmpty() && text != entry.title) || holdText(entry.children);
    });
}

// The picture itself, or the first one that the page shows.
QByteArray pictureAt(EpubArchive& archive, const QString& file)
{
    static const Regex page(u"\\.(x?html?|xml)$"_qs, Regex::IgnoreCase);
    if (!page.hasMatch(file))
        return archive.file(file);
    const HtmlNode content = parseEpubPage(archive.file(file));
    for (const HtmlNode& picture : findElements(content, u"img"_qs) + findElements(content, u"image"_qs)) {
        for (const QString& name : {u"src"_qs, u"xlink:href"_qs, u"href"_qs}) {
            if (!picture.hasAttribute(name))
                continue;
            const QString link = EpubPackage::resolve(file, picture.attribute(name)).file;
            archive.read({link});
            return archive.file(link);
        }
    }
    return {};
}

// What the book names as its cover, or else the picture on a first page without words.
QByteArray coverOf(EpubArchive& archive, const EpubPackage& package)
{
    try {
        for (const QString& file : package.covers) {
            archive.read({file});
            if (const QByteArray picture = pictureAt(archive, file); !picture.isEmpty())
                return picture;
        }
        const QString first = package.spine.value(0);
        if (EpubPage::read(parseEpubPage(archive.file(first))).text.isEmpty())
            return pictureAt(archive, first);
    } catch (const Error& error) {
        qWarning().noquote() << "cover:" << error.message();
    }
    return {};
}

}

EpubFile EpubFile::read(const QString& path)
{
    const QString container = u"META-INF/container.xml"_qs;
    const QString encryption = u"META-INF/encryption.xml"_qs;
    EpubArchive archive(path);
    archive.read({container, encryption});
    const auto roots = findElements(parseEpubPage(archive.file(container)), u"rootfile"_qs);
    const QString root = roots.isEmpty() ? QString() : EpubPackage::resolve({}, roots.first().attribute(u"full-path"_qs)).file;
    archive.read({root});
    if (archive.file(root).isEmpty())
        throw ImportError("import_failure_damaged");
    const EpubPackage package = EpubPackage::read(root, parseEpubPage(archive.file(root)));
    refuseEncrypted(parseEpubPage(archive.file(encryption)), package.spine);

    archive.read({package.navigation, package.ncx});
    QList<Heading> headings = headingsOfNavigation(parseEpubPage(archive.file(package.navigation)), package.navigation);
    const auto maps = findElements(parseEpubPage(archive.file(package.ncx)), u"navmap"_qs);
    if (headings.isEmpty() && !maps.isEmpty())
        headings = headingsOfPoints(maps.first(), package.ncx);

    EpubText text;
    // A preface, say, that stands before the first page which the table of contents names.
    EpubEntry front;
    const bool isListed = !headings.isEmpty();
    const QStringList listed = filesOf(headings);
    bool isFront = isListed;
    QStringList pages = package.spine + listed;
    pages.removeDuplicates();
    archive.read(pages);
    const QDeadlineTimer deadline(kLongestReading);
    for (const QString& file : pages) {
        // Made so that its pages take for ever.
        if (deadline.hasExpired())
            throw ImportError("import_failure_size");
        const HtmlNode page = parseEpubPage(archive.file(file));
        const EpubPage content = page ? EpubPage::read(page) : EpubPage::withoutTags(archive.file(file));
        text.add(file, content);
        if (!isListed)
            headings.append(headingOfPage(file, page));
        isFront = isFront && !listed.contains(file, Qt::CaseInsensitive);
        if (!isFront || file == package.navigation || content.text.trimmed().isEmpty())
            continue;
        if (front.text.isEmpty())
            front = {headingOfPage(file, page).title, file, {}, {}, {}};
        front.text += content.text + u'\n';
    }
    QList<EpubEntry> entries = text.entries(headings);
    // A page that holds no more than its title is none to read.
    if (front.text.simplified() != front.title)
        entries.prepend(front);
    if (!holdText(entries))
        throw ImportError("import_failure_noText");
    return {package.author, coverOf(archive, package), entries};
}

}
