/*
 * Keeps track of a book's names in its reading settings: the site's name while the reader uses
 * another, and a list of former ones. Each change reads the settings, alters them and writes them
 * back whole, leaving other keys alone.
 */
#include "model/book_names.h"

#include "model/book_props.h"

namespace reader {

namespace {

constexpr auto kSiteName = "siteName";
constexpr auto kFormerNames = "formerNames";
constexpr int kMostNames = 20;

void setConfig(BookFields& book, const Json& config) { book.readConfig = config.empty() ? QString() : toText(config); }

void addFormer(Json& config, const QString& name)
{
    if (name.isEmpty())
        return;
    Json& names = config[kFormerNames];
    if (!names.is_array())
        names = Json::array();
    // A known name keeps its old position and doesn't move to the end.
    if (std::ranges::find(names, Json(name)) != names.end())
        return;
    names.push_back(name);
    // Some sites put the newest chapter into the name. The first names and the last ones count.
    if (names.size() > kMostNames)
        names.erase(names.begin() + kMostNames / 2);
}

}

QStringList BookNames::all(const BookFields& book)
{
    const Json config = BookProps::config(book);
    QStringList names {book.name, ofSite(book)};
    if (const Json& former = at(config, kFormerNames); former.is_array()) {
        for (const Json& name : former)
            names += textOf(name).value_or(QString());
    }
    names.removeAll(QString());
    // Keeps the first of equal names, so the present one stays in front.
    names.removeDuplicates();
    return names;
}

QString BookNames::ofSite(const BookFields& book)
{
    return book.renamed ? textOf(at(BookProps::config(book), kSiteName)).value_or(QString()) : book.name;
}

QString BookNames::toSearch(const BookFields& book)
{
    const QString name = ofSite(book);
    return name.isEmpty() ? book.name : name;
}

void BookNames::rename(BookFields& book, const QString& name)
{
    Json config = BookProps::config(book);
    addFormer(config, book.name);
    // Only the first renaming stores the site's name. On a second one book.name is already the
    // reader's, and would overwrite it.
    if (!book.renamed)
        config[kSiteName] = book.name;
    setConfig(book, config);
    book.name = name;
    book.renamed = true;
}

void BookNames::takeFromSite(BookFields& book, const QString& name)
{
    const QString before = ofSite(book);
    if (name.isEmpty() || name == before)
        return;
    Json config = BookProps::config(book);
    // An unknown site name is empty here and is skipped by addFormer.
    addFormer(config, before);
    if (book.renamed)
        config[kSiteName] = name;
    else
        book.name = name;
    setConfig(book, config);
}

}
