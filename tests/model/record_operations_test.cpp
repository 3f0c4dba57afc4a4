/*
 * Checks the small value records of the model: replace rules, download tasks, sites, book groups,
 * chapter texts, read records, dialogs and login pages. Most slots build a record, call one or two
 * of its methods and compare the result, while the _data slots feed their partner one row at a
 * time. The slots that deal with files share the folder tree created in initTestCase, and files
 * made by one slot stay there for later ones. The application version set in dialogsDue is global
 * to the process as well.
 */
#include "model/book_group.h"
#include "model/book_old_props.h"
#include "model/bookmark.h"
#include "model/cache_book.h"
#include "model/chapter_content.h"
#include "model/dialog_options.h"
#include "model/down_task.h"
#include "model/read_record.h"
#include "model/replace_rule.h"
#include "model/site.h"
#include "model/source_ext.h"
#include "model/taobaoke_goods.h"
#include "settings/folder.h"

#include <QTest>

using namespace reader;

class RecordOperationsTest : public QObject {
    Q_OBJECT

    static void makeFile(const QString& name)
    {
        // The file stays empty, and the QFile destructor closes it. A failing QVERIFY returns from
        // this helper only, so the slot that called it runs on without its file.
        QFile file = Folder("download").file(name);
        QVERIFY(file.open(QIODevice::WriteOnly));
    }

private slots:
    // Qt Test runs this before the other slots. QFile creates no missing directories, so makeFile
    // could open nothing without it.
    void initTestCase() { FsEntities::initDirs(); }

    void replaceRuleScopes_data()
    {
        QTest::addColumn<QString>("scope");
        QTest::addColumn<QString>("excludeScope");
        QTest::addColumn<QStringList>("texts");
        QTest::addColumn<bool>("applies");
        // A book whose texts are all empty can't be told apart by scope, so the rule applies. The
        // last texts below are not empty and don't hold "abc", and there it doesn't.
        QTest::newRow("nameless book") << "abc" << "" << QStringList {"", "", "", ""} << true;
        QTest::newRow("no text at all") << "abc" << "" << QStringList {} << true;
        QTest::newRow("part of a name") << "abc" << "" << QStringList {"xabcx", "", "", ""} << true;
        QTest::newRow("other book") << "abc" << "" << QStringList {"x", "y", "z", "w"} << false;
        // The search for the scope is case sensitive: "ABC" doesn't hold "abc".
        QTest::newRow("other case") << "abc" << "" << QStringList {"ABC", "", "", ""} << false;
        // "vv" holds both the scope and the excluded scope, and the exclusion wins.
        QTest::newRow("excluded") << "v" << "v" << QStringList {"vv", "", "", ""} << false;
    }
    void replaceRuleScopes()
    {
        QFETCH(QString, scope);
        QFETCH(QString, excludeScope);
        QFETCH(QStringList, texts);
        ReplaceRule rule;
        rule.scope = scope;
        rule.excludeScope = excludeScope;
        QTEST(rule.scoped(texts), "applies");
        // Runs for each row, so the rows that expect true also show that a disabled rule applies
        // to nothing.
        rule.isEnabled = false;
        QVERIFY(!rule.scoped(texts));
    }

    void replaceRuleFromSelection()
    {
        const auto book = std::make_shared<Book>(BookFields {.name = "n"});
        // The name is the start of the selection, cut at ten UTF-16 units: "AB" falls away.
        QCOMPARE(ReplaceRule::fromSelection("0123456789AB", book).name, "0123456789");
        // The emoji takes two UTF-16 units, the tenth and the eleventh here. A plain cut at ten
        // would leave half a surrogate pair, so the name ends after the nine digits.
        const auto rule = ReplaceRule::fromSelection(u"012345678\U0001F600"_qs, book);
        QCOMPARE(rule.name, "012345678");
        QVERIFY(!rule.isRegex);
        QCOMPARE(rule.scope, "n");
        // A copy made with -1 loses what tied the rule to its origin: the book's name as scope and
        // the selected text.
        QCOMPARE(rule.copyWith(-1).scope, "");
        QVERIFY(!rule.copyWith(-1).selectedText);
    }

