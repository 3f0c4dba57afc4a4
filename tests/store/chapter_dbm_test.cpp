/*
 * Runs the chapter and chapter text managers of Dbm against a real library and compares lists,
 * marks, fired events and search hits with short strings. The helpers build rows from a few
 * arguments, and listOf() turns a book's stored chapters into text such as "1 2g", so one
 * comparison covers both order and marks. The library is opened once for the class and emptied
 * before each test, so no test relies on rows of another. Search also needs the character table
 * set at the start, which is shared by all tests.
 */
#include "store/library.h"

#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/comparable_text.h"

#include <numeric>

using namespace reader;

namespace {

// The marks keep their defaults, so a chapter built here shows up in listOf() without r or g until
// a manager sets them.
ChapterPtr chapter(const QString& bookUrl, const QString& url, qint64 index)
{
    ChapterFields fields;
    fields.bookUrl = bookUrl;
    fields.url = url;
    fields.index = index;
    return std::make_shared<Chapter>(fields);
}

// The order of the braces is that of the members: url comes before the book's url here, the
// reverse of this function's parameters. Both titles are derived from the url, so url 1 gives 题1
// and 净1, which the tests compare with.
ChapterContent content(const QString& bookUrl, const QString& url, const QString& raw, const QString& pure = {})
{
    return {url, bookUrl, "题" + url, raw, "净" + url, pure};
}

// The chapters in order, with their marks.
QString listOf(const QString& bookUrl)
{
    QStringList list;
    for (const auto& chapter : await(Dbm::chapter().gets(bookUrl)))
        list += chapter->url + (chapter->isRead ? "r" : "") + (chapter->isGain ? "g" : "");
    return list.join(' ');
}

}

class ChapterDbmTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        openLibrary();
        // The table has an entry for each UTF-16 unit and starts as the identity, so a character
        // that isn't set below stands for itself. Being static, its 128 KiB stay off the stack and
        // last until the program ends.
        static std::array<char16_t, 0x10000> simplified;
        std::iota(simplified.begin(), simplified.end(), u'\0');
        simplified[u'紅'] = u'红';
        simplified[u'樓'] = u'楼';
        store::setSimplifiedCharacters(simplified);
    }
    // Qt Test calls this before each row of search_data() too, so a search never meets the text of
    // the row before.
    void init() { emptyLibrary(); }

    void lists()
    {
        const auto manager = Dbm::chapter();
        await(manager.upsertAll({chapter("a", "3", 2), chapter("a", "1", 0), chapter("a", "2", 1), chapter("b", "1", 0)}));
        QCOMPARE(listOf("a"), "1 2 3");
        // Writing a known url again moves the chapter instead of adding one: with index 9 it goes
        // behind 2 and 3, which have 1 and 2.
        await(manager.upsertAll({chapter("a", "1", 9)}));
        QCOMPARE(listOf("a"), "2 3 1");
        QCOMPARE(await(manager.get("a", "1"))->index, 9);
        // A list numbers its chapters by their place: chapter 1 is stored with index 9, as get()
        // has just shown, but as the third of three it gets 2.
        QCOMPARE(await(manager.gets("a")).last()->index, 2);
        QVERIFY(!await(manager.get("b", "2")));
        QCOMPARE(await(manager.getBookUrls()), (QStringList {"a", "b"}));
        // A chapter that was read and cached while another list of the book was loaded stays so.
        await(manager.read(chapter("a", "3", 0)));
        await(manager.gain(chapter("a", "3", 0)));
        // The chapters passed here carry no marks, so the rg of chapter 3 must come from what was
        // stored before.
        await(manager.replaceAll("a", {chapter("a", "2", 0), chapter("a", "3", 1), chapter("a", "1", 2)}, {{"3", "3"}}));
        QCOMPARE(listOf("a"), "2 3rg 1");
        // An empty book url matches nothing, rather than everything.
        QCOMPARE(await(manager.remove("")), 0);
        QCOMPARE(await(manager.remove("a")), 3);
        QCOMPARE(listOf("a") + listOf("b"), "1");
    }

    void marks()
    {
        const auto manager = Dbm::chapter();
        const auto first = chapter("a", "1", 0);
        const auto second = chapter("a", "2", 1);
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = "a"});
        // The third chapter is in the book's list but is never stored, so the calls below meet a
        // chapter without a row.
        book->chapters = {first, second, chapter("a", "missing", 2)};
        await(manager.upsertAll({first, second, chapter("b", "1", 0)}));
        FiredEvents events;

        QVERIFY(await(manager.read(first)) && await(manager.gain(first)));
        // Marks go by the chapter's url: chapter 1 of book b gets them as well, though the chapter
        // passed belongs to a.
        QCOMPARE(listOf("a") + ", " + listOf("b"), "1rg 2, 1rg");
        QVERIFY(await(manager.removeGain(first)));
        // Taking back the gain clears the read mark too, in the passed object as well as in the
        // row.
        QCOMPARE(first->isRead + first->isGain, 0);
        QVERIFY(!await(manager.read(chapter("a", "none", 0))));
        // An event leaves unset what didn't change and gives 0 for what was cleared. It's fired
        // even for chapter none, where read() returns false because no row has that url.
        QCOMPARE(events.take(),
            (QStringList {toString(ReadEvent {"a", {"1"}, 1, {}}), toString(ReadEvent {"a", {"1"}, {}, 1}),
                toString(ReadEvent {"a", {"1"}, 0, 0}), toString(ReadEvent {"a", {"none"}, 1, {}})}));

        // The event for this names the keys of the map whatever their value, so chapter 1 is in it
        // although it is false.
        QCOMPARE(await(manager.updateGains(book, {{"1", false}, {"2", true}})), 3);
        QCOMPARE(listOf("a"), "1 2g");
        QCOMPARE(second->isGain, 1);
        // An empty map means that no chapter has a text, so the gain of chapter 2 goes too.
        await(manager.updateGains(book, {}));
        QCOMPARE(listOf("a"), "1 2");
        QCOMPARE(events.take(), (QStringList {toString(ReadEvent {"a", {"1", "2"}}), toString(ReadEvent {"a", {}})}));
    }

    void texts()
    {
        const auto manager = Dbm::content();
        QVERIFY(await(manager.upsert(content("b", "1", "别"))) > 0);
        await(manager.upsertAll({content("a", "1", "旧"), content("a", "2", "二")}));
        // The list replaces what the book had: chapter 2 isn't in it and is gone afterwards, while
        // book b keeps its text. The empty list that follows changes nothing.
        await(manager.upsertAll({content("a", "1", "一", "净"), content("a", "3", "")}));
        await(manager.upsertAll({}));
        // The value tells whether there is a text: chapter 3 has a row but an empty one, hence
        // false.
        QCOMPARE(await(manager.getGains("a")), (QMap<QString, bool> {{"1", true}, {"3", false}}));
        QCOMPARE(await(manager.getBookUrls()), (QStringList {"a", "b"}));

        QCOMPARE(await(manager.removePure("a")), 2);
        const auto stored = await(manager.get("1", "a"));
        QCOMPARE(stored->content + stored->title, "一题1");
        QCOMPARE(stored->pureContent + stored->pureTitle, "");
        QCOMPARE(await(manager.remove("1", "")) + await(manager.removeBook("")) + await(manager.removePure("")), 0);
        QCOMPARE(await(manager.remove("1", "a")), 1);
        QCOMPARE(await(manager.removeBook("a")), 1);
        QCOMPARE(await(manager.getGains("b")).size(), 1);
    }

    void search_data()
    {
        QTest::addColumn<QString>("raw");
        QTest::addColumn<QString>("pure");
        QTest::addColumn<QString>("keyword");
        QTest::addColumn<QString>("hit");
        // Eleven characters, so a word behind them is at position 12. An excerpt takes up to 10
        // characters before the word and 20 after it: 零 is cut off in front, and 2 of the 22
        // behind.
        const QString before = "零一二三四五六七八九十";
        const QString after = before + before;
        QTest::newRow("in the middle") << before + "剑" + after << "" << "剑"
                                       << "12 0 [一二三四五六七八九十剑" + after.left(20) + "] []";
        QTest::newRow("at the beginning") << "剑" + before << "" << "剑" << "1 0 [剑" + before + "] []";
        // 劍 isn't in the table of initTestCase(), so it doesn't match 剑, and the hit comes from
        // the processed text alone. Positions start at 1, and 0 means not found.
        QTest::newRow("in the processed text") << "劍" << "一剑" << "剑" << "0 2 [] [一剑]";
        // 𠀀 takes two UTF-16 units but counts as one character, so the position is 2, not 3.
        QTest::newRow("after a character of two units") << "𠀀剑" << "" << "剑" << "2 0 [𠀀剑] []";
        QTest::newRow("in another case") << "The Sword" << "" << "sword" << "5 0 [The Sword] []";
        QTest::newRow("with a quote") << "it's" << "" << "t's" << "2 0 [it's] []";
        QTest::newRow("with a curly quote") << "一 “Ahab’s”" << "“Ahab’s”" << "\"ahab's" << "3 1 [一 “Ahab’s”] [“Ahab’s”]";
        QTest::newRow("with a straight one") << "it's" << "" << "t’s" << "2 0 [it's] []";
        QTest::newRow("a sign that stands for others") << "涨了50%" << "" << "50%" << "3 0 [涨了50%] []";
        // The chapter is still among the results, but with both positions 0 and no excerpts, as %
        // doesn't stand for 两 when the place is looked up.
        QTest::newRow("others in its place") << "50两" << "" << "50%" << "0 0 [] []";
        QTest::newRow("in the other script") << "一“紅樓”" << "一“红楼”" << "紅楼" << "3 3 [一“紅樓”] [一“红楼”]";
        QTest::newRow("nowhere") << "刀" << "" << "剑" << "";
        QTest::newRow("nothing asked for") << "刀" << "" << "" << "";
    }

    void search()
    {
        QFETCH(QString, raw);
        QFETCH(QString, pure);
        QFETCH(QString, keyword);
        QFETCH(QString, hit);
        await(Dbm::content().upsertAll({content("a", "1", raw, pure)}));
        // The same text in another book would add a second hit if the search didn't keep to book
        // a.
        await(Dbm::content().upsert(content("b", "1", raw, pure)));
        QStringList hits;
        for (const FtsResult& found : await(Dbm::content().search("a", keyword))) {
            QCOMPARE(found.url, "1");
            QCOMPARE(found.pureTitle, "净1");
            hits += QStringLiteral("%1 %2 [%3] [%4]").arg(found.pos).arg(found.purePos).arg(found.content, found.pureContent);
        }
        QCOMPARE(hits.join(", "), hit);
    }
};

QTEST_GUILESS_MAIN(ChapterDbmTest)
#include "chapter_dbm_test.moc"
