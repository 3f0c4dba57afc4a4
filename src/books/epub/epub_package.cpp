/*
 * Turns the already parsed package page of a book into names of files inside the archive: the
 * pages in reading order, what may show a cover, and the tables of contents. The items are
 * gathered by id first, because metadata, spine and fallbacks refer to them that way. Links pass
 * through one way of resolving, so names from different elements can be compared as plain strings.
 */
#include "books/epub/epub_package.h"

#include "base/string_ext.h"

#include <QDir>

namespace reader {

QList<HtmlNode> findElements(const HtmlNode& root, const QString& name)
{
    QList<HtmlNode> found;
    for (HtmlNode node = root; node; node = node.next(root)) {
        // Only what follows the last colon counts, so "dc:title" and "title" are both found as
        // "title".
        if (node.isElement() && node.tag().section(u':', -1) == name)
            found.append(node);
    }
    return found;
}

// From "text/one.html" the link "../img/a.png#top" gives the file "img/a.png" and the anchor
// "top"; "#top" alone stays in "text/one.html".
EpubPackage::Link EpubPackage::resolve(const QString& from, const QString& link)
{
    // Looked for before decoding, so a "%23" in a file's name becomes part of the name and starts
    // no anchor.
    const qsizetype mark = link.indexOf(u'#');
    // Some programs write the separator of their system.
    const QString path = StringExt::urlDecoded(mark < 0 ? link : link.first(mark)).replace(u'\\', u'/');
    // A leading slash counts from the archive's root; it is cut off below, so that the name begins
    // without one.
    const QString folder = path.startsWith(u'/') ? QString() : from.first(from.lastIndexOf(u'/') + 1);
    Link result {path.isEmpty() ? from : QDir::cleanPath(folder + path.sliced(path.startsWith(u'/'))), {}};
    if (mark >= 0 && mark + 1 < link.size())
        result.anchor = StringExt::urlDecoded(link.sliced(mark + 1));
    return result;
}

namespace {

struct Item {
    QString file;
    QString type;
    QString fallback;

    // Drawings may hold text like pages.
    bool isPicture() const { return type.startsWith(u"image/") && !type.startsWith(u"image/svg"); }
};

// The page to show in place of a picture, if there is one.
QString pageFor(const QHash<QString, Item>& items, Item item)
{
    // Fallbacks may lead in a ring.
    constexpr int mostFallbacks = 8;
    // An id that no item has gives an empty item, which is no picture: the loop ends and the
    // returned name is empty.
    for (int i = 0; i < mostFallbacks && item.isPicture(); ++i)
        item = items.value(item.fallback);
    return item.isPicture() ? QString() : item.file;
}

}

EpubPackage EpubPackage::read(const QString& path, const HtmlNode& page)
{
    EpubPackage package {path};
    const auto titles = findElements(page, u"title"_qs);
    if (!titles.isEmpty())
        package.title = titles.first().text().simplified();
    const auto creators = findElements(page, u"creator"_qs);
    if (!creators.isEmpty())
        package.author = StringExt::trim(creators.first().text());

    QHash<QString, Item> items;
    QStringList coverImages, likelyPictures, likelyPages;
    for (const HtmlNode& item : findElements(page, u"item"_qs)) {
        const QString id = item.attribute(u"id"_qs);
        const QString file = resolve(path, item.attribute(u"href"_qs)).file;
        const QString type = item.attribute(u"media-type"_qs);
        const QStringList properties = item.attribute(u"properties"_qs).split(u' ');
        items[id] = {file, type, item.attribute(u"fallback"_qs)};
        if (properties.contains(u"nav"))
            package.navigation = file;
        if (type == u"application/x-dtbncx+xml")
            package.ncx = file;
        if (properties.contains(u"cover-image"))
            coverImages.append(file);
        else if (type.startsWith(u"image/") && (id + file).contains(u"cover", Qt::CaseInsensitive))
            likelyPictures.append(file);
        else if (type.contains(u"html") && file.section(u'/', -1).startsWith(u"cover", Qt::CaseInsensitive))
            likelyPages.append(file);
    }
    package.covers = coverImages;
    for (const HtmlNode& meta : findElements(page, u"meta"_qs)) {
        // Some name the file itself.
        const QString content = meta.attribute(u"content"_qs);
        // The content is looked up as an item's id first, and taken for a path only if no item has
        // it.
        if (meta.attribute(u"name"_qs) == u"cover")
            package.covers.append(items.value(content, {resolve(path, content).file, {}, {}}).file);
    }
    for (const HtmlNode& reference : findElements(page, u"reference"_qs)) {
        if (reference.attribute(u"type"_qs) == u"cover")
            package.covers.append(resolve(path, reference.attribute(u"href"_qs)).file);
    }
    package.covers += likelyPictures + likelyPages;
    const auto spines = findElements(page, u"spine"_qs);
    if (package.ncx.isEmpty() && !spines.isEmpty())
        package.ncx = items.value(spines.first().attribute(u"toc"_qs)).file;
    for (const HtmlNode& reference : findElements(page, u"itemref"_qs)) {
        const Item item = items.value(reference.attribute(u"idref"_qs));
        // A picture counts as a cover only while no page came before it, and it stands behind the
        // guesses made by name.
        if (item.isPicture() && package.spine.isEmpty())
            package.covers.append(item.file);
        // Unknown ids and pictures without a page give an empty name and stay out of the spine.
        if (const QString file = pageFor(items, item); !file.isEmpty())
            package.spine.append(file);
    }
    for (const Item& item : std::as_const(items)) {
        if (item.isPicture())
            package.pictures[item.file] = pageFor(items, item);
    }
    return package;
}

}
