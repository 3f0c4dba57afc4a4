/*
 * Checks how the smaller records are read from JSON, written back, converted into each other and
 * stored in database columns. The slots show where the readers differ: some keep their defaults
 * from the first wrong value on, some throw, and some just drop the bad entry. Many cases read a
 * value, write it and compare the texts, which covers the order of keys as well. Conversions
 * between books and search hits are compared with the detour through JSON, so the two ways have to
 * stay in step.
 */
#include "model/book.h"
#include "model/book_group.h"
#include "model/column_converters.h"
#include "model/dict_rule.h"
#include "model/discovery_child.h"
#include "model/feedback_channel.h"
#include "model/replace_rule.h"
#include "model/role_rule.h"
#include "model/rule_groups.h"
#include "model/search_book.h"
#include "model/speech_record.h"
#include "model/story.h"
#include "model/txt_toc_rule.h"
#include "model/user.h"
#include "model/version_log.h"

#include <QTest>

using namespace reader;

// Each record reads its keys in its own way: one takes half of a bad entry, another refuses it.
class RecordJsonTest : public QObject {
    Q_OBJECT

    static Json json(const char* text) { return parseJson(QByteArray(text)).value(); }

private slots:
    void replaceRule()
    {
        // The id is trimmed and read as hexadecimal, 0x1F being 31. The number 1 switches on,
        // while the text "true" leaves isRegex off.
        const auto rule = ReplaceRule::fromJson(json(R"({"id":" 0x1F","pattern":"a","isEnabled":1,"isRegex":"true"})"));
        QCOMPARE(toText(rule.toJson()),
            R"({"id":31,"name":"","group":"","pattern":"a","replacement":"","scope":"","scopeTitle":false,)"
            R"("scopeContent":false,"excludeScope":"","isEnabled":true,"isRegex":false,"timeoutMillisecond":3000,"sortOrder":0})");

        // What follows the first wrong value keeps the defaults of a new rule.
        QTest::ignoreMessage(QtWarningMsg, "ReplaceRule.fromJson: \"name\" holds no text");
        const auto stopped = ReplaceRule::fromJson(json(R"({"id":"12","name":5,"pattern":"x","isEnabled":false})"));
        QCOMPARE(stopped.id, 12);
        QCOMPARE(stopped.pattern, "");
        // The false in the text stands behind the bad name and is never read, so the default of
        // true holds.
        QVERIFY(stopped.isEnabled);
    }

    void wholeNumbers_data()
    {
        QTest::addColumn<QByteArray>("value");
        // The expected number is -1 wherever the value is not taken as a whole number.
        QTest::addColumn<qint64>("number");
        QTest::newRow("number") << QByteArray("7") << qint64(7);
        QTest::newRow("real") << QByteArray("7.0") << qint64(-1);
        QTest::newRow("text") << QByteArray(R"("-7")") << qint64(-7);
        // A leading zero does not mean octal, which would give 8.
        QTest::newRow("octal look") << QByteArray(R"("010")") << qint64(10);
        QTest::newRow("real text") << QByteArray(R"("1.5")") << qint64(-1);
        QTest::newRow("flag") << QByteArray("true") << qint64(-1);
        QTest::newRow("null") << QByteArray("null") << qint64(-1);
        QTest::newRow("beyond 64 bits") << QByteArray("18446744073709551615") << qint64(-1);
    }
    void wholeNumbers()
    {
        QFETCH(QByteArray, value);
        QFETCH(qint64, number);
        // The value goes in unquoted, so each row decides its JSON kind itself. It stands under
        // both keys, so that one map serves two records that must agree.
        const Json map = parseJson("{\"id\":" + value + ",\"groupId\":" + value + '}').value();
        QCOMPARE(TxtTocRule::fromJson(map).id, number);
        QCOMPARE(BookGroup::fromJson(map)->groupId, number);
    }

    void thoseThatRefuse()
    {
        // These throw at a wrong kind instead of keeping what was read so far. Anything thrown
        // inside the macro counts, so the texts must remain valid JSON, or a failing parse would
        // pass for a refusal.
        QVERIFY_THROWS_EXCEPTION(std::exception, TxtTocRule::fromJson(json(R"({"example":1})")));
        QVERIFY_THROWS_EXCEPTION(std::exception, BookGroup::fromJson(json(R"({"cover":1})")));
        QVERIFY_THROWS_EXCEPTION(std::exception, RoleRule::fromJson(json(R"({"regex":[]})")));
        QVERIFY_THROWS_EXCEPTION(std::exception, FeedbackChannel::fromJson(json(R"({"click":"1"})")));
        QVERIFY_THROWS_EXCEPTION(std::exception, VersionLog::fromJson(json("[]")));
    }

