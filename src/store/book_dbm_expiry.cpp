#include "store/book_dbm.h"

#include "base/my_progress.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"

#include <QFileInfo>

namespace reader {

using namespace store;

namespace {

struct Unread {
    QString url;
    bool isOnShelf = false;
    // The texts can be read out of the book's file again.
    bool hasFile = false;
};

qint64 thirtyDaysAgo() { return QDateTime::currentMSecsSinceEpoch() - 2'592'000'000; }

// The books that nobody has read or heard since then. Finished books stay, as do those whose texts are nowhere else, and those in
// the list of cached books.
QList<Unread> unread(Connection& data, qint64 oldest, const Sql& which = "true")
{
    const Sql condition
        = allOf({which, {"dur_chapter_time < ? AND can_update <> 0", oldest}, "book_url NOT IN (SELECT book_url FROM cache_book)",
            {"book_url NOT IN (SELECT book_url FROM speech_record WHERE last_read >= ?)", oldest}});
    auto books = data.map(Sql("SELECT book_url, shelf FROM books") + where(condition), [](const Row& row) {
        const auto url = row.get<QString>(0);
        return Unread {url, row.get<bool>(1), QFileInfo::exists(BookProps::file(BookFields {.bookUrl = url}))};
    });
    books.removeIf([](const Unread& book) { return BookProps::isLastCopy(book.url); });
    return books;
}

// Whether no text came since then, and nobody wanted to have them offline.
bool mayGo(Connection& content, const Unread& book, qint64 oldest)
{
    const auto note = ChapterContentDbm::noteOf(content, book.url);
    return !note || (note->storedAt < oldest && (book.hasFile || !note->isKept));
}

// How many bytes of the book would go; none when it is to be kept. Somebody who has all chapters wanted them.
Task<std::optional<qint64>> sizeOf(std::shared_ptr<Database> data, Unread book, qint64 oldest)
{
    const auto texts = co_await Dbm::contentDatabase()->run([=](Connection& c) -> std::optional<qint64> {
        if (!mayGo(c, book, oldest))
            return std::nullopt;
        const Sql sizes("SELECT sum(length(CAST(content AS BLOB)) + length(CAST(pure_content AS BLOB))) FROM chapter_contents "
                        "WHERE book_url = ?",
            book.url);
        return c.value<qint64>(sizes).value_or(0);
    });
    if (!texts)
        co_return std::nullopt;
    co_return co_await data->run([=](Connection& c) -> std::optional<qint64> {
        const Sql missing("SELECT 1 FROM chapters WHERE book_url = ? AND is_gain = 0 AND is_volume = 0 LIMIT 1", book.url);
        if (*texts > 0 && !book.hasFile && !c.value<qint64>(missing))
            return std::nullopt;
        const Sql contents(
            "SELECT sum(length(url) + length(title) + length(variable)) FROM chapters WHERE book_url = ?", book.url);
        return *texts + (book.isOnShelf ? 0 : c.value<qint64>(contents).value_or(0));
    });
}

// Unless somebody has opened it since, or wants it now.
Task<> remove(std::shared_ptr<Database> data, Unread book, qint64 oldest)
{
    const bool isUnread = co_await data->run([=](Connection& c) {
        return c.transaction([&] {
            if (unread(c, oldest, {"book_url = ?", book.url}).isEmpty())
                return false;
            if (book.isOnShelf)
                c.execute("UPDATE chapters SET is_gain = 0 WHERE book_url = ? AND is_gain <> 0", book.url);
            else
                c.execute("DELETE FROM chapters WHERE book_url = ?", book.url);
            return true;
        });
    });
    if (!isUnread)
        co_return;
    co_await Dbm::contentDatabase()->run([=](Connection& c) {
        c.transaction([&] {
            if (mayGo(c, book, oldest))
                ChapterContentDbm::removeBooks(c, {book.url});
        });
    });
}

}

Task<BookDbm::Removable> BookDbm::expired() const
{
    const auto data = m_database;
    const qint64 oldest = thirtyDaysAgo();
    Removable expired;
    if (co_await isSetAside())
        co_return expired;
    for (const Unread& book : co_await data->run([=](Connection& c) { return unread(c, oldest); })) {
        const qint64 size = (co_await sizeOf(data, book, oldest)).value_or(0);
        expired.books += size > 0;
        expired.size += size;
    }
    co_return expired;
}

Task<qint64> BookDbm::removeExpiredHistories(std::shared_ptr<MyProgress> progress) const
{
    const auto data = m_database;
    const qint64 oldest = thirtyDaysAgo();
    const auto step = progress->addChild(std::make_shared<MyProgress>(QStringLiteral("expired_content"), 1000));
    QList<Unread> books;
    // When somebody read a book, or wanted to have it offline, the damaged file may know better.
    if (!co_await isSetAside())
        books = co_await data->run([=](Connection& c) { return unread(c, oldest); });
    qint64 count = 0;
    for (qsizetype i = 0; i < books.size(); ++i) {
        if ((co_await sizeOf(data, books[i], oldest)).value_or(0) > 0) {
            co_await remove(data, books[i], oldest);
            ++count;
        }
        step->setValue(double(i + 1) / double(books.size()));
    }
    step->setValue(1);
    co_return count;
}

}
