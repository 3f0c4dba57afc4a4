/*
 * Keeps the raw and processed chapter texts in chapter_contents, and beside them one note a book
 * in book_texts, with the time of the last storing and whether the user keeps the texts. Both ways
 * of storing a text write the note first, through noteStored, and keep changes the same note;
 * noteOf is where all of them read it. When a book's chapter list changes, follow moves the texts
 * to the new addresses. Removing a whole book takes its note along, while removing a single text
 * leaves the note.
 */
#include "store/chapter_content_dbm.h"

#include "store/dbm.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// Files of older programs lack the table, which those programs leave alone.
void addNotes(Connection& c) { c.execute(Sql(tables::bookTexts.createStatement())); }

// Called before the text goes in.
void noteStored(Connection& c, const QString& bookUrl)
{
    // The order matters because noteOf takes texts without a note for kept ones. If the text went
    // in first, the first chapter of a new book would mark the whole book as kept. Starting from
    // the present note also preserves isKept when more texts arrive.
    BookTexts note = ChapterContentDbm::noteOf(c, bookUrl).value_or(BookTexts {bookUrl});
    note.storedAt = QDateTime::currentMSecsSinceEpoch();
    c.upsert(tables::bookTexts, note);
}

}

Task<std::optional<ChapterContent>> ChapterContentDbm::get(QString url, QString bookUrl) const
{
    return m_database->run(
        [=](Connection& c) { return c.selectOne(tables::chapterContents, where("url = ? AND book_url = ?", url, bookUrl)); });
}

Task<QHash<QString, ChapterContent>> ChapterContentDbm::gets(QString bookUrl) const
{
    return m_database->run([=](Connection& c) {
        QHash<QString, ChapterContent> texts;
        for (const ChapterContent& text : c.select(tables::chapterContents, where("book_url = ?", bookUrl)))
            texts[text.url] = text;
        return texts;
    });
}

Task<QMap<QString, bool>> ChapterContentDbm::getGains(QString bookUrl) const
{
    return m_database->run([=](Connection& c) {
        // A stored row with an empty text gives false; a chapter without a row has no entry at
        // all.
        QMap<QString, bool> gains;
        c.forEach({"SELECT url, content <> '' FROM chapter_contents WHERE book_url = ?", bookUrl},
            [&](const Row& row) { gains[row.get<QString>(0)] = row.get<bool>(1); });
        return gains;
    });
}

Task<QStringList> ChapterContentDbm::getBookUrls() const
{
    return m_database->run([](Connection& c) { return c.column<QString>("SELECT DISTINCT book_url FROM chapter_contents"); });
}

Task<QHash<QString, qint64>> ChapterContentDbm::counts(QStringList bookUrls) const
{
    return m_database->run([=](Connection& c) {
        QHash<QString, qint64> counts;
        // Grouping gives no row for a book without texts, so such a book is absent from the result
        // instead of having a zero.
        c.forEach({"SELECT book_url, count(1) FROM chapter_contents WHERE book_url IN ? GROUP BY book_url", bookUrls},
            [&](const Row& row) { counts[row.get<QString>(0)] = row.get<qint64>(1); });
        return counts;
    });
}

Task<QList<FtsResult>> ChapterContentDbm::search(QString bookUrl, QString keyword) const
{
    // An empty keyword would become the pattern %%, which matches every text.
    if (bookUrl.isEmpty() || keyword.isEmpty())
        co_return QList<FtsResult>();
    // SQLite cuts the texts, so that no whole chapter travels. LIKE also finds what differs in case, INSTR does so only where
    // both are in lower case.
    const Sql hits(R"(
        SELECT url, title, pure_title, pos, pure_pos,
            iif(pos > 0, SUBSTR(content, MAX(pos - 10, 1), 30 + LENGTH(?1)), '') AS content,
            iif(pure_pos > 0, SUBSTR(pure_content, MAX(pure_pos - 10, 1), 30 + LENGTH(?1)), '') AS pure_content
        FROM (SELECT *,
                IFNULL(NULLIF(INSTR(COMPARABLE(content), COMPARABLE(?1)), 0),
                    INSTR(LOWER(COMPARABLE(content)), LOWER(COMPARABLE(?1)))) AS pos,
                IFNULL(NULLIF(INSTR(COMPARABLE(pure_content), COMPARABLE(?1)), 0),
                    INSTR(LOWER(COMPARABLE(pure_content)), LOWER(COMPARABLE(?1)))) AS pure_pos
            FROM chapter_contents
            WHERE book_url = ?2 AND (pure_content LIKE ?3 OR content LIKE ?3)))",
        keyword, bookUrl, u'%' + keyword + u'%');
    // Positions count from 1, and 0 means no hit. For a keyword of 4 characters found at 50, the
    // excerpt has up to 34 characters from 40 on, which leaves 10 before the hit and 20 after it.
    // A hit at 3 starts the excerpt at 1, as there is less text before it. The search for the
    // exact case goes first; the one in lower case is used when that gives 0.
    co_return co_await m_database->run([=](Connection& c) {
        return c.map(hits, [](const Row& row) {
            // Where a text column is NULL, the position computed from it is NULL too; both become
            // an empty text or 0 here.
            const auto text = [&](int column) { return row.isNull(column) ? QString() : row.get<QString>(column); };
            const auto number = [&](int column) { return row.isNull(column) ? 0 : row.get<qint64>(column); };
            // The result takes the excerpts, columns 5 and 6, before the positions, columns 3 and
            // 4.
            return FtsResult {text(0), text(1), text(2), text(5), text(6), number(3), number(4)};
        });
    });
}