    void searchBook()
    {
        SearchBook hit;
        hit.bookUrl = "u";
        hit.keyword = "k";
        hit.sourceWeight = 2;
        hit.respondTime = 300;
        SearchBook read = SearchBook::fromJson(hit.toJson());
        // The weight does not come back from JSON, so it is set by hand before the two forms are
        // compared.
        QCOMPARE(read.sourceWeight, 0);
        read.sourceWeight = 2;
        QCOMPARE(toText(read.toJson()), toText(hit.toJson()));
        QCOMPARE(hit.toJson().size(), 21U);

        const Book book({.bookUrl = "b", .name = "n", .originOrder = 4});
        const SearchBook ofBook = BookExtra::searchBook(book);
        QCOMPARE(ofBook.name, "n");
        QCOMPARE(ofBook.originOrder, 4);
        // A book knows no word count for a chapter, and -1 marks that.
        QCOMPARE(ofBook.chapterWordCount, -1);
    }

    // What both hold goes over, whatever it is, and nothing else.
    void hitsAndBooks()
    {
        // Gives each text its own key as value and each number a different one, from 101 up, so
        // that two mixed-up fields cannot pass unnoticed. Switches can only be told from false.
        const auto filled = [](Json map) {
            int number = 100;
            for (auto& [key, value] : map.items())
                value = value.is_string() ? Json(key) : value.is_boolean() ? Json(true) : Json(++number);
            return map;
        };
        const BookPtr book = Book::fromJson(filled(Book().toJson()));
        // The direct conversion must give what reading the JSON of the book as a hit gives. A
        // field added to both records but forgotten in searchBook shows up here.
        QCOMPARE(toText(BookExtra::searchBook(*book).toJson()), toText(SearchBook::fromJson(book->toJson()).toJson()));

        SearchBook hit = SearchBook::fromJson(filled(SearchBook().toJson()));
        // Set by hand because fromJson leaves the weight at 0, which would not show whether toBook
        // carries it over.
        hit.sourceWeight = 2;
        const BookPtr found = hit.toBook();
        const BookPtr read = Book::fromJson(hit.toJson());
        QCOMPARE(toText(found->toJson()), toText(read->toJson()));
        // Book::toJson writes neither of these two, so the comparison of texts above cannot cover
        // them.
        QCOMPARE(std::pair(found->respondTime, found->sourceWeight), std::pair(read->respondTime, read->sourceWeight));
    }

    void versionLog()
    {
        QCOMPARE(VersionLog::fromJson(json(R"({"version":"2.3.1"})")).date, "2.3.1");
        // The version stands in for the date only when the key is missing; an empty date is kept.
        QCOMPARE(VersionLog::fromJson(json(R"({"version":"2.3.1","date":""})")).date, "");
    }

    void realNumbersStayReal()
    {
        // The progress of 1 is written as 1.0, so it stays a real number for whoever reads the
        // text.
        QCOMPARE(toText(SpeechRecord {.bookUrl = "b", .progress = 1}.toJson()),
            R"({"bookUrl":"b","bookName":"","chapterIdx":0,"progress":1.0,"firstRead":0,"lastRead":0,"duration":0})");
    }

    void story()
    {
        const Story blank = Story::fromJson(json(R"({"href":"h","title":"t"})"));
        // Reading creates the links even when the text has none, with a ref of -1, while a Story
        // made in code has a null toc.
        QVERIFY(blank.toc && blank.nextPage && blank.book);
        QCOMPARE(blank.toc->ref, -1);
        QVERIFY(Story().toJson()["toc"].is_null());

        const Story whole = Story::fromJson(
            json(R"({"chapters":[null,{"href":"1","ref":3},{"href":"2"}],"article":{"length":12.7},"isToc":true})"));
        // The null entry is dropped, leaving two of three. The length of 12.7 is cut to 12, not
        // rounded.
        QCOMPARE(whole.chapters.size(), 2);
        QCOMPARE(whole.chapters[0].chapter()->url, "1");
        QCOMPARE(whole.article.length, 12);
        QCOMPARE(toText(Story::fromJson(whole.toJson()).toJson()), toText(whole.toJson()));

        // A bad link ends the reading of the nested parts only.
        const Story half = Story::fromJson(
            json(R"({"chapters":[{"ref":"x"}],"maybePages":[{}],"article":{"title":"t"},"isContent":true,"textContent":"c"})"));
        // The ref "x" is no number. With it go all nested parts, even the article, whose title was
        // fine, and toc and book stay null instead of being created blank. The flat fields below
        // are still read.
        QVERIFY(half.chapters.isEmpty() && half.maybePages.isEmpty() && !half.toc && !half.book);
        QCOMPARE(half.article.title, "");
        QVERIFY(half.isContent);
        QCOMPARE(half.textContent, "c");
        // A wrong switch is not forgiven like a bad link: the whole story is refused.
        QVERIFY_THROWS_EXCEPTION(std::exception, Story::fromJson(json(R"({"isToc":1})")));
    }