    void downloadNames()
    {
        // Taken names come from two places, these files on disk and the list given to fromUrl.
        // "Novel One" and its (1) are on disk and (2) is in the list, so the first case gets (3),
        // with its extension in lower case.
        makeFile("Novel One.TXT");
        makeFile("Novel One(1).txt");
        // The query is dropped and percent codes are decoded before the last path part is taken.
        // "..%2F..%2Fx.sh" thus becomes "../../x.sh" and then "x.sh", and backslashes count as
        // separators too. %D6%D0 is no valid UTF-8 and is read as GBK, while a lone % stays as it
        // is.
        const struct {
            const char* url;
            const char* name;
        } cases[] = {
            {"http://a.b/x/Novel%20One.TXT", "Novel One(3).txt"},
            {"http://a.b/x.zip?v=1", "x.zip"},
            {"http://a.b/..%2F..%2Fx.sh", "x.sh"},
            {"http://a.b/..%5C..%5Cy.sh", "y.sh"},
            {"http://a.b/%D6%D0.txt", "中.txt"},
            {"http://a.b/100%.txt", "100%.txt"},
            {"http://a.b/.hidden", ".hidden(1)"},
        };
        for (const auto& [url, name] : cases)
            QCOMPARE(DownTask::fromUrl(url, {"Novel One(2).txt", ".hidden"})->fileName, name);
        // These addresses leave no usable file name: nothing after the slash, or a name of dots
        // such as %2E, which would mean a directory. The task's id then serves as its file name.
        for (const char* url : {"http://a.b/", "..", "http://a.b/%2E", ""}) {
            const auto task = DownTask::fromUrl(url);
            QCOMPARE(task->fileName, task->id);
        }
    }

    void downloads()
    {
        // A total of 0 gives -1 instead of a division by zero, and 1200 of 1000 is held at 1
        // rather than 1.2.
        const struct {
            qint64 done;
            qint64 total;
            double progress;
        } cases[] = {{0, 0, -1}, {500, 1000, 0.5}, {1200, 1000, 1}};
        for (const auto& [done, total, progress] : cases)
            QCOMPARE(DownTask({.totalUnitCount = total, .completedUnitCount = done}).progress.value(), progress);

        makeFile("gone.txt");
        // The file name is swapped for one that exists on disk. The first delete_ returns the path
        // it removed, the second finds no file and returns nothing.
        const auto task = DownTask::fromUrl("http://a.b/f.txt")->copyWith("gone.txt");
        QCOMPARE(task->delete_(), task->filePath());
        QVERIFY(!task->delete_());
        // With an empty name the path would be the download folder itself, so delete_ has to
        // refuse and the folder must still be there afterwards.
        QVERIFY(!task->copyWith("")->delete_());
        QVERIFY(QFileInfo::exists(Folder("download").directory()));

        // Somebody else's backup names what it likes.
        const QString kept = Folder::data().filePath("kept.txt");
        // The temporary QFile creates the file and closes it at the end of the statement. The file
        // lies in the data folder, beside the download folder.
        QVERIFY(QFile(kept).open(QFile::WriteOnly));
        // The link's own path lies inside the download folder and only its target lies outside, so
        // comparing path text alone would let it through.
        QVERIFY(QFile::link(kept, Folder("download").filePath("link.txt")));
        // Most pairs reach kept.txt by another way: a different folder, dots in the name, the
        // link, dots in the folder, an empty folder, or up and down again. The last one names the
        // parent directory.
        for (const auto& [folder, name] : std::initializer_list<std::pair<const char*, const char*>> {{"data", "kept.txt"},
                 {"download", "../data/kept.txt"}, {"download", "link.txt"}, {"download/../data", "kept.txt"},
                 {"", "data/kept.txt"}, {"..", "com.mirt.reader/data/kept.txt"}, {"download", ".."}}) {
            const DownTask foreign({.folder = folder, .fileName = name});
            // filePath refuses such a task with an Error, whereas delete_ doesn't pass the error
            // on and just returns nothing.
            QVERIFY_THROWS_EXCEPTION(Error, foreign.filePath());
            QVERIFY(!foreign.delete_());
        }
        // QFile::remove fails on a missing file, so this cleanup also proves that none of the
        // delete_ calls above reached it.
        QVERIFY(QFile::remove(kept));

        QVERIFY(isNotFinalState(DownStatus::waitingToRetry));
        QVERIFY(!isNotFinalState(DownStatus::notFound));
        // The bytes of resumeData are written as unsigned numbers, so \xff becomes 255 and not -1.
        // The comparison is on text, which fixes the key order and the default total of -1 as
        // well.
        const DownTask stored({.id = "i", .status = DownStatus::paused, .resumeData = QByteArray("\x01\xff")});
        QCOMPARE(stored.toString(),
            R"({"id":"i","url":"","folder":"","fileName":"","bookUrl":"","totalUnitCount":-1,"completedUnitCount":0,)"
            R"("status":"paused","resumeData":[1,255],"createAt":0,"updateAt":0,"completeAt":0})");
    }