Task<qint64> ChapterContentDbm::upsert(ChapterContent content) const
{
    return m_database->runTogether([=](Connection& c) {
        noteStored(c, content.bookUrl);
        return c.insertOrReplace(tables::chapterContents, content);
    });
}

Task<> ChapterContentDbm::upsertAll(QList<ChapterContent> contents) const
{
    // An empty list names no book, so nothing is deleted for it.
    if (contents.isEmpty())
        co_return;
    co_await m_database->run([=](Connection& c) {
        c.transaction([&] {
            // The first text speaks for the whole list: its address alone decides which note is
            // written and which old rows go, so the list must not mix books.
            noteStored(c, contents.first().bookUrl);
            if (const auto bookUrl = contents.first().bookUrl; !bookUrl.isEmpty())
                c.execute("DELETE FROM chapter_contents WHERE book_url = ?", bookUrl);
            c.insertOrReplace(tables::chapterContents, contents);
        });
    });
}

std::optional<BookTexts> ChapterContentDbm::noteOf(Connection& c, const QString& bookUrl)
{
    // Has to come before the select, which would fail in a file without the table.
    addNotes(c);
    if (auto note = c.selectOne(tables::bookTexts, where("book_url = ?", bookUrl)))
        return note;
    // One row is enough to know that there are texts. The note made up here is only returned; it
    // is stored when a caller writes it.
    if (c.value<qint64>({"SELECT 1 FROM chapter_contents WHERE book_url = ? LIMIT 1", bookUrl}))
        return BookTexts {.bookUrl = bookUrl, .isKept = true};
    return std::nullopt;
}

Task<> ChapterContentDbm::keep(QString bookUrl) const
{
    return m_database->run([=](Connection& c) {
        c.transaction([&] {
            // A book without texts gets a note as well, so that the wish is already there when
            // noteStored runs for its first text.
            BookTexts note = noteOf(c, bookUrl).value_or(BookTexts {bookUrl});
            note.isKept = true;
            c.upsert(tables::bookTexts, note);
        });
    });
}

Task<> ChapterContentDbm::follow(QList<ChapterPtr> chapters, QHash<QString, QString> formerUrls) const
{
    return m_database->run([=, chapters = fieldsOf(chapters)](Connection& c) {
        QSet<QString> urls;
        for (const ChapterFields& chapter : chapters)
            urls += chapter.url;
        // formerUrls leads from an address of now to the former one, so these values are the
        // addresses that the chapters had before.
        const QSet<QString> known(formerUrls.cbegin(), formerUrls.cend());
        c.transaction([&] {
            for (const ChapterFields& chapter : chapters) {
                const QString former = formerUrls.value(chapter.url);
                // Clears the address when the text there belonged to another chapter: either this
                // chapter comes from elsewhere, or it is new and an old chapter had its address.
                // This also makes room for the update, which moves a text to this address. A new
                // chapter at an address that no old one had keeps what is stored there.
                if (former != chapter.url && (!former.isEmpty() || known.contains(chapter.url)))
                    c.execute("DELETE FROM chapter_contents WHERE url = ? AND book_url = ?", chapter.url, chapter.bookUrl);
                // A former address that is still in use keeps its row out of the move. If chapters
                // a and b trade addresses, both texts are deleted above and neither moves. A
                // chapter whose address stays the same does reach the update, which gives it the
                // new title and empties the processed text if the title differs.
                if (former.isEmpty() || (former != chapter.url && urls.contains(former)))
                    continue;
                // A text begins with its title.
                c.execute("UPDATE chapter_contents SET url = ?1, title = ?2, pure_title = iif(title = ?2, pure_title, ''), "
                          "pure_content = iif(title = ?2, pure_content, '') WHERE url = ?3 AND book_url = ?4",
                    chapter.url, chapter.title, former, chapter.bookUrl);
            }
        });
    });
}

Task<qint64> ChapterContentDbm::remove(QString url, QString bookUrl) const
{
    if (url.isEmpty() || bookUrl.isEmpty())
        co_return 0;
    co_return co_await m_database->execute({"DELETE FROM chapter_contents WHERE url = ? AND book_url = ?", url, bookUrl});
}

Task<qint64> ChapterContentDbm::removeBook(QString bookUrl) const
{
    if (bookUrl.isEmpty())
        co_return 0;
    // One transaction, so that the note and the texts go together or not at all.
    const auto remove = [=](Connection& c) { return c.transaction([&] { return removeBooks(c, {bookUrl}); }); };
    const qint64 count = co_await m_database->run(remove);
    Dbm::giveBackSpace();
    co_return count;
}

qint64 ChapterContentDbm::removeBooks(Connection& c, const QStringList& bookUrls)
{
    // Asks for the table instead of creating it, since a delete from a missing table would fail
    // and there is nothing to remove then.
    if (c.value<qint64>("SELECT 1 FROM sqlite_master WHERE name = 'book_texts'"))
        c.execute({"DELETE FROM book_texts WHERE book_url IN ?", bookUrls});
    // The result counts the texts only, not the note.
    return c.execute({"DELETE FROM chapter_contents WHERE book_url IN ?", bookUrls});
}

Task<qint64> ChapterContentDbm::removePure(QString bookUrl) const
{
    if (bookUrl.isEmpty())
        co_return 0;
    // The count covers all rows of the book, also those whose processed text was empty before.
    co_return co_await m_database->execute(
        {"UPDATE chapter_contents SET pure_title = '', pure_content = '' WHERE book_url = ?", bookUrl});
}

}
