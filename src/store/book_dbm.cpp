/*
 * Looks up stored books and builds the SQL that selects and sorts them. Lists and their totals
 * share one condition, so a count fits the list that is shown page by page. The names by which
 * rules find a book are worked out from its former names and from what other books are called now,
 * and the scopes build on that result. Most queries go to the database as functions with their own
 * copies of the arguments, since the method may have returned before they run.
 */
#include "store/book_dbm.h"

#include "model/book_names.h"
#include "store/json_export.h"
#include "store/tables.h"

namespace reader {

using namespace store;

// Each field that is set adds one term, and a book must meet all of them. Without terms the result
// is a condition that holds for every row with an address, so callers can put it after WHERE in
// any case.
Sql BookDbm::conditionOf(const std::optional<BookFetch>& fetch)
{
    std::vector<Sql> terms;
    if (fetch) {
        if (const auto name = fetch->name.value_or(QString()); !name.isEmpty())
            terms.emplace_back("name LIKE ? OR author LIKE ?", u'%' + name + u'%', u'%' + name + u'%');
        // A chosen group wins over the excluded ones: with group 3, an exclusion of 3 has no
        // effect. Negative numbers count as no choice.
        if (fetch->group.value_or(-1) >= 0)
            terms.emplace_back("\"group\" = ?", *fetch->group);
        else if (!fetch->excludeGroups.isEmpty())
            terms.emplace_back("\"group\" NOT IN ?", fetch->excludeGroups);
        for (const auto& condition : fetch->conditions) {
            if (!condition.isEmpty())
                terms.emplace_back(condition.toUtf8());
        }
        if (fetch->shelf)
            terms.emplace_back("shelf = ?", *fetch->shelf);
        // False is the same as unset here; it doesn't ask for unread books.
        if (fetch->hasRead.value_or(false))
            terms.emplace_back("dur_chapter_time > 0");
        // The same rule as BookFields::isRead.
        if (fetch->finished) {
            // The second text is the exact opposite of the first, so change both together. While
            // can_update is 1, index 10 of 10 chapters is finished, 9 of 10 is not, and a book
            // with 0 chapters never is.
            terms.emplace_back(*fetch->finished
                    ? "can_update = 0 OR (total_chapter_num > 0 AND dur_chapter_index >= total_chapter_num)"
                    : "can_update <> 0 AND (total_chapter_num <= 0 OR dur_chapter_index < total_chapter_num)");
        }
    }
    return terms.empty() ? Sql("book_url IS NOT NULL") : allOf(terms);
}

QByteArray BookDbm::clausesOf(const BookFetch& fetch)
{
    // Only a fetch for the shelf puts higher "order" values in front; the chosen sorting then
    // decides among equal ones.
    const QByteArray pinnedFirst = fetch.shelf.value_or(false) ? "\"order\" DESC, " : "";
    if (!fetch.collation)
        return pinnedFirst + "dur_chapter_time DESC, latest_chapter_time DESC";
    switch (*fetch.collation) {
    case Collation::readFirst:
        return pinnedFirst + "dur_chapter_time DESC";
    case Collation::updateFirst:
        return pinnedFirst + "latest_chapter_time DESC";
    case Collation::name:
        break;
    }
    return pinnedFirst + "name COLLATE NAMES";
}

Task<BookDbm::Books> BookDbm::gets(std::optional<BookFetch> fetch) const
{
    return m_database->run([=](Connection& c) {
        if (!fetch)
            return c.select<Book>(tables::books);
        auto clauses = where(conditionOf(fetch)) + orderBy(clausesOf(*fetch));
        // Pages count from 1: size 20 and page 3 skip 40 rows. Without a size the page is ignored
        // and all matches come.
        if (fetch->size)
            clauses += limit(*fetch->size, *fetch->size * (fetch->page.value_or(1) - 1));
        return c.selectSorted<Book>(tables::books, clauses);
    });
}

Task<qint64> BookDbm::total(std::optional<BookFetch> fetch) const
{
    // Size and page play no part, so this is the number of matches on all pages together.
    return m_database->run([=](Connection& c) { return c.countX(tables::books, where(conditionOf(fetch))); });
}

Task<qint64> BookDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::books); });
}

Task<qint64> BookDbm::countOfCover(QString url) const
{
    return m_database->run([=](Connection& c) {
        return c.countX(tables::books, where("custom_cover_url = ?", url))
            + c.countX(tables::bookGroups, where("cover = ?", url));
    });
}

