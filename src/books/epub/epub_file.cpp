#include "books/epub/epub_file.h"

#include "base/string_ext.h"
#include "base/task.h"
#include "books/epub/epub_archive.h"
#include "books/epub/epub_contents.h"
#include "books/epub/epub_package.h"
#include "books/epub/epub_page.h"
#include "books/import/import_error.h"

#include <QDeadlineTimer>

#include <map>

namespace reader {

namespace {

// The longest novels take seconds.
constexpr std::chrono::minutes kLongestReading(2);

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

    // What stands before the first entry in its file belongs to it.
    qsizetype placeOf(const EpubHeading& heading, int number) const
    {
        const qsizetype file = m_files.value(heading.page, m_text.size());
        const auto& anchor = heading.target.anchor;
        return anchor && number > 0 ? m_anchors.value({heading.page, *anchor}, file) : file;
    }

    // Each entry's text reaches to the next one that begins behind it. Of those that begin together the last has it.
    QList<EpubEntry> entries(const QList<EpubHeading>& headings) const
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

    void collect(const QList<EpubHeading>& headings, Places& places) const
    {
        for (const EpubHeading& heading : headings) {
            places.last[placeOf(heading, places.count)] = places.count;
            ++places.count;
            collect(heading.children, places);
        }
    }

    QList<EpubEntry> entries(const QList<EpubHeading>& headings, const Places& places, int& next) const
    {
        QList<EpubEntry> result;
        for (const EpubHeading& heading : headings) {
            const auto place = places.last.find(placeOf(heading, next));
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
EpubHeading headingOfPage(const QString& file, const HtmlNode& page)
{
    for (const QString& tag : {u"h1"_qs, u"h2"_qs, u"h3"_qs, u"title"_qs}) {
        const auto found = findElements(page, tag);
        if (const QString title = found.isEmpty() ? QString() : epubTitle(found.first()); !title.isEmpty())
            return {title, {file, {}}, file, {}};
    }
    return {file.section(u'/', -1).section(u'.', 0, -2), {file, {}}, file, {}};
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

QStringList pagesOf(const QList<EpubHeading>& headings)
{
    QStringList pages;
    for (const EpubHeading& heading : headings)
        pages += QStringList(heading.page) + pagesOf(heading.children);
    return pages;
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
        const QString first = archive.find(package.spine.value(0));
        archive.read({first});
        if (EpubPage::read(parseEpubPage(archive.file(first))).text.isEmpty())
            return pictureAt(archive, first);
    } catch (const Error& error) {
        qWarning().noquote() << "cover:" << error.message();
    }
    return {};
}

const QString encryption = QStringLiteral("META-INF/encryption.xml");

EpubPackage packageIn(EpubArchive& archive)
{
    const QString container = u"META-INF/container.xml"_qs;
    archive.read({container, encryption});
    const auto roots = findElements(parseEpubPage(archive.file(container)), u"rootfile"_qs);
    const QString root = roots.isEmpty() ? QString() : EpubPackage::resolve({}, roots.first().attribute(u"full-path"_qs)).file;
    archive.read({root});
    if (archive.file(root).isEmpty())
        throw ImportError("import_failure_damaged");
    return EpubPackage::read(root, parseEpubPage(archive.file(root)));
}

}

QByteArray EpubFile::readCover(const QString& path)
{
    EpubArchive archive(path);
    return coverOf(archive, packageIn(archive));
}

EpubFile EpubFile::read(const QString& path)
{
    EpubArchive archive(path);
    const EpubPackage package = packageIn(archive);
    refuseEncrypted(parseEpubPage(archive.file(encryption)), package.spine);

    QList<EpubHeading> headings = readEpubContents(archive, package);

    EpubText text;
    // A preface, say, that stands before the first page which the table of contents names.
    EpubEntry front;
    const bool isListed = !headings.isEmpty();
    const QStringList listed = pagesOf(headings);
    const QString navigation = archive.find(package.navigation);
    bool isFront = isListed;
    QStringList pages;
    for (const QString& file : package.spine)
        pages += findEpubPage(archive, package, file);
    pages += listed;
    pages.removeAll(QString());
    pages.removeDuplicates();
    archive.read(pages);
    EpubNotes notes;
    const QDeadlineTimer deadline(kLongestReading);
    for (const QString& file : pages) {
        // Made so that its pages take for ever.
        if (deadline.hasExpired())
            throw ImportError("import_failure_size");
        const HtmlNode page = parseEpubPage(archive.file(file));
        const EpubPage content = page ? EpubPage::read(page, file, notes) : EpubPage::withoutTags(archive.file(file));
        text.add(file, content);
        if (!isListed)
            headings.append(headingOfPage(file, page));
        isFront = isFront && !listed.contains(file);
        if (!isFront || file == navigation || content.text.trimmed().isEmpty())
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
    return {package.title, package.author, coverOf(archive, package), entries};
}

}
