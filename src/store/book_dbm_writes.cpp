/*
 * Writes books to the library: shelving, reading progress, status, names, chapter lists, sources,
 * groups and pins. Many methods change the shared object first and then pass the database job a
 * copy of its fields, so the job doesn't depend on later changes to the object. Where an Undo is
 * made, it has to come before the first change, because it holds the values to return to if the
 * write fails. The stored row may be newer than the object, so many writes are limited to the
 * columns concerned, and some read the row again inside the same transaction. Events for the shelf
 * and other views are handed over along with the write.
 */
#include "store/book_dbm.h"

#include "model/book_names.h"
#include "model/book_parts.h"
#include "model/book_props.h"
#include "store/book_config.h"
#include "store/bookmark_dbm.h"
#include "store/chapter_dbm.h"
#include "store/merge.h"
#include "store/speech_record_dbm.h"
#include "store/tables.h"
#include "store/undo.h"

namespace reader {

using namespace store;

namespace {

qint64 now() { return QDateTime::currentMSecsSinceEpoch(); }

// Fills in a missing first address in the copy only; the object itself stays as it was.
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

using Shelving = Undo<&BookFields::shelf, &BookFields::group, &BookFields::customTag, &BookFields::firstBookUrl,
    &BookFields::createTime, &BookFields::durChapterTime>;

// The row may know more of them than any object.
qint64 changeNames(Connection& c, const QString& bookUrl, const std::function<void(BookFields&)>& change)
{
    // The change is applied to the stored row, not to an object, and a book that is no longer
    // stored gives 0.
    const auto row = c.selectOne<Book>(tables::books, where("book_url = ?", bookUrl));
    if (!row)
        return 0;
    change(*row);
    // Only these columns go back, so progress and shelf data in the row are not touched.
    return c.update(tables::books, partOf<&BookFields::name, &BookFields::renamed, &BookFields::readConfig>(*row),
        where("book_url = ?", bookUrl));
}

void putOnShelf(Book& book, const BookGroupPtr& group)
{
    book.createTime = now();
    // A book never opened counts as read when it is shelved. With time 0 it would match
    // removeUnlinks, and be deleted, as soon as it left the shelf. Shelved at 1000, a time of 0
    // becomes 1000, while 400 stays 400.
    if (book.durChapterTime < 1)
        book.durChapterTime = book.createTime;
    if (book.firstBookUrl.isEmpty())
        book.firstBookUrl = book.bookUrl;
    book.shelf = true;
    // Without a group the book keeps the group and tag it had.
    if (group) {
        book.group = group->groupId;
        book.customTag = group->groupName;
    }
}

// New books come in whole. Of a stored one only what `change` sets changes: its row may be newer than the object.
template <typename Change, typename... E>
Task<qint64> insertOrChange(Database& database, const BookDbm::Books& books, Change change, E... events)
{
    return database.run(
        [rows = rowsOf(books), change](Connection& c) {
            // One transaction for the whole list: if one book fails, none is stored.
            return c.transaction([&] {
                for (const auto& row : rows) {
                    // A row that can't be read would hide the book for ever.
                    if (c.selectOne<Book>(tables::books, where("book_url = ?", row.bookUrl)))
                        change(c, row);
                    else
                        c.insertOrReplace(tables::books, row);
                }
                // The number of books handed in, whether they were inserted or changed.
                return qint64(rows.size());
            });
        },
        std::move(events)...);
}

// The group is left alone unless one is given.
auto shelving(const BookGroupPtr& group)
{
    // Captures just whether a group was given. The values come from the row, so putOnShelf must
    // have filled the object before the row is copied from it.
    return [isGrouped = bool(group)](Connection& c, const BookFields& book) {
        if (isGrouped)
            c.execute(
                "UPDATE books SET \"group\" = ?, custom_tag = ? WHERE book_url = ?", book.group, book.customTag, book.bookUrl);
        // The stored reading time wins if there is one: with 400 in the row and 1000 in the
        // object, 400 remains. The time of shelving is overwritten in any case.
        return c.execute(
            "UPDATE books SET shelf = 1, create_time = ?, dur_chapter_time = iif(dur_chapter_time < 1, ?, dur_chapter_time) "
            "WHERE book_url = ?",
            book.createTime, book.durChapterTime, book.bookUrl);
    };
}

// The members that have another value than before.
template <auto... M> BookDbm::Columns changesOf(BookPart<M...>, const BookFields& before, const BookFields& book)
{
    // The fold visits each member of the part and adds those that differ, so two equal books give
    // empty columns.
    BookDbm::Columns columns {};
    ((before.*M == book.*M ? void() : columns.add(set<M>(book.*M))), ...);
    return columns;
}

}

Task<qint64> BookDbm::add(BookPtr book, bool fire, BookGroupPtr group) const
{
    const Shelving undo(Books {book});
    putOnShelf(*book, group);
    return undo.ifFails(fire ? insertOrChange(*m_database, {book}, shelving(group), ShelfEvent {{book->bookUrl}})
                             : insertOrChange(*m_database, {book}, shelving(group)));
}

// Knows only the address, so it fills a temporary book and runs the update alone. Unlike add it
// inserts nothing: without a stored row nothing changes.
Task<qint64> BookDbm::shelve(QString bookUrl, BookGroupPtr group) const
{
    Book book({.bookUrl = bookUrl});
    putOnShelf(book, group);
    return m_database->run(
        [row = rowOf(book), change = shelving(group)](Connection& c) { return change(c, row); }, ShelfEvent {{bookUrl}});
}

Task<qint64> BookDbm::addAll(Books books, BookGroupPtr group) const
{
    const Shelving undo(books);
    for (const auto& book : books)
        putOnShelf(*book, group);
    return undo.ifFails(insertOrChange(*m_database, books, shelving(group), ShelfEvent {urlsOf(books)}));
}

// Replaces whole rows with what the objects hold, whatever was stored before. Use mergeAll where
// stored progress has to survive.
Task<> BookDbm::upsertAll(Books books) const
{
    return m_database->run([rows = rowsOf(books)](Connection& c) { c.insertOrReplace(tables::books, rows); }, ShelfEvent {});
}

Task<> BookDbm::mergeAll(Books books) const
{
    // The stored row wins, except that a book shelved in the incoming data and not in the library
    // goes on the shelf with its incoming time. An incoming book that is off the shelf doesn't
    // take the stored one off. The time has to be saved before book is overwritten.
    const auto keep = [](BookFields& book, const BookFields& stored) {
        const bool isShelved = book.shelf && !stored.shelf;
        const qint64 shelvedAt = book.createTime;
        book = stored;
        if (isShelved) {
            book.shelf = true;
            book.createTime = shelvedAt;
        }
    };
    // Works on the objects themselves and must come before rowsOf copies them, or the times set
    // here would be missing from the rows.
    for (const auto& book : books) {
        if (book->shelf && book->createTime < 1)
            putOnShelf(*book, nullptr);
        // Without a place in the history a book goes with all its texts when it leaves the shelf.
        else if (book->shelf && book->durChapterTime < 1)
            book->durChapterTime = book->createTime;
    }
    return m_database->run(
        [=, rows = rowsOf(books)](Connection& c) {
            merge(c, tables::books, rows, [](const BookFields& book) { return where("book_url = ?", book.bookUrl); }, keep);
        },
        ShelfEvent {});
}

// Moves the book to the present in the history. An unknown book is stored whole; of a known one
// only the reading time changes.
Task<qint64> BookDbm::record(BookPtr book) const
{
    book->durChapterTime = now();
    return insertOrChange(
        *m_database, {book},
        [](Connection& c, const BookFields& row) {
            return c.update(tables::books, partOf<&BookFields::durChapterTime>(row), where("book_url = ?", row.bookUrl));
        },
        ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::replace(QString oldBookUrl, BookPtr book) const
{
    const auto database = m_database;
    const auto old = co_await get(oldBookUrl);
    if (!old)
        co_return 0;
    // Reached only when the old book was found; otherwise the object is left unchanged and the
    // result is 0.
    book->renewStatusFrom(*old);
    book->createTime = now();
    // The row is looked up by the old address and takes the new one from the object, so the book
    // moves within its row instead of getting a second one.
    co_return co_await database->run(
        [=, row = rowOf(*book)](Connection& c) { return c.update(tables::books, row, where("book_url = ?", oldBookUrl)); },
        ShelfEvent {{oldBookUrl, book->bookUrl}});
}

Task<qint64> BookDbm::goOnWith(BookPtr edition, QString oldBookUrl, NewPlaces places) const
{
    const Shelving undo(Books {edition});
    // An edition that isn't shelved gets a reading time alone, which puts it in the history.
    if (edition->shelf)
        putOnShelf(*edition, nullptr);
    else
        edition->durChapterTime = now();
    return undo.ifFails(m_database->run(
        [=, row = rowOf(*edition)](Connection& c) {
            // The marks, the speech record, the read chapters and the switch on the shelf belong
            // together: a failure halfway leaves the old book as it was.
            return c.transaction([&] {
                BookmarkDbm::copyAll(c, oldBookUrl, row.bookUrl, places);
                SpeechRecordDbm::copy(c, oldBookUrl, row, places);
                ChapterDbm::copyRead(c, oldBookUrl, row.bookUrl, places);
                // The old book makes room only if the new edition is itself on the shelf. Its row
                // is not deleted here.
                if (row.shelf)
                    c.execute("UPDATE books SET shelf = 0 WHERE book_url = ?", oldBookUrl);
                return c.insertOrReplace(tables::books, row);
            });
        },
        ShelfEvent {{edition->bookUrl}}, BookmarkEvent {}, DataChangeEvent {{QStringLiteral("speech_record")}}));
}

// Writes the entire row from the object, so the object must be up to date: newer values in the row
// are lost. A book that isn't stored is not inserted.
Task<qint64> BookDbm::upgrade(BookPtr book) const
{
    return m_database->run(
        [row = rowOf(*book)](Connection& c) { return c.update(tables::books, row, where("book_url = ?", row.bookUrl)); },
        ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::read(
    BookPtr book, qint64 index, qint64 position, std::optional<BookProps::Place> place, std::optional<qint64> reachedAt) const
{
    if (book->bookUrl.isEmpty())
        co_return 0;
    // Index 12 of 10 chapters is not known and clears the title, as does a negative index. With no
    // chapters loaded, an index of 0 or more leaves the title alone.
    const bool isKnown = index >= 0 && index < book->chapters.size();
    // Must be taken before the time is set below: it tells which state of the row this object last
    // knew.
    const qint64 writtenAt = book->durChapterTime;
    book->durChapterIndex = index;
    book->durChapterPos = position;
    book->durChapterTime = now();
    // Until its chapters are there, what is known of this one stays: the site's next list may have it elsewhere.
    if (isKnown || index < 0 || !book->chapters.isEmpty())
        book->durChapterTitle = isKnown ? book->chapters[index]->title : QString();
    // Holds a hash of the latest title, not a count.
    book->lastCheckCount = textHash(book->latestChapterTitle);
    // An unloaded chapter list must not turn the stored number into 0.
    if (!book->chapters.isEmpty())
        book->totalChapterNum = book->chapters.size();
    const QString url = book->bookUrl;
    const auto columns = partOf<&BookFields::durChapterIndex, &BookFields::durChapterPos, &BookFields::durChapterTime,
        &BookFields::durChapterTitle, &BookFields::lastCheckCount, &BookFields::totalChapterNum>(*book);
    if (place)
        BookProps::setPlace(*book, *place);
    // Only the place is taken out of the object's configuration and set in the row's own, so other
    // settings stored there stay. Without a place this is null and the configuration isn't
    // written.
    const Json placed = place ? at(BookProps::config(*book), "place") : Json();
    co_return co_await m_database->run(
        [=](Connection& c) {
            const auto storedAt = c.value<qint64>({"SELECT dur_chapter_time FROM books WHERE book_url = ?", url}).value_or(0);
            // Gives way to progress stored by someone else after this place was reached. If the
            // object knew time 100, the row has 300 and the place was reached at 200, nothing is
            // written; reached at 400, it is. A row still at 100 is written in either case.
            if (reachedAt && storedAt != writtenAt && storedAt > *reachedAt)
                return qint64(0);
            // The place lies in that chapter: neither is stored without the other.
            return c.transaction([&] {
                if (!placed.is_null())
                    setConfigOf(c, url, "place", placed);
                return c.update(tables::books, columns, where("book_url = ?", url));
            });
        },
        ShelfEvent {{url}});
}

Task<qint64> BookDbm::hear(BookPtr book, ChapterPtr chapter) const
{
    book->durChapterIndex = chapter->index;
    book->durChapterPos = 0;
    book->durChapterTime = now();
    book->durChapterTitle = chapter->title;
    book->lastCheckCount = textHash(book->latestChapterTitle);
    // The index is left out on purpose: it is added in the job, where ChapterDbm::placeOf
    // determines it from the database.
    const auto columns = partOf<&BookFields::durChapterPos, &BookFields::durChapterTime, &BookFields::durChapterTitle,
        &BookFields::lastCheckCount>(*book);
    return m_database->run(
        [=, url = book->bookUrl, chapter = ChapterFields(*chapter)](Connection& c) {
            // A copy, since what a lambda captures by value is const here and a column has to be
            // added.
            auto place = columns;
            place.add(set<&BookFields::durChapterIndex>(ChapterDbm::placeOf(c, chapter)));
            return c.update(tables::books, place, where("book_url = ?", url));
        },
        ShelfEvent {{book->bookUrl}});
}

// Applies only while the row is still at the chapter given by from. Moving from 5 to 7 changes a
// row at 5; one that has gone on to 6 stays and the result is 0. json_replace fails on malformed
// JSON, hence the check before it, and it changes an existing place without creating one.
Task<qint64> BookDbm::moveProgress(BookPtr book, qint64 from) const
{
    return m_database->execute(
        {"UPDATE books SET dur_chapter_index = ?1, dur_chapter_title = ?2, read_config = iif(json_valid(read_config), "
         "json_replace(read_config, '$.place.chapter', ?1), read_config) WHERE book_url = ?3 AND dur_chapter_index = ?4",
            book->durChapterIndex, book->durChapterTitle, book->bookUrl, from},
        ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::markRead(BookPtr book, BookReadStatus status) const
{
    constexpr qint64 thirtyDays = 2'592'000'000;
    const Undo<&BookFields::durChapterTime, &BookFields::canUpdate> undo(Books {book});
    // 0 stands for finished; the other three states make it 1 again, so marking a finished book as
    // reading also ends that state.
    book->canUpdate = status == BookReadStatus::finished ? 0 : 1;
    switch (status) {
    case BookReadStatus::unread:
        // With time 0 the book is out of the history, and if it isn't shelved either, the next
        // removeUnlinks deletes it.
        book->durChapterTime = 0;
        break;
    case BookReadStatus::setAside:
        // Moves the time back, never forward: read 5 days ago becomes 30 days ago, while 40 days
        // ago stays, and so does 0.
        book->durChapterTime = std::min(book->durChapterTime, now() - thirtyDays);
        break;
    case BookReadStatus::reading:
        book->durChapterTime = now();
        break;
    case BookReadStatus::finished:
        break;
    }
    return undo.ifFails(update(book->bookUrl, partOf<&BookFields::durChapterTime, &BookFields::canUpdate>(*book)));
}

Task<qint64> BookDbm::toggleFinished(BookPtr book) const
{
    const Undo<&BookFields::canUpdate> undo(Books {book});
    book->canUpdate = book->canUpdate == 0 ? 1 : 0;
    return undo.ifFails(update(book->bookUrl, partOf<&BookFields::canUpdate>(*book)));
}

// Stores the value that the object already holds, so the caller has to set it first.
Task<qint64> BookDbm::removeRedDot(BookPtr book) const
{
    return update(book->bookUrl, partOf<&BookFields::lastCheckCount>(*book));
}

Task<qint64> BookDbm::update(QString bookUrl, Columns columns) const
{
    // An UPDATE with nothing to set isn't valid SQL. No event is sent in this case either.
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
                    // A row needs its address to be found and at least one more column to be worth
                    // writing; others are skipped without an error and don't count.
                    if (row.has<&BookFields::bookUrl>() && row.members().size() > 1)
                        count += c.update(tables::books, row, where("book_url = ?", row.record().bookUrl));
                }
                return count;
            });
        },
        ShelfEvent {});
}

// Takes the book's state from before loading and writes just what loading changed, plus the time
// of the check. A column changed elsewhere meanwhile survives unless loading changed it too.
Task<qint64> BookDbm::updateBookInfo(BookPtr book, BookFields before) const
{
    book->lastCheckTime = now();
    auto columns = changesOf(LoadedPart(), before, *book);
    columns.add(set<&BookFields::lastCheckTime>(book->lastCheckTime));
    const QString name = BookNames::ofSite(*book);
    // Compares the site's names rather than the displayed ones, so a name given by the user
    // doesn't look like a change on the site.
    const bool hasOther = name != BookNames::ofSite(before);
    return m_database->run(
        [=, url = book->bookUrl](Connection& c) {
            return c.transaction([&] {
                // The user may have given it another one meanwhile.
                if (hasOther)
                    changeNames(c, url, [&](BookFields& row) { BookNames::takeFromSite(row, name); });
                return c.update(tables::books, columns, where("book_url = ?", url));
            });
        },
        ShelfEvent {{book->bookUrl}});
}

Task<qint64> BookDbm::rename(BookPtr book, QString name) const
{
    const Undo<&BookFields::name, &BookFields::renamed, &BookFields::readConfig> undo(Books {book});
    // The object and the row are renamed separately by the same function. The row keeps its own
    // configuration, which may hold more than the object's.
    BookNames::rename(*book, name);
    return undo.ifFails(m_database->run(
        [=, url = book->bookUrl](
            Connection& c) { return changeNames(c, url, [&](BookFields& row) { BookNames::rename(row, name); }); },
        ShelfEvent {{book->bookUrl}}));
}

Task<qint64> BookDbm::updateChapterNum(QString bookUrl, qint64 count) const
{
    return update(bookUrl, {set<&BookFields::totalChapterNum>(count)});
}

// Replaces the whole stored configuration with the object's; setConfig passes on a single key
// instead.
Task<qint64> BookDbm::updateConfig(BookPtr book) const { return update(book->bookUrl, partOf<&BookFields::readConfig>(*book)); }

Task<qint64> BookDbm::forgetConversions() const
{
    return m_database->execute(Sql("UPDATE books SET opencc = '' WHERE opencc NOT IN ('', 'none')"));
}

Task<qint64> BookDbm::setConfig(QString bookUrl, QByteArray key, Json value) const
{
    return m_database->run([=](Connection& c) { return setConfigOf(c, bookUrl, key, value); }, ShelfEvent {{bookUrl}});
}

// Exchanges the chapter list and carries along whatever points into it. The move function receives
// the stored progress, speech record and bookmarks and adapts them in place, so it must not rely
// on the object's values.
Task<qint64> BookDbm::changeChapters(
    BookPtr book, BookFields before, QHash<QString, QString> formerUrls, std::function<void(PlacesInChapters&)> move) const
{
    book->lastCheckTime = now();
    return m_database->run(
        [=, loaded = BookFields(*book), chapters = fieldsOf(book->chapters)](Connection& c) {
            return c.transaction([&] {
                const Sql own = where("book_url = ?", loaded.bookUrl);
                // Read inside the transaction, so that progress stored while the chapters were
                // loading is moved too and not overwritten by the object's older values.
                const auto row = c.selectOne(tables::books, own);
                // The book may have been deleted meanwhile.
                if (!row)
                    return qint64(0);
                PlacesInChapters places {*row, c.selectOne(tables::speechRecord, own), c.select(tables::bookmarks, own)};
                move(places);
                ChapterDbm::replaceAll(c, loaded.bookUrl, chapters, formerUrls);
                // The bookmarks are written anew as a whole, because move may have changed or
                // dropped some of them.
                c.delete_(tables::bookmarks, own);
                c.insert(tables::bookmarks, places.bookmarks);
                if (places.heard)
                    c.update(tables::speechRecord, *places.heard, own);
                // What loading changed is laid over the moved row, and then only the differences
                // from the stored row are written.
                LoadedPart::copyChanges(before, loaded, places.book);
                return c.update(tables::books, changes(tables::books, *row, places.book), own);
            });
        },
        ShelfEvent {{book->bookUrl}}, BookmarkEvent {});
}

// A last check time of 0 serves as the mark; taking it away sets the present time.
Task<qint64> BookDbm::setUncut(QString bookUrl, bool isUncut) const
{
    return m_database->execute({"UPDATE books SET last_check_time = ? WHERE book_url = ?", isUncut ? 0 : now(), bookUrl});
}

// Counts down from the mark: 0 becomes -1, then -2. Calling setUncut with true starts again at 0.
Task<qint64> BookDbm::retryUncut(QString bookUrl) const
{
    return m_database->execute({"UPDATE books SET last_check_time = last_check_time - 1 WHERE book_url = ?", bookUrl});
}

Task<qint64> BookDbm::changeCover(BookPtr book, QString url) const
{
    const Undo<&BookFields::customCoverUrl> undo(Books {book});
    book->customCoverUrl = url;
    return undo.ifFails(update(book->bookUrl, partOf<&BookFields::customCoverUrl>(*book)));
}

Task<qint64> BookDbm::saveSource(BookPtr book, BookSourcePtr source) const
{
    book->bookSource = toText(source->toJson());
    // The copy of the source and the columns naming it are written in one statement, so they can't
    // disagree.
    return update(book->bookUrl,
        {set<&BookFields::bookSource>(book->bookSource), set<&BookFields::origin>(source->bookSourceUrl),
            set<&BookFields::originName>(source->bookSourceName), set<&BookFields::originOrder>(source->customOrder)});
}

Task<qint64> BookDbm::updateSource(BookSourcePtr source, QString oldOrigin) const
{
    return m_database->run(
        [=, source = BookSourceFields(*source)](Connection& c) { return updateSource(c, source, oldOrigin); }, ShelfEvent {});
}

// Works on a connection it is given, so it can take part in a job that is already running.
qint64 BookDbm::updateSource(Connection& connection, const BookSourceFields& source, const QString& oldOrigin)
{
    QStringList origins {oldOrigin};
    // Older books may name it with a slash at the end, or without, and find it all the same.
    const QString other = oldOrigin.endsWith(u'/') ? oldOrigin.chopped(1) : oldOrigin + u'/';
    // The other spelling is left out if it belongs to a different stored source. With "a/" as the
    // old origin, books under "a" change too, unless a source "a" exists that isn't the new
    // address.
    if (other == source.bookSourceUrl || !connection.exists(tables::bookSources, where("book_source_url = ?", other)))
        origins.append(other);
    return connection.execute("UPDATE books SET origin = ?, origin_name = ?, origin_order = ?, book_source = ? WHERE origin IN ?",
        source.bookSourceUrl, source.bookSourceName, source.customOrder, toText(source.toJson()), origins);
}

Task<qint64> BookDbm::move(Books books, BookGroupPtr group) const
{
    const Undo<&BookFields::group, &BookFields::customTag> undo(books);
    // A group without a name means no group. This changes the group object that was passed in.
    if (group->groupName.isEmpty())
        group->groupId = 0;
    // The preset groups are views of the shelf: no book belongs to one.
    const qint64 id = std::max<qint64>(group->groupId, 0);
    // With id -2 the books get group 0 and an empty tag, so the preset's name is not stored with
    // them.
    const QString name = id > 0 ? group->groupName : QString();
    for (const auto& book : books) {
        book->group = id;
        book->customTag = name;
    }
    const auto urls = urlsOf(books);
    return undo.ifFails(
        m_database->execute({"UPDATE books SET \"group\" = ?, custom_tag = ? WHERE book_url IN ?", id, name, urls},
            ShelfEvent {urls}, GroupEvent {}));
}

// The object takes the new order, so that a later write of the whole book keeps the pin.
Task<qint64> BookDbm::togglePin(BookPtr book) const
{
    // Pinning takes the highest order plus one: with 0, 3 and 5 in the table the book gets 6, so
    // the latest pin has the highest number. The result is read back in the same job because the
    // database works it out.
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
    // If the book isn't stored there is no value; the object then keeps its order and the result
    // is 0.
    book->order = order.value_or(book->order);
    co_return order ? 1 : 0;
}

// All these books get the same order, 1 or 0, in contrast to the rising numbers of togglePin.
// Objects already loaded are not changed.
Task<qint64> BookDbm::changePinMulti(QStringList bookUrls, bool pin) const
{
    if (bookUrls.isEmpty())
        co_return 0;
    co_return co_await m_database->execute(
        {"UPDATE books SET \"order\" = ? WHERE book_url IN ?", pin, bookUrls}, ShelfEvent {bookUrls});
}

}
