#include "books/epub/epub_contents.h"

#include "books/epub/epub_page.h"

namespace reader {

namespace {

class ContentsReader {
public:
    ContentsReader(const EpubArchive& archive, const EpubPackage& package, QString file)
        : m_archive(archive)
        , m_package(package)
        , m_file(std::move(file))
    {
    }

    QList<EpubHeading> ofNavigation(const HtmlNode& page)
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
        return lists.isEmpty() ? QList<EpubHeading>() : whole(ofList(lists.first()));
    }

    QList<EpubHeading> ofPoints(const HtmlNode& page)
    {
        const auto maps = findElements(page, u"navmap"_qs);
        return maps.isEmpty() ? QList<EpubHeading>() : whole(ofPointsIn(maps.first()));
    }

private:
    QList<EpubHeading> whole(const QList<EpubHeading>& headings) const
    {
        return m_lost * 2 > m_links ? QList<EpubHeading>() : headings;
    }

    // Links to a place in the list itself lead nowhere.
    EpubPackage::Link targetOf(const QString& link) const
    {
        return link.isEmpty() || link.startsWith(u'#') ? EpubPackage::Link() : EpubPackage::resolve(m_file, link);
    }

    // A heading without a link stands for the first one below it. One that leads nowhere leaves those below it.
    void add(QList<EpubHeading>& headings, EpubHeading heading)
    {
        if (!heading.target.file.isEmpty()) {
            heading.page = findEpubPage(m_archive, m_package, heading.target.file);
            ++m_links;
            m_lost += heading.page.isEmpty();
        } else if (!heading.children.isEmpty()) {
            heading.target = heading.children.first().target;
            heading.page = heading.children.first().page;
        }
        if (heading.page.isEmpty())
            headings += heading.children;
        else
            headings.append(std::move(heading));
    }

    QList<EpubHeading> ofList(const HtmlNode& list)
    {
        QList<EpubHeading> headings;
        for (const HtmlNode& item : list.children()) {
            EpubHeading heading;
            for (const HtmlNode& part : item.children()) {
                if (part.tag() == u"ol") {
                    heading.children = ofList(part);
                } else if (heading.title.isEmpty()) {
                    heading.title = epubTitle(part);
                    const auto links = findElements(part, u"a"_qs);
                    if (!links.isEmpty())
                        heading.target = targetOf(links.first().attribute(u"href"_qs));
                }
            }
            add(headings, heading);
        }
        return headings;
    }

    QList<EpubHeading> ofPointsIn(const HtmlNode& parent)
    {
        QList<EpubHeading> headings;
        for (const HtmlNode& point : parent.children()) {
            if (point.tag().section(u':', -1) != u"navpoint")
                continue;
            EpubHeading heading;
            heading.children = ofPointsIn(point);
            for (const HtmlNode& part : point.children()) {
                const QString name = part.tag().section(u':', -1);
                if (name == u"navlabel")
                    heading.title = epubTitle(part);
                else if (name == u"content")
                    heading.target = targetOf(part.attribute(u"src"_qs));
            }
            add(headings, heading);
        }
        return headings;
    }

    const EpubArchive& m_archive;
    const EpubPackage& m_package;
    // The list's own name.
    QString m_file;
    int m_links = 0;
    int m_lost = 0;
};

}

QString findEpubPage(const EpubArchive& archive, const EpubPackage& package, const QString& file)
{
    const auto picture = package.pictures.constFind(file);
    return archive.find(picture == package.pictures.constEnd() ? file : *picture);
}

QString epubTitle(const HtmlNode& node)
{
    QString title;
    for (HtmlNode part = node; part; part = part.next(node)) {
        if (part.isText())
            title += part.text();
        else if (part.tag() == u"br")
            title += u' ';
    }
    return title.simplified();
}

QList<EpubHeading> readEpubContents(EpubArchive& archive, const EpubPackage& package)
{
    archive.read({package.navigation, package.ncx});
    const auto headings
        = ContentsReader(archive, package, package.navigation).ofNavigation(parseEpubPage(archive.file(package.navigation)));
    return headings.isEmpty() ? ContentsReader(archive, package, package.ncx).ofPoints(parseEpubPage(archive.file(package.ncx)))
                              : headings;
}

}
