#include "store/book_dbm.h"

#include "model/book_props.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

qint64 now() { return QDateTime::currentMSecsSinceEpoch(); }

BookFields rowOf(const Book& book)
{
    BookFields row = book;
    if (row.firstBookUrl.isEmpty())
        row.firstBookUrl = row.bookUrl;
    return row;
}

QList<BookFields> rowsOf(const BookDbm::Books& books)
{
    QList<BookFields> rows;
    rows.reserve(books.size());
    for (const auto& book : books)
        rows += rowOf(*book);
    return rows;
}

QStringList urlsOf(const BookDbm::Books& books)
{
    QStringList urls;
    for (const auto& book : books)
        urls += book->bookUrl;
    return urls;
}

QString configOf(Connection& connection, const QString& bookUrl)
{
    return connection.value<QString>({"SELECT read_config FROM books WHERE book_url = ?", bookUrl}).value_or(QString());
}

void putOnShelf(Book& book, const BookGroupPtr& group)
{
    book.createTime = now();
    if (book.durChapterTime < 1)
        book.durChapterTime = book.createTime;
    if (book.firstBookUrl.isEmpty())
        book.firstBookUrl = book.bookUrl;
    book.shelf = true;
    if (group) {
        book.group = group->groupId;
        book.customTag = group->groupName;
    }
}

template <typename... E> Task<qint64> upsert(Database& database, const BookDbm::Books& books, E... events)
{
    return database.run(
        [rows = rowsOf(books)](Connection& c) {
            c.upsert(tables::books, rows);
            return qint64(rows.size());
        },
        std::move(events)...);
}

}

Task<qint64> BookDbm::add(BookPtr book, bool fire, BookGroupPtr group) const
{
    putOnShelf(*book, group);
    return fire ? upsert(*m_database, {book}, ShelfEvent {{book->bookUrl}}) : upsert(*m_database, {book});
}

Task<qint64> BookDbm::addAll(Books books, BookGroupPtr group) const
{
    for (const auto& book : books)
        putOnShelf(*book, group);
    return upsert(*m_database, books, ShelfEvent {urlsOf(books)});
}

Task<> BookDbm::upsertAll(Books books) const
{
    return m_database->run([rows = rowsOf(books)](Connection& c) { c.insertOrReplace(tables::books, rows); }, ShelfEvent {});
}