    void sites()
    {
        // The id depends on the address and not on the name. "%20" and a plain space count as
        // equal and the closing slash is ignored, so both sites get the same id.
        const Site site = Site::unique("n", "http://a.b/x%20y/");
        QCOMPARE(site.id, Site::unique("m", "http://a.b/x y").id);
        QCOMPARE(site.id.size(), 32);
        // Ids from repeatable differ from call to call even for equal input, so the same address
        // can be stored more than once.
        QVERIFY(Site::repeatable("n", "u").id != Site::repeatable("n", "u").id);
    }

    void groupNumbers()
    {
        const auto group = BookGroup::empty();
        const auto seen = std::make_shared<Book>(BookFields {.lastCheckTime = 5, .lastCheckCount = 1, .durChapterTime = 7});
        const auto unseen = std::make_shared<Book>(BookFields {.lastCheckTime = 9});
        group->setBooks({seen, unseen});
        QCOMPARE(group->unseenCount(), 1);
        // Emptying the list resets the unseen count, but the latest times survive it: 9 is the
        // larger of the check times 5 and 9 set before.
        group->setBooks({});
        QCOMPARE(group->unseenCount(), 0);
        QCOMPARE(group->latestReadTime(), 7);
        QCOMPARE(group->latestCheckTime(), 9);
    }

    void bookmarksAndCachedBooks()
    {
        // The two marks differ in time and content only. Identity rests on the book, the chapter
        // and the position, which id() joins with hyphens.
        const Bookmark mark {.createAt = 1, .bookUrl = "u", .chapterIndex = 2, .chapterPos = 3, .content = "a"};
        const Bookmark other {.createAt = 2, .bookUrl = "u", .chapterIndex = 2, .chapterPos = 3, .content = "b"};
        QCOMPARE(mark.id(), "u-2-3");
        // Equal marks must have equal hashes, or a QSet or QHash could hold both.
        QVERIFY(mark == other && qHash(mark) == qHash(other));

        QCOMPARE(CacheBook({.totalChapterNum = 10, .cachedChapterNum = 5}).progress.value(), 0.5);
        // An empty record reports 0.0, where a DownTask with a total of 0 reports -1.
        QCOMPARE(CacheBook::empty()->progress.value(), 0.0);
    }