    void user()
    {
        // Fields that were never set are left out, not written as null or as empty texts.
        QCOMPARE(toText(User::fromJson(Json::object()).toJson()), "{}");
        // Bad entries vanish one by one: the 5 among the roles, the 1 among the users, the
        // property a with its 2. The score of 3 is not taken either.
        const User user = User::fromJson(json(R"({"ldap":"l","roles":[{"name":"r","users":["a",1]},5],"score":3,"name":"n",
            "emailVerified":true,"properties":{"b":"1","a":2},"address":["x"],"signinWrongTimes":2,"alipay":"p",
            "faceIds":[{"ImageUrl":"i","faceIdData":[0.5,2]}]})"));
        QCOMPARE(*user.alipay, "p");
        QVERIFY(!user.score);
        // The keys come in the order of the record, not of the input. alipay is read but not
        // written, and the 2 in faceIdData turns into 2.0.
        const QString text
            = R"({"name":"n","address":["x"],"emailVerified":true,"signinWrongTimes":2,"properties":{"b":"1"},)"
              R"("faceIds":[{"ImageUrl":"i","faceIdData":[0.5,2.0]}],"roles":[{"name":"r","users":["a"]}],"ldap":"l"})";
        QCOMPARE(toText(user.toJson()), text);
        QCOMPARE(toText(User::fromJson(user.toJson()).toJson()), text);
    }

    void columns()
    {
        QCOMPARE(DownStatusConverter::fromSql("paused"), DownStatus::paused);
        // Names must match in case as well; one that is not known counts as failed.
        QCOMPARE(DownStatusConverter::fromSql("Paused"), DownStatus::failed);
        QCOMPARE(DownStatusConverter::toSql(DownStatus::waitingToRetry), "waitingToRetry");
        QCOMPARE(TtsApiConverter::fromSql(""), TtsApi::system);
        // An empty column gives a blank rule, which is then written with all its keys.
        QCOMPARE(RuleTocConverter::toSql(RuleTocConverter::fromSql("")),
            R"({"chapterList":"","chapterName":"","chapterUrl":"","isVip":"","isVolume":"","nextTocUrl":"","updateTime":""})");
        // Gathers characters that JSON writers treat differently: quotes, slashes, control
        // characters, one beyond 16 bits and a line separator. The zero is appended apart because
        // fromUtf8 would end the text at it.
        const RuleReview odd {QString::fromUtf8("\"\\/\b\t\n\f\r\x01\x1f\x7f 书😀\u2028") + QChar(0)};
        // The column text must equal the general JSON form to the letter, and reading it must give
        // the same rule.
        QCOMPARE(RuleReviewConverter::toSql(odd), toText(odd.toJson()));
        QCOMPARE(RuleReviewConverter::fromSql(RuleReviewConverter::toSql(odd)), odd);
        QVERIFY_THROWS_EXCEPTION(std::exception, RuleSearchConverter::fromSql("[1]"));
        // A blank is not an empty column: it is parsed as JSON and refused.
        QVERIFY_THROWS_EXCEPTION(std::exception, RuleSearchConverter::fromSql(" "));
        QVERIFY_THROWS_EXCEPTION(std::exception, DiscoveryChildConverter::fromSql("{}"));
        QVERIFY(DiscoveryChildConverter::fromSql("").isEmpty());
        const auto children = DiscoveryChildConverter::fromSql(R"([{"title":"t","url":"u"},1])");
        // The 1 is not dropped but becomes a blank child, so the count and the positions stay
        // those of the stored array.
        QCOMPARE(children.size(), 2);
        QCOMPARE(children[0]->title, "t");
        QCOMPARE(children[1]->url, "");
    }
};

QTEST_GUILESS_MAIN(RecordJsonTest)
#include "record_json_test.moc"