Task<qint64> BookDbm::record(BookPtr book) const
{
    book->durChapterTime = now();
    return upsert(*m_database, {book}, ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::replace(QString oldBookUrl, BookPtr book) const
{
    const auto database = m_database;
    const auto old = co_await get(oldBookUrl);
    if (!old)
        co_return 0;
    book->renewStatusFrom(*old);
    book->createTime = now();
    co_return co_await database->run(
        [=, row = rowOf(*book)](Connection& c) { return c.update(tables::books, row, where("book_url = ?", oldBookUrl)); },
        ShelfEvent {{oldBookUrl, book->bookUrl}});
}

Task<qint64> BookDbm::upgrade(BookPtr book) const
{
    return m_database->run(
        [row = rowOf(*book)](Connection& c) { return c.update(tables::books, row, where("book_url = ?", row.bookUrl)); },
        ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::read(BookPtr book, qint64 index, qint64 position, std::optional<qint64> characters) const
{
    if (book->bookUrl.isEmpty())
        co_return 0;
    const bool isKnown = index >= 0 && index < book->chapters.size();
    book->durChapterIndex = index;
    book->durChapterPos = position;
    book->durChapterTime = now();
    book->durChapterTitle = isKnown ? book->chapters[index]->title : QString();
    book->lastCheckCount = textHash(book->latestChapterTitle);
    if (!book->chapters.isEmpty())
        book->totalChapterNum = book->chapters.size();
    BookProps::setCharactersRead(*book, characters);
    const auto store = [book = BookFields(*book), characters](Connection& c) mutable {
        // The book's other settings stay as they are in the library.
        book.readConfig = configOf(c, book.bookUrl);
        BookProps::setCharactersRead(book, characters);
        return c.update(tables::books,
            partOf<&BookFields::durChapterIndex, &BookFields::durChapterPos, &BookFields::durChapterTime,
                &BookFields::durChapterTitle, &BookFields::lastCheckCount, &BookFields::totalChapterNum, &BookFields::readConfig>(
                book),
            where("book_url = ?", book.bookUrl));
    };
    co_return co_await m_database->run(store, ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::markRead(BookPtr book, BookReadStatus status) const
{
    constexpr qint64 thirtyDays = 2'592'000'000;
    book->canUpdate = status == BookReadStatus::finished ? 0 : 1;
    switch (status) {
    case BookReadStatus::unread:
        book->durChapterTime = 0;
        break;
    case BookReadStatus::setAside:
        book->durChapterTime = std::min(book->durChapterTime, now() - thirtyDays);
        break;
    case BookReadStatus::reading:
        book->durChapterTime = now();
        break;
    case BookReadStatus::finished:
        break;
    }
    return update(book->bookUrl, partOf<&BookFields::durChapterTime, &BookFields::canUpdate>(*book));
}

Task<qint64> BookDbm::toggleFinished(BookPtr book) const
{
    book->canUpdate = book->canUpdate == 0 ? 1 : 0;
    return update(book->bookUrl, partOf<&BookFields::canUpdate>(*book));
}

Task<bool> BookDbm::adoptNewerProgress(BookPtr book) const
{
    const auto stored = co_await get(book->bookUrl);
    if (!stored || stored->durChapterTime <= book->durChapterTime)
        co_return false;
    book->durChapterIndex = stored->durChapterIndex;
    book->durChapterPos = stored->durChapterPos;
    book->durChapterTitle = stored->durChapterTitle;
    book->durChapterTime = stored->durChapterTime;
    book->readConfig = stored->readConfig;
    co_return true;
}

Task<qint64> BookDbm::removeRedDot(BookPtr book) const
{
    return update(book->bookUrl, partOf<&BookFields::lastCheckCount>(*book));
}

Task<qint64> BookDbm::update(QString bookUrl, Columns columns) const
{
    if (columns.members().empty())
        co_return 0;
    co_return co_await m_database->run(
        [=](Connection& c) { return c.update(tables::books, columns, where("book_url = ?", bookUrl)); }, ShelfEvent {{bookUrl}});
}

Task<qint64> BookDbm::updateMulti(QList<Columns> rows) const
{
    if (rows.isEmpty())
        co_return 0;
    co_return co_await m_database->run(
        [=](Connection& c) {
            return c.transaction([&] {
                qint64 count = 0;
                for (const auto& row : rows) {
                    if (row.has<&BookFields::bookUrl>() && row.members().size() > 1)
                        count += c.update(tables::books, row, where("book_url = ?", row.record().bookUrl));
                }
                return count;
            });
        },
        ShelfEvent {});
}

Task<qint64> BookDbm::updateExtra(BookPtr book) const
{
    return update(book->bookUrl,
        partOf<&BookFields::replaceRuleIds, &BookFields::opencc, &BookFields::theme, &BookFields::ttsDices, &BookFields::usedDice,
            &BookFields::renamed, &BookFields::createTime>(*book));
}

Task<qint64> BookDbm::updateBookInfo(BookPtr book) const
{
    book->lastCheckTime = now();
    return update(book->bookUrl,
        partOf<&BookFields::tocUrl, &BookFields::name, &BookFields::author, &BookFields::kind, &BookFields::coverUrl,
            &BookFields::intro, &BookFields::latestChapterTitle, &BookFields::lastCheckTime, &BookFields::lastCheckCount,
            &BookFields::totalChapterNum, &BookFields::wordCount, &BookFields::readConfig>(*book));
}

Task<qint64> BookDbm::updateChapterNum(QString bookUrl, qint64 count) const
{
    return update(bookUrl, {set<&BookFields::totalChapterNum>(count)});
}

Task<qint64> BookDbm::updateConfig(BookPtr book) const { return update(book->bookUrl, partOf<&BookFields::readConfig>(*book)); }

Task<qint64> BookDbm::setConfig(QString bookUrl, std::string key, Json value) const
{
    const auto store = [=](Connection& c) {
        Json config = BookProps::config({.readConfig = configOf(c, bookUrl)});
        config[key] = value;
        return c.update(tables::books, {set<&BookFields::readConfig>(toText(config))}, where("book_url = ?", bookUrl));
    };
    co_return co_await m_database->run(store, ShelfEvent {{bookUrl}});
}

Task<qint64> BookDbm::changeTocRule(BookPtr book, QString tocUrl) const
{
    book->tocUrl = tocUrl;
    return update(book->bookUrl, partOf<&BookFields::tocUrl>(*book));
}

Task<qint64> BookDbm::changeCover(BookPtr book, QString url) const
{
    book->customCoverUrl = url;
    return update(book->bookUrl, partOf<&BookFields::customCoverUrl>(*book));
}

Task<qint64> BookDbm::saveSource(BookPtr book, BookSourcePtr source) const
{
    book->bookSource = toText(source->toJson());
    return update(book->bookUrl,
        {set<&BookFields::bookSource>(book->bookSource), set<&BookFields::origin>(source->bookSourceUrl),
            set<&BookFields::originName>(source->bookSourceName), set<&BookFields::originOrder>(source->customOrder)});
}

Task<qint64> BookDbm::updateSource(BookSourcePtr source, QString oldOrigin) const
{
    return m_database->execute({"UPDATE books SET origin = ?, origin_name = ?, origin_order = ? WHERE origin = ?",
                                   source->bookSourceUrl, source->bookSourceName, source->customOrder, oldOrigin},
        ShelfEvent {});
}

Task<qint64> BookDbm::move(Books books, BookGroupPtr group) const
{
    if (group->groupName.isEmpty())
        group->groupId = 0;
    for (const auto& book : books) {
        book->group = group->groupId;
        book->customTag = group->groupName;
    }
    const auto urls = urlsOf(books);
    return m_database->execute(
        {"UPDATE books SET \"group\" = ?, custom_tag = ? WHERE book_url IN ?", group->groupId, group->groupName, urls},
        ShelfEvent {urls}, GroupEvent {});
}

// The object takes the new order, so that a later write of the whole book keeps the pin.
Task<qint64> BookDbm::togglePin(BookPtr book) const
{
    const auto order = co_await m_database->run(
        [url = book->bookUrl, pin = book->order < 1](Connection& c) {
            if (pin)
                c.execute(
                    "UPDATE books SET \"order\" = (SELECT COALESCE(MAX(\"order\"), 0) + 1 FROM books) WHERE book_url = ?", url);
            else
                c.execute("UPDATE books SET \"order\" = 0 WHERE book_url = ?", url);
            return c.value<qint64>(Sql("SELECT \"order\" FROM books WHERE book_url = ?", url));
        },
        ShelfEvent {{book->bookUrl}});
    book->order = order.value_or(book->order);
    co_return order ? 1 : 0;
}

Task<qint64> BookDbm::changePinMulti(QStringList bookUrls, bool pin) const
{
    if (bookUrls.isEmpty())
        co_return 0;
    co_return co_await m_database->execute(
        {"UPDATE books SET \"order\" = ? WHERE book_url IN ?", pin, bookUrls}, ShelfEvent {bookUrls});
}

}