    void chapterContents_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("content");
        // The title is trimmed and compared without regard to case. The blanks before it go with
        // it, but the line break after it stays.
        QTest::newRow("title line") << " Ch 1 " << "  ch 1\n  body " << "\n  body";
        // Removing the title would leave nothing, so dashes take its place. A text that was blank
        // from the start becomes empty instead, as the last row shows.
        QTest::newRow("title alone") << "Ch 1" << "Ch 1" << "-----";
        QTest::newRow("title only once") << "Ch" << "Ch\nCh" << "\nCh";
        // The distance from the start decides. For a title of two letters, three characters before
        // it ("12" and the line break) are accepted, and the four in the next row are too many.
        QTest::newRow("title just near enough") << "ab" << "12\nab" << "12\n";
        QTest::newRow("title too far") << "ab" << "123\nab" << "123\nab";
        // The dot of the title is taken literally, otherwise "c.t" would remove "cat".
        QTest::newRow("title is no pattern") << "c.t" << "cat\nx" << "cat\nx";
        // The text begins with the title, but the sentence goes on after it. A title has to fill
        // its line to be removed.
        QTest::newRow("title in a sentence") << u"父亲"_qs << u"父亲走了。"_qs << u"父亲走了。"_qs;
        QTest::newRow("blank text") << "ab" << "  " << "";
    }
    void chapterContents()
    {
        QFETCH(QString, title);
        QFETCH(QString, text);
        Chapter chapter({.title = title});
        chapter.content = text;
        const ChapterContent stored = ChapterContent::formChapter(chapter);
        QTEST(stored.content, "content");
        // formChapter also writes the cleaned text back into the chapter it was given, so the
        // chapter and the stored record agree.
        QCOMPARE(*chapter.content, stored.content);

        // A chapter without content is stored as empty text, yet the chapter itself stays unset,
        // which keeps "no content" apart from "empty".
        chapter.content.reset();
        QCOMPARE(ChapterContent::formChapter(chapter).content, "");
        QVERIFY(!chapter.content);
    }

    void readRecordHours()
    {
        // A record covers one clock hour. With hour 14, the last millisecond before 15:00 still
        // belongs to it and 15:00 itself crosses over.
        ReadRecord record {.bookUrl = "b", .year = 2024, .month = 2, .day = 29, .hour = 14};
        const QDate day(2024, 2, 29);
        QVERIFY(!record.isCross(QDateTime(day, QTime(14, 59, 59, 999))));
        QVERIFY(record.isCross(QDateTime(day, QTime(15, 0))));
        record.countStart = 4;
        QCOMPARE(record.copyWith({}, 3).month, 3);
        // copyWith doesn't carry countStart over: the 4 set above becomes 0 unless a value is
        // passed.
        QCOMPARE(record.copyWith().countStart, 0);
        // Looks up the seventh key by position, so toJson must keep its keys in a fixed order.
        QCOMPARE(std::next(record.toJson().begin(), 6).key(), "type");
        // Without a book there is no record to close, so the same 15:00 that crossed above no
        // longer does.
        record.bookUrl.clear();
        QVERIFY(!record.isCross(QDateTime(day, QTime(15, 0))));
    }

    void dialogsDue_data()
    {
        constexpr qint64 hour = 3600 * 1000;
        QTest::addColumn<qint64>("type");
        QTest::addColumn<qint64>("condition");
        QTest::addColumn<qint64>("quantity");
        QTest::addColumn<qint64>("age");
        QTest::addColumn<QString>("latest");
        QTest::addColumn<bool>("due");
        // QTest columns check the exact type of what is streamed in. The parameters turn plain int
        // literals into the qint64 the columns were declared with.
        const auto row = [](const char* name, qint64 type, qint64 condition, qint64 quantity, qint64 age, const char* latest,
                             bool due) { QTest::newRow(name) << type << condition << quantity << age << QString(latest) << due; };
        // The record in dialogsDue has been shown 3 times. A quantity of 3 is used up, and 4 in
        // the next row leaves one more showing.
        row("shown often enough", 0, 0, 3, 13 * hour, "", false);
        row("one more time", 0, 0, 4, 13 * hour, "", true);
        // Showings are left, but 11 hours is too short a pause while 13 hours is enough.
        row("too soon", 0, 0, 4, 11 * hour, "", false);
        // With condition 1 the quantity is no count of showings: 1000 is far above the 3 so far,
        // and the dialog is still not due.
        row("past its deadline", 0, 1, 1000, 13 * hour, "", false);
        row("always", 0, -1, 0, 13 * hour, "", true);
        row("no update", 2, -1, 0, 13 * hour, "1.2.0", false);
        // Versions are compared number by number. 10 is above 2, although "1.10.0" sorts before
        // "1.2.0" as text.
        row("update", 2, -1, 0, 13 * hour, "1.10.0", true);
        // Type 3 turns type 2 round: it is due once the running version has reached the latest
        // one.
        row("after the update", 3, -1, 0, 13 * hour, "1.2.0", true);
        row("before the update", 3, -1, 0, 13 * hour, "1.10.0", false);
    }
    void dialogsDue()
    {
        QFETCH(qint64, type);
        QFETCH(qint64, condition);
        QFETCH(qint64, quantity);
        QFETCH(qint64, age);
        QFETCH(QString, latest);
        // Types 2 and 3 compare latestVersion with this version, so it has to be set before the
        // filter runs.
        QCoreApplication::setApplicationVersion("1.2.0");
        const DialogOptions entry {.id = "a",
            .platform = "android",
            .type = type,
            .condition = condition,
            .quantity = quantity,
            .latestVersion = latest};
        // The last showing is dated back by the row's age, so the test needs no waiting. The
        // record belongs to the entry through the shared id.
        const DialogRecord record {.id = "a", .lastDisplayTime = QDateTime::currentMSecsSinceEpoch() - age, .displayTimes = 3};
        QTEST(!filterDialogOptionsByRecords({entry}, {record}).isEmpty(), "due");

        // With no record the entry passes in each row, even those that expect false above, and it
        // comes back with a new record under its own id.
        const auto firstTime = filterDialogOptionsByRecords({entry}, {});
        QCOMPARE(firstTime.size(), 1);
        QCOMPARE(firstTime[0].record->id, "a");
    }

    void updates()
    {
        DialogOptions notice {.type = 2, .latestVersion = "1.3.0", .currentVersion = "1.2.0"};
        notice.generateUpdateType();
        QCOMPARE(notice.updateType, 1);
        // 1.2.0 is below the forced version 1.2.1, so the update type rises from 1 to 3.
        notice.forceUpdateVersion = "1.2.1";
        notice.generateUpdateType();
        QCOMPARE(notice.updateType, 3);
        QVERIFY_THROWS_EXCEPTION(std::exception, DialogOptions::fromJson(Json {{"type", "1"}}));
        QCOMPARE(toText(DialogOptions::fromJson(notice.toJson()).toJson()), toText(notice.toJson()));

        DialogRecord record;
        // recordClose gets the time of showing and measures up to now. The upper bound of 5000 ms
        // leaves one second for a slow machine.
        const qint64 shownAt = QDateTime::currentMSecsSinceEpoch() - 4000;
        record.recordClose(shownAt);
        QCOMPARE(record.firstDisplayTime, shownAt);
        QVERIFY(record.totalDisplayTime >= 4000 && record.totalDisplayTime < 5000);
        QCOMPARE(record.maxDisplayDuration, record.totalDisplayTime);
        QCOMPARE(record.displayTimes, 1);
    }

    void oldBooks()
    {
        // Without a readConfig, a customIntro that holds JSON is moved to bookSource and the order
        // is left alone.
        BookFields book {.customIntro = "{}", .order = 3};
        BookOldProps::from0to4(book);
        QCOMPARE(book.bookSource, "{}");
        QCOMPARE(book.customIntro, "");
        QVERIFY(book.shelf);
        QCOMPARE(book.order, 3);

        // The same book is converted again, now with a readConfig. Keys with a field of their own
        // move there, pin becomes order 1, and only skipBeginning stays behind. The ttsDice maps
        // are merged into one: the later 2 replaces "1" for a and is kept as text.
        book.readConfig = toText(Json {{"skipBeginning", 5}, {"pin", true}, {"opencc", "s2t"}, {"createTime", 9}, {"visited", 1},
            {"theme", nullptr}, {"ttsDice", R"([{"a":"1"},{"a":2,"b":"3"}])"}});
        BookOldProps::from0to4(book);
        QCOMPARE(book.order, 1);
        QCOMPARE(book.opencc, "s2t");
        QCOMPARE(book.createTime, 9);
        QCOMPARE(book.ttsDices, R"({"a":"2","b":"3"})");
        QCOMPARE(book.readConfig, R"({"skipBeginning":5})");
    }

    void signalColors()
    {
        // A bound belongs to the slower band: 999 and 1000 differ in colour, 1000 and 4999 share
        // one. The time 0 has a colour of its own.
        const std::pair<qint64, quint32> cases[] = {{0, 0xFF9E9E9E}, {999, 0xFF4CAF50}, {1000, 0xFFFFB74D}, {4999, 0xFFFFB74D},
            {5000, 0xFFFF9800}, {15000, 0xFFE65100}, {30000, 0xFFB71C1C}};
        for (const auto& [time, color] : cases)
            QCOMPARE(SourceExt::getSignalColor(time).toArgb(), color);
        QCOMPARE(sourceWeightShortDescriptions()[-6], "source_weight_short_netFail");
        QVERIFY(!sourceWeightColors().contains(1));
    }

    void loginPages()
    {
        const QString site = "http://x.com/novels";
        // A full address is kept, a bare host gets the site's scheme, and a path is resolved
        // against the site, which replaces "novels". Comments, scripts and "//in" give an empty
        // page, even where they contain a dot like a host name.
        const std::pair<const char*, const char*> cases[]
            = {{"https://x.com/in?a=b", "https://x.com/in?a=b"}, {"www.x.com/login", "http://www.x.com/login"},
                {"x.com:81", "http://x.com:81"}, {"login.php?to=1", "http://x.com/login.php?to=1"}, {"", ""},
                {"/user/login", "http://x.com/user/login"}, {"//in", ""}, {"/* none */", ""}, {"java.startBrowser(url, 'x')", ""},
                {"java.ajax(url)", ""}, {"@js:www.x.com", ""}, {"function login() { return a.b; }", ""}};
        for (const auto& [loginUrl, page] : cases)
            QCOMPARE(SourceExt::loginPage(site, loginUrl), page);
    }

    void goods()
    {
        QCOMPARE(TaobaokeGoods {.image = "//a.b/c"}.cover(), "https://a.b/c");
        const Json map = TaobaokeGoodsPresets::goods_4().toJson();
        // Unset fields are written as null and not left out, so the map has 29 keys although only
        // two hold a value.
        QCOMPARE(map.size(), 29U);
        QCOMPARE(std::count_if(map.begin(), map.end(), [](const Json& value) { return !value.is_null(); }), 2);
        const auto book = TaobaokeGoodsPresets::goods_1().toAdBook();
        QCOMPARE(book->bookUrl, *book->goods->taobaokeLink);
    }
};

// The Q_OBJECT class is defined in a .cpp file, so its moc file has to be included here for the
// slots to be found and linked.
QTEST_GUILESS_MAIN(RecordOperationsTest)
#include "record_operations_test.moc"