Task<BookPtr> BookDbm::get(QString bookUrl) const
{
    return m_database->run([=](Connection& c) { return c.selectOne<Book>(tables::books, where("book_url = ?", bookUrl)); });
}

Task<BookDbm::Books> BookDbm::getsBy(QString name) const
{
    return m_database->run([=](Connection& c) { return c.select<Book>(tables::books, where("name = ?", name)); });
}

Task<BookPtr> BookDbm::getBy(QString name) const
{
    return m_database->run([=](Connection& c) {
        // The shelf outranks the time: a shelved book read long ago wins over one from the history
        // that was read today.
        return c.selectOne<Book>(tables::books, where("name = ? ORDER BY shelf DESC, dur_chapter_time DESC", name));
    });
}

Task<QStringList> BookDbm::getFiles(QStringList fileNames, QStringList bookUrls) const
{
    Sql condition("book_url IN ? OR origin IN ?", bookUrls, fileNames);
    for (const QString& name : fileNames) {
        // For "a.txt" the last 6 characters must be "_a.txt": "novels_a.txt" matches, "aa.txt"
        // doesn't. Comparing the tail with substr takes the name literally, while LIKE would treat
        // "_" and "%" as wildcards.
        const QString end = u'_' + name;
        condition += Sql("OR substr(origin, -length(?)) = ?", end, end);
    }
    return m_database->run(
        [=](Connection& c) { return QStringList(c.column<QString>(Sql("SELECT book_url FROM books") + where(condition))); });
}

Task<QStringList> BookDbm::getUncut() const
{
    // Books of sites go by addresses, which hold a "/".
    return m_database->run([](Connection& c) {
        return QStringList(c.column<QString>(
            "SELECT book_url FROM books WHERE last_check_time IN (0, -1) AND shelf = 1 AND instr(book_url, '/') = 0"));
    });
}

// The current name always comes first in the result, even if other books share it; only former
// names can drop out.
Task<QStringList> BookDbm::namesOf(BookFields book) const
{
    QStringList former = BookNames::all(book);
    former.removeOne(book.name);
    if (former.isEmpty())
        co_return QStringList {book.name};
    // Another edition of the same book may still have its old name.
    const Sql others("name IN ? AND book_url <> ? AND first_book_url <> ? AND (shelf = 1 OR dur_chapter_time > 0)", former,
        book.bookUrl, book.firstBookUrl.isEmpty() ? book.bookUrl : book.firstBookUrl);
    const auto taken = co_await m_database->run(
        [=](Connection& c) { return c.column<QString>(Sql("SELECT DISTINCT name FROM books") + where(others)); });
    // A book once called A and now B gives B and A, but only B if another book that is shelved or
    // was read is called A.
    former.removeIf([&](const QString& name) { return taken.contains(name); });
    co_return QStringList {book.name} + former;
}

Task<QStringList> BookDbm::scopesOf(BookFields book) const
{
    const QStringList names = co_await namesOf(book);
    QStringList origins {book.bookUrl, book.origin, book.originName};
    // The file goes on to have the name that is another book's now.
    for (const QString& name : BookNames::all(book)) {
        // A file "A.txt" whose former name A was taken is searched as ".txt", so that a rule for
        // the other book A doesn't match through the file's name.
        if (!names.contains(name))
            origins.replaceInStrings(name, QString());
    }
    co_return names + origins;
}

Task<BookDbm::Books> BookDbm::getUrls(QStringList bookUrls, std::optional<bool> shelf) const
{
    // Unset finds the books wherever they are, while false finds only those that aren't on the
    // shelf.
    auto clauses = where("book_url IN ?", bookUrls);
    if (shelf)
        clauses += Sql("AND shelf = ?", *shelf);
    return m_database->run([=](Connection& c) { return c.select<Book>(tables::books, clauses); });
}

Task<Json> BookDbm::getKeyValues(QList<QByteArray> columns) const
{
    return m_database->run([=](Connection& c) {
        QByteArrayList names;
        // Column names can't be bound as values, so they are quoted into the statement; the list
        // must hold at least one.
        std::ranges::transform(columns, std::back_inserter(names), quoted);
        Json rows = Json::array();
        c.forEach(Sql("SELECT " + names.join(',') + " FROM \"books\";"), [&](const Row& row) {
            Json object = Json::object();
            // Values come in the order of the SELECT, so the index ties each to its column, under
            // the unquoted name.
            for (int i = 0; i < columns.size(); ++i)
                object[columns[i].toStdString()] = toJson(row.value(i));
            rows.push_back(std::move(object));
        });
        return rows;
    });
}

}
