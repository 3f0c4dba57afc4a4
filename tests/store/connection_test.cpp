/*
 * Checks the SQLite layer, Connection with its table descriptions, on a new database file for each
 * test. init() creates all tables in one transaction, the tests write through records or plain SQL
 * and read back the other way, and failure() turns an expected exception into its message. The
 * round trip takes the tables one after the other, fills a row by the type of its columns and
 * compares the raw values before and after they went through a record.
 */
#include "store/schema.h"
#include "store/tables.h"

#include "model/book.h"
#include "model/book_group.h"
#include "model/book_source.h"
#include "model/bookmark.h"
#include "model/cache.h"
#include "model/cache_book.h"
#include "model/chapter.h"
#include "model/chapter_content.h"
#include "model/cookie.h"
#include "model/crash_source.h"
#include "model/dialog_record.h"
#include "model/dict_rule.h"
#include "model/discovery.h"
#include "model/discovery_child.h"
#include "model/down_task.h"
#include "model/http_tts.h"
#include "model/interceptor.h"
#include "model/keyboard_assist.h"
#include "model/read_record.h"
#include "model/replace_rule.h"
#include "model/role_rule.h"
#include "model/room_master_table.h"
#include "model/rss_article.h"
#include "model/rss_read_record.h"
#include "model/rss_source.h"
#include "model/rss_star.h"
#include "model/rss_sub.h"
#include "model/search_book.h"
#include "model/search_keyword.h"
#include "model/server.h"
#include "model/site.h"
#include "model/speech_record.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
#include "model/txt_toc_rule.h"
#include "model/web_dav_item.h"
#include "store/connection.h"

#include <QTemporaryDir>
#include <QTest>

using namespace reader;
using namespace reader::store;

class ConnectionTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        // Assigning a new folder deletes the one of the test before, so cleanup() must have closed
        // the connection to the file in it by then.
        m_folder = std::make_unique<QTemporaryDir>();
        m_connection = std::make_unique<Connection>(m_folder->filePath("test.sqlite"));
        m_connection->transaction([this] {
            for (const auto* table : dataTables())
                m_connection->execute(Sql(table->createStatement()));
        });
    }
    void cleanup() { m_connection.reset(); }

    // Every column comes back in the place it was written to, for all tables.
    void allColumnsGoThroughTheirMembers()
    {
        using namespace tables;
        // The tables have different types, so they go through a tuple of pointers, and the fold
        // calls checkRoundTrip() once for each. The list is written by hand: a new table is
        // checked only after it was added here.
        std::apply([this](const auto*... table) { (checkRoundTrip(*table), ...); },
            std::tuple(&books, &bookGroups, &bookSources, &bookmarks, &caches, &cacheBook, &chapters, &chapterContents, &cookies,
                &crashSource, &dialogRecords, &dictRules, &discoveries, &downTask, &engines, &histories, &httpTTS, &interceptors,
                &keyboardAssists, &noticeRecords, &readRecord, &replaceRules, &roleRules, &roomMasterTable, &rssArticles,
                &rssReadRecords, &rssSources, &rssStars, &rssSubs, &searchBook, &searchKeywords, &servers, &favorites,
                &speechRecord, &ttsProvider, &txtTocRules, &voice, &webdavItems));
    }

    void partialRows()
    {
        auto& c = *m_connection;
        // api_url is left out and must be stored as an empty text. If it were NULL, the || below
        // would make the whole result NULL instead of azure.
        c.insert(tables::ttsProvider,
            {set<&TtsProviderFields::api>(TtsApi::azure), set<&TtsProviderFields::appId>("id"),
                set<&TtsProviderFields::appKey>("key"), set<&TtsProviderFields::appSecret>("secret"),
                set<&TtsProviderFields::region>("east"), set<&TtsProviderFields::reserved>("")});
        QCOMPARE(*c.value<QString>("SELECT api || api_url FROM tts_provider"), "azure");

        // What is missing is named, what is secret isn't.
        QCOMPARE(failure([&] {
            c.insert(tables::ttsProvider, {set<&TtsProviderFields::appId>("id"), set<&TtsProviderFields::appKey>("key")});
        }),
            "tts_provider(app_id: id, api_key: ***) can't be written:"
            "\napi_secret: the value is required but not present"
            "\nregion: the value is required but not present"
            "\nreserved: the value is required but not present");

        c.insert(tables::books, BookFields {.bookUrl = "a", .name = "A", .shelf = true, .createTime = 5});
        // Naming one column must leave the others alone, so the name and the shelf flag of the
        // inserted book are compared as well.
        QCOMPARE(c.update(tables::books, {set<&BookFields::order>(3)}, where("book_url = ?", "a")), 1);
        const auto book = *c.selectOne(tables::books, where("book_url = ?", "a"));
        QCOMPARE(book.order, 3);
        QCOMPARE(book.name, "A");
        QVERIFY(book.shelf);
        // An update that finds no row reports 0 and isn't an error.
        QCOMPARE(c.update(tables::books, {set<&BookFields::order>(4)}, where("book_url = ?", "b")), 0);
    }

    void wholeRows()
    {
        auto& c = *m_connection;
        c.insert(tables::books, BookFields {.bookUrl = "a", .name = "A"});
        // replace() finds the row by its key and returns how many were changed. For the unknown
        // key b that is 0, and no row is added, which is why one book remains.
        QCOMPARE(c.replace(tables::books, BookFields {.bookUrl = "a", .name = "B", .order = 1}), 1);
        QCOMPARE(c.replace(tables::books, BookFields {.bookUrl = "b"}), 0);
        QCOMPARE(c.select(tables::books).size(), 1);
        QCOMPARE(c.select(tables::books)[0].name, "B");
        // A null text is the empty text.
        QCOMPARE(c.countX(tables::books, where("kind = '' AND book_source = ''")), 1);
        // Name B must have replaced A in the row that exists() looks at, not stand beside it.
        QVERIFY(c.exists(tables::books, where("name = ?", "B")));
        QVERIFY(!c.exists(tables::books, where("name = ?", "A")));
    }

    void conflicts()
    {
        auto& c = *m_connection;
        // New groups get a number that was never used before.
        QCOMPARE(c.insert(tables::bookGroups, BookGroupFields {.groupName = "a"}), 1);
        // A group number left at its default is given out by the database, and insert() returns
        // it.
        QCOMPARE(c.insert(tables::bookGroups, BookGroupFields {.groupName = "b"}), 2);
        c.delete_(tables::bookGroups, where("group_id = 2"));
        // Number 2 is free again, and counting on from the largest number present would give it
        // out a second time. The expected 3 shows that deleted numbers are remembered.
        QCOMPARE(c.insert(tables::bookGroups, BookGroupFields {.groupName = "b"}), 3);
        // Group names are unique, so a second b fails even though its number would be new.
        QVERIFY(!failure([&] { c.insert(tables::bookGroups, BookGroupFields {.groupName = "b"}); }).isEmpty());

        // A replacing row also takes the place of the one with its name, an updating one doesn't.
        QVERIFY(!failure([&] { c.upsert(tables::bookGroups, BookGroupFields {.groupId = 9, .groupName = "b"}); }).isEmpty());
        // Group b has number 3 at this point. Writing it as 9 removes that row, which leaves 1 and
        // 9.
        c.insertOrReplace(tables::bookGroups, BookGroupFields {.groupId = 9, .groupName = "b"});
        QCOMPARE(c.column<qint64>("SELECT group_id FROM book_groups ORDER BY 1"), (QList<qint64> {1, 9}));
        // Here the key 9 itself is known, so upsert() changes the name in place.
        c.upsert(tables::bookGroups, BookGroupFields {.groupId = 9, .groupName = "c"});
        QCOMPARE(*c.value<QString>("SELECT group_name FROM book_groups WHERE group_id = 9"), "c");

        // Rules always get new numbers, however they are written.
        c.insertOrReplace(tables::replaceRules, QList<ReplaceRule> {{.name = "x"}, {.name = "y"}});
        QCOMPARE(c.column<qint64>("SELECT id FROM replace_rules"), (QList<qint64> {1, 2}));
        // The id 7 of the record is ignored: the row that the condition finds keeps its number 1.
        c.update(tables::replaceRules, ReplaceRule {.id = 7, .name = "z"}, where("id = 1"));
        QCOMPARE(*c.value<QString>("SELECT name FROM replace_rules WHERE id = 1"), "z");

        const ReadRecord record {.bookUrl = "a", .duration = 5};
        // Both records have the default start time and so the same key. The second is dropped
        // without an error, and the first keeps its duration of 5.
        c.insertOrIgnore(tables::readRecord, QList<ReadRecord> {record, {.bookUrl = "a", .duration = 7}});
        QCOMPARE(c.column<qint64>("SELECT duration FROM readRecord"), QList<qint64> {5});
    }

    void storedValues()
    {
        auto& c = *m_connection;
        // Times are stored in whole seconds, so 1900 ms come back as 1000. They're read as local
        // time, even when they were written as UTC.
        c.insert(tables::favorites, Site {.id = "a", .createAt = QDateTime::fromMSecsSinceEpoch(1900).toUTC()});
        const auto site = *c.selectOne(tables::favorites);
        QCOMPARE(site.createAt.toMSecsSinceEpoch(), 1000);
        QCOMPARE(site.createAt.timeSpec(), Qt::LocalTime);
        // The table itself turns down a 2 in this column, so plain SQL can't put it there either.
        QVERIFY(!failure([&] { c.execute("UPDATE favorites SET top = 2"); }).isEmpty());

        // isVolume is a number, not a flag, and its 2 must not shrink to 1.
        c.insert(tables::chapters, ChapterFields {.url = "a", .isVolume = 2});
        // Reading is lenient with values that still hold a number: 7.9 is cut to 7, and the blanks
        // around 12 are ignored.
        c.execute("UPDATE chapters SET \"index\" = 7.9, start = ' 12 '");
        const auto chapter = *c.selectOne(tables::chapters);
        QCOMPARE(chapter.isVolume, 2);
        QCOMPARE(chapter.index, 7);
        QCOMPARE(chapter.start, 12);
        // A text without a number is not read as 0. Reading the rows as plain records fails and
        // names the column.
        c.execute("UPDATE chapters SET \"end\" = 'abc'");
        QVERIFY(failure([&] { c.select(tables::chapters); }).contains("end"));
        // What screens show doesn't end at one damaged row.
        c.insert(tables::chapters, ChapterFields {.url = "b"});
        // Chapter a is still damaged, as b was inserted after the update. Reading as Chapter skips
        // a and returns just b, where reading as records would throw.
        QCOMPARE(c.select<Chapter>(tables::chapters).size(), 1);
        QCOMPARE(c.selectSorted<Chapter>(tables::chapters, orderBy("url")).value(0)->url, "b");

        // Two placeholders with one value are an error, rather than a query with the second one
        // unset.
        QVERIFY(!failure([&] { c.countX(tables::chapters, where("url = ? OR title = ?", "a")); }).isEmpty());
        // A misspelt name in double quotes is an error, never a text.
        QVERIFY(failure([&] { c.execute("SELECT \"book_ulr\" FROM chapters"); }).contains("book_ulr"));
    }

    void lists()
    {
        auto& c = *m_connection;
        QStringList urls;
        // Far more values than SQLite takes as parameters by default, each with both kinds of
        // quote and a backslash, so neither one parameter per value nor careless quoting would get
        // through.
        for (int i = 0; i < 100'000; ++i)
            urls += QString("书'\"\\%1").arg(i);
        c.insert(tables::crashSource, QList<CrashSource> {{.url = urls[5]}, {.url = urls.last()}, {.url = "other"}});
        // The list stands between two single values, so each value must still meet its own
        // placeholder. Two stored urls are in the list, and the last condition takes out urls[5],
        // which leaves one.
        QCOMPARE(c.countX(tables::crashSource, where("reserved = ? AND url IN ? AND url <> ?", "", urls, urls[5])), 1);
        // An empty list is allowed and matches nothing.
        QCOMPARE(c.countX(tables::crashSource, where("url IN ?", QStringList())), 0);
        QCOMPARE(c.countX(tables::crashSource, where("url NOT IN ?", QSet<QString> {"other"})), 2);
        // A question mark within quotes is text and takes no value. The url of urls[5] has 5
        // characters, like other, while the last one has 9, so two rows match.
        QCOMPARE(c.countX(tables::crashSource, where("'?' = '?' AND length(url) IN ?", QList<qint64> {5, 6})), 2);
        // No conditions at all mean no restriction, so all three rows count.
        QCOMPARE(c.countX(tables::crashSource, where(allOf({}))), 3);
        // The first condition admits other and urls[5], but only other sorts before p, since 书
        // comes after the Latin letters.
        QCOMPARE(
            c.countX(tables::crashSource, where(allOf({Sql("url = ? OR url = ?", "other", urls[5]), Sql("url < ?", "p")}))), 1);
    }

    void statisticsRows()
    {
        auto& c = *m_connection;
        // The rows differ in their start time, which keeps them apart although book and day are
        // the same.
        c.insert(tables::readRecord,
            QList<ReadRecord> {{.bookUrl = "a", .startTime = 1, .duration = 5, .day = 3},
                {.bookUrl = "a", .startTime = 2, .duration = 7, .day = 3}});
        // The sum stands in front of the table's own columns, so the record must come out right
        // although they are shifted by one. Its duration is that of a single row and gets replaced
        // by the total, 5 + 7 = 12.
        const auto sums = c.map("SELECT SUM(duration) AS total, * FROM readRecord GROUP BY day", [](const Row& row) {
            auto record = row.record(tables::readRecord);
            record.duration = row.get<qint64>("total");
            return record;
        });
        QCOMPARE(sums.size(), 1);
        QCOMPARE(sums[0].duration, 12);
        QCOMPARE(sums[0].bookUrl, "a");
        // SUM over no rows is NULL, which comes back as no value rather than as 0.
        QVERIFY(!c.value<qint64>("SELECT SUM(duration) FROM readRecord WHERE day = 9"));
    }

    void transactions()
    {
        auto& c = *m_connection;
        const auto names = [&] { return c.column<QString>("SELECT word FROM search_keywords ORDER BY 1").join(','); };
        const auto add = [&](const char* word) { c.insert(tables::searchKeywords, SearchKeyword {.word = word}); };

        // An exception takes back what was written and still reaches the caller with its message
        // unchanged.
        QCOMPARE(failure([&] {
            c.transaction([&] {
                add("a");
                throw Error(QStringLiteral("stop"));
            });
        }),
            "stop");
        QCOMPARE(names(), "");

        // The inner transaction fails at its second a, because words are unique, and takes b back
        // with it. As failure() catches the exception before it reaches the outer one, a and c are
        // kept.
        c.transaction([&] {
            add("a");
            failure([&] {
                c.transaction([&] {
                    add("b");
                    add("a");
                });
            });
            add("c");
        });
        QCOMPARE(names(), "a,c");
        // The failed inner transaction must not leave the nesting count open.
        QVERIFY(!c.isInTransaction());

        // One bad row of a list takes back the others.
        failure([&] { c.insert(tables::searchKeywords, QList<SearchKeyword> {{.word = "d"}, {.word = "a"}}); });
        QCOMPARE(names(), "a,c");
    }

private:
    // Returns the message of the exception, or an empty text if nothing was thrown. Callers may
    // drop the result where they just want the exception stopped.
    template <typename F> static QString failure(F function)
    {
        try {
            function();
            return {};
        } catch (const std::exception& error) {
            return QString::fromUtf8(error.what());
        }
    }

    // Appends the values of all rows to one flat list, in the order of the table's columns and
    // without going through a record. A place in the list is a column's number only while the
    // table holds a single row.
    QList<Value> rawRow(const Layout& table)
    {
        QList<Value> values;
        m_connection->forEach(Sql("SELECT * FROM " + quoted(table.name)), [&](const Row& row) {
            for (int i = 0; i < row.columnCount(); ++i)
                values.append(row.value(i));
        });
        return values;
    }

    // Writes a row with plain SQL, reads it as a record, writes that again and compares the raw
    // values. A failed check leaves this function only, so the remaining tables are still tried.
    template <typename R> void checkRoundTrip(const Table<R>& table)
    {
        QByteArrayList values;
        for (const auto& column : table.columns) {
            // The number is the column's place, counted from 1, and makes the values differ: a
            // third column of type text gets 'text 3', a fourth of type real 4.5. Two members
            // mixed up would show by that.
            const auto number = QByteArray::number(values.size() + 1);
            // Converted columns come first because their type alone doesn't tell what they can be
            // read from: a status needs a known word, children a JSON array, others an object.
            // Further down, a text column without a member gets the empty text, as no member could
            // carry another value through the record.
            if (column.name == "status" && column.isConverted)
                values += "'paused'";
            else if (column.name == "api")
                values += "'azure'";
            else if (column.isConverted)
                values += column.name == "children" ? "'[]'" : "'{}'";
            else if (column.type == ColumnType::boolean)
                values += "1";
            else if (column.type == ColumnType::blob)
                values += "x'00ff'";
            else if (column.type == ColumnType::real)
                values += number + ".5";
            else if (column.type == ColumnType::text)
                values += column.member ? "'text " + number + '\'' : "''";
            else
                values += number;
        }
        // No column names are given, so the values must be complete and in the order of the table.
        m_connection->execute(Sql("INSERT INTO " + quoted(table.name) + " VALUES (" + values.join(", ") + ')'));
        const auto before = rawRow(table);
        const auto record = *m_connection->selectOne(table);
        // The row has to go first: otherwise the second reading could find the original values,
        // even if the record had lost some.
        m_connection->delete_(table, {});
        m_connection->insertOrReplace(table, record);
        const auto after = rawRow(table);
        QCOMPARE(after.size(), before.size());
        for (qsizetype i = 0; i < before.size(); ++i) {
            const auto& column = table.columns[std::size_t(i)];
            // Assigned columns may get a new value and converted ones another spelling, so their
            // raw values aren't compared, though they went through the record as well.
            if (!column.isAssigned && !column.isConverted)
                QVERIFY2(before[i] == after[i], table.name + '.' + column.name);
        }
    }

    // Declared before the connection and therefore destroyed after it, so the file is closed
    // before its folder is deleted.
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<Connection> m_connection;
};

QTEST_GUILESS_MAIN(ConnectionTest)
#include "connection_test.moc"
