/*
 * Checks how replace rules and script conversion change a book's text, how a reading place is
 * found again in a changed text, and when stored results are thrown away. Functions ending in
 * _data fill a table, and the slot of the same name runs once per row. dealText converts first and
 * then applies the rules in list order. The slots share the library and the conversion setting, so
 * init() empties the one and switches off the other; without that, a mode set by chain() or
 * conversion() would reach the next slot.
 */
#include "books/book_on_read.h"
#include "books/same_words.h"
#include "books/simple_open_cc.h"
#include "books/text_processing.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/library.h"
#include "store/replace_rule_dbm.h"
#include "support/fake_screen.h"
#include "support/work_timer.h"

#include <QRegularExpression>
#include <QTest>

using namespace reader;

namespace {

ReplaceRule rule(const QString& pattern, const QString& replacement, bool isRegex = true)
{
    ReplaceRule rule;
    rule.pattern = pattern;
    rule.replacement = replacement;
    rule.isRegex = isRegex;
    return rule;
}

}

class TextProcessingTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { openLibrary(); }
    void init()
    {
        emptyLibrary();
        PrefsReadControl::openCC.set("none");
    }

    // Back and forth, whatever a rule takes out or puts in.
    void placesInOtherTexts_data()
    {
        QTest::addColumn<QString>("pattern");
        QTest::addColumn<QString>("replacement");
        QTest::newRow("adverts") << "请记住本站.*?天天更新。" << "";
        QTest::newRow("paragraphs") << "\\n广告.*" << "";
        QTest::newRow("blanks") << " " << "";
        QTest::newRow("other marks") << "，" << ",";
        QTest::newRow("no marks") << "[“”，。]" << "";
    }
    void placesInOtherTexts()
    {
        QFETCH(QString, pattern);
        QFETCH(QString, replacement);
        QString text = "标题\n";
        for (int i = 0; i < 200; ++i)
            text += u"“第%1 次，他 走到门口，回 头看了看。”%2\n"_qs.arg(i).arg(i % 7 == 0 ? u"请记住本站的地址，天天更新。"_qs
                    : i % 9 == 0                                                          ? u"\n广告，广告，还是广告"_qs
                                                                                          : QString());
        const QString clean = *ReplaceRuleOnRead::apply(rule(pattern, replacement), text, 2 * text.size());
        QVERIFY(clean != text);
        // Reads from the place up to the next 次 and drops blanks: “第4 次，他 gives “第4. A place in
        // another sentence gives another number.
        const auto lineAt = [](const QString& text, qint64 place) { return text.mid(place).section(u'次', 0, 0).remove(' '); };
        for (const auto& [from, to] : {std::pair(text, clean), std::pair(clean, text)}) {
            for (int i = 1; i < 200; i += 3) {
                // The mark and the blank are optional because a rule may have taken them out. The
                // 次 behind the number keeps 第1 from matching in 第10.
                const qint64 start = from.indexOf(QRegularExpression(u"“?第%1 ?次"_qs.arg(i)));
                QString line = lineAt(to, foundIn(to, placeAt({}, from, start)));
                // A place before the opening mark may come back on either side of it, and one row
                // removes the mark, so it doesn't count.
                QCOMPARE(line.remove(u'“'), u"第%1"_qs.arg(i));
            }
        }
    }

    void rules_data()
    {
        QTest::addColumn<bool>("isRegex");
        QTest::addColumn<QString>("pattern");
        QTest::addColumn<QString>("replacement");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("result");
        QTest::newRow("literal") << false << "a.b" << "-" << "a.ba.b axb" << "-- axb";
        QTest::newRow("literal, empty") << false << "" << "-" << "ab" << "ab";
        QTest::newRow("group") << true << "<(\\w+)>" << "[$1$2]" << "<a> <b>" << "[a$2] [b$2]";
        // $10 is read as group ten, which gives j and then a. Read as $1 and a zero it would give
        // a0a.
        QTest::newRow("ten groups") << true << "(a)(b)(c)(d)(e)(f)(g)(h)(i)(j)" << "$10$1" << "abcdefghij" << "ja";
        // a fills the first group and b the second. The group that took no part stays as text: a
        // becomes a$2, b becomes $1b.
        QTest::newRow("group without part") << true << "(a)|(b)" << "$1$2" << "ab" << "a$2$1b";
        QTest::newRow("case counts") << true << "A" << "-" << "aA" << "a-";
        QTest::newRow("each line's end") << true << "!$" << "" << "a!\nb!\nc" << "a\nb\nc";
        QTest::newRow("the text's beginning") << true << "^a" << "-" << "a\na" << "-\na";
        // x* also matches nothing at all, as before a. Such empty matches are passed over, and
        // just the x is replaced.
        QTest::newRow("empty matches") << true << "x*" << "-" << "axb" << "a-b";
        QTest::newRow("no pattern") << true << "(a" << "-" << "(a" << "(a";
        QTest::newRow("script") << true << "[a-z]" << "@js:result.toUpperCase()" << "1a2b" << "1A2B";
        // The script runs for a and again for b. If both runs shared one scope, the second const a
        // would fail as a redeclaration.
        QTest::newRow("script with a constant") << true << "[a-z]" << "@js:const a = result; a + a" << "1a2b" << "1aa2bb";
        // The script gives a number and no text, so its source is put in. The next row shows the
        // same for a script that throws.
        QTest::newRow("script without text") << true << "a" << "@js:1+1" << "a" << "1+1";
        QTest::newRow("script that fails") << true << "a" << "@js:no()" << "a" << "no()";
    }
    void rules()
    {
        QFETCH(bool, isRegex);
        QFETCH(QString, pattern);
        QFETCH(QString, replacement);
        QFETCH(QString, text);
        QFETCH(QString, result);
        QCOMPARE(await(dealText({rule(pattern, replacement, isRegex)}, text)), result);
    }

    void chain()
    {
        // Rules see the converted text, and each what the one before it left, scripts among them.
        PrefsReadControl::openCC.set("s2twp");
        // 國 becomes a, the pattern ( is invalid and skipped, the script turns a into ac, and ac
        // becomes d. Without the conversion 国 wouldn't match the first rule.
        const QList<ReplaceRule> rules {
            rule(u"國"_qs, "a", false), rule("(", "b"), rule("a", "@js:result + 'c'"), rule("ac", "d")};
        QCOMPARE(await(dealText(rules, u"国\r\n\r\n\n国"_qs)), "d\nd");
    }

    void timeout()
    {
        // Ends in time, and the next rule still runs.
        ReplaceRule slow = rule("(a+)+$", "-");
        slow.timeoutMillisecond = 200;
        ReplaceRule endless = rule("b", "@js:while (true);");
        endless.timeoutMillisecond = 200;
        // Forty a's can be split among the nested repeats in 2^39 ways, and the b behind them
        // makes each way fail. The b is also what the endless script and the last rule work on.
        const QString text = QString(40, 'a') + "b";
        const WorkTimer timer;
        QCOMPARE(await(dealText({slow, endless, rule("b", "c")}, text)), QString(40, 'a') + "c");
        QVERIFY(timer.elapsed() < 10'000);
    }

    void multipliedText_data()
    {
        QTest::addColumn<ReplaceRule>("bad");
        // 100,000 matches times 100,000 characters would make ten thousand million characters.
        QTest::newRow("literal") << rule("a", QString(100'000, 'b'), false);
        QTest::newRow("pattern") << rule("a", QString(100'000, 'b'));
        QTest::newRow("group") << rule("(a+)", QString("$1").repeated(100'000));
        QTest::newRow("script") << rule("a{100}", "@js:'b'.repeat(100000)");
    }
    // Such a rule leaves the text as it was, and the user is told which one it is.
    void multipliedText()
    {
        QFETCH(ReplaceRule, bad);
        bad.name = u"坏规则"_qs + QTest::currentDataTag();
        FakeScreen& screen = FakeScreen::install();
        const QString text(100'000, 'a');
        const WorkTimer timer;
        // The second rule turns the last a into c and so shows that the chain goes on. The second
        // round must bring no second message, as the single toast below requires.
        for (int i = 0; i < 2; ++i)
            QCOMPARE(await(dealText({bad, rule("a$", "c")}, text)), text.chopped(1) + 'c');
        QVERIFY(timer.elapsed() < 10'000);
        QCOMPARE(screen.toasts, QStringList("! mine_replaceRule_stopped"));
    }

    void multipliedTogether()
    {
        // Each rule only doubles the text, or has only a title.
        const QList<ReplaceRule> doubling(40, rule("a", "aa", false));
        // Forty doublings of one character would make 2^40, though no single rule goes beyond
        // twice its input. So the size has to be limited for the whole chain.
        QVERIFY(await(dealText(doubling, "a")).size() < 10'000'000);
        qsizetype size = 0;
        for (const QString& title : await(dealTexts({rule("a", QString(100'000, 'b'))}, QStringList(5000, "a"))))
            size += title.size();
        QVERIFY(size < 10'000'000);

        ReplaceRule slow = rule("a", "@js:while (true);");
        slow.timeoutMillisecond = 100;
        const WorkTimer timer;
        // At 100 ms for each of 1,000 titles the endless script would take 100 seconds, so its
        // time can't be counted anew per title. The second rule must still reach them all.
        QCOMPARE(await(dealTexts({slow, rule("b", "c")}, QStringList(1000, "ab"))), QStringList(1000, "ac"));
        QVERIFY(timer.elapsed() < 10'000);
    }

    void conversion_data()
    {
        QTest::addColumn<QString>("mode");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("result");
        QTest::newRow("none") << "none" << u"他出了家门，后来只有漢字𠀀"_qs << u"他出了家门，后来只有漢字𠀀"_qs;
        QTest::newRow("to traditional") << "s2hk" << u"他出了家门，后来只有漢字𠀀"_qs << u"他出了家門，後來只有漢字𠀀"_qs;
        QTest::newRow("to simplified") << "tw2s" << u"他出了家門，後來只有漢字𠀀"_qs << u"他出了家门，后来只有汉字𠀀"_qs;
        // A character changes by its word: 里 stays in 十里 and becomes 裡 in 里面, and 后 stays in 皇后
        // although 后来 becomes 後來.
        QTest::newRow("by words") << "s2tw" << u"皇后 头发 十里 批准 乾隆 著名 干净 里面"_qs
                                  << u"皇后 頭髮 十里 批准 乾隆 著名 乾淨 裡面"_qs;
        QTest::newRow("and back") << "tw2s" << u"皇后 頭髮 十里 批准 乾隆 著名 乾淨 看著"_qs
                                  << u"皇后 头发 十里 批准 乾隆 著名 干净 看着"_qs;
        QTest::newRow("between traditional ones") << "t2tw" << u"裏面"_qs << u"裡面"_qs;
        // In Taiwan it has three characters, and places in the text count on two.
        QTest::newRow("same length") << "s2twp" << u"软件在内存里"_qs << u"軟體在內存裡"_qs;
        QTest::newRow("with a null character") << "s2t" << u"头\0发"_qs << u"頭\0發"_qs;
        QTest::newRow("no such mode") << "../s2x" << u"国"_qs << u"國"_qs;
    }
    void conversion()
    {
        QFETCH(QString, mode);
        QFETCH(QString, text);
        QFETCH(QString, result);
        PrefsReadControl::openCC.set(mode);
        QCOMPARE(await(dealText({}, text)), result);
    }

    // Stored texts are made anew when they were made with other rules or another conversion.
    void enabledRules()
    {
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = "b", .name = u"三体"_qs});
        await(Dbm::book().add(book));
        ReplaceRule title = rule(u"章"_qs, "", false);
        title.scopeTitle = true;
        title.scopeContent = false;
        ReplaceRule other = rule("a", "b");
        other.scope = u"红楼梦"_qs;
        ReplaceRule last = rule("c", "d");
        last.sortOrder = -1;
        await(Dbm::replaceRule().add(other));
        const qint64 id = await(Dbm::replaceRule().add(last));
        await(Dbm::replaceRule().add(title));

        // Puts back a chapter with finished texts. Whether pureContent survives the next
        // getEnabledRules tells if the rules or the conversion were seen as changed.
        const auto stored = [&] {
            await(Dbm::content().upsert({.url = "1", .bookUrl = "b", .content = "raw", .pureTitle = "t", .pureContent = "pure"}));
        };
        const auto pure = [&] { return await(Dbm::content().get("1", "b"))->pureContent; };
        const auto again = [&] {
            book->enabledRules.reset();
            await(BookOnRead::getEnabledRules(book));
        };
        stored();
        again();
        QCOMPARE(pure(), "");
        QCOMPARE(book->enabledRules->size(), 2);
        QCOMPARE(BookOnRead::titleRules(*book).first().pattern, u"章"_qs);
        QCOMPARE(BookOnRead::contentRules(*book).first().pattern, "c");
        QCOMPARE(await(Dbm::book().get("b"))->replaceRuleIds, u"[%1, %2]"_qs.arg(id).arg(id + 1));

        stored();
        again();
        QCOMPARE(pure(), "pure");

        // The same rules by their ids, but one of them has been edited.
        last.id = id;
        last.replacement = "e";
        await(Dbm::replaceRule().update(last));
        // Reads the book anew, so the comparison rests on what the database has kept and not on
        // the object above.
        await(BookOnRead::getEnabledRules(await(Dbm::book().get("b"))));
        QCOMPARE(pure(), "");

        book->chapters = {std::make_shared<Chapter>(ChapterFields {.title = u"第一章 头发"_qs})};
        PrefsReadControl::openCC.set("s2t");
        again();
        QCOMPARE(pure(), "");
        await(BookOnRead::pureChapterTitles(book));
        QCOMPARE(book->pureName.value_or(""), u"三體"_qs);
        QCOMPARE(book->chapters.first()->showTitle(), await(dealText({title}, u"第一章 头发"_qs)));
        QVERIFY(book->chapters.first()->showTitle().startsWith(u"第一 "));

        // What a former version has converted is made anew, once.
        const auto conversion = [&] { return await(Dbm::book().get("b"))->opencc; };
        QCOMPARE(conversion(), "s2t");
        // Without this entry renewConvertedTexts() clears the book's conversion. The empty value
        // differs from the s2t that is set, so getEnabledRules drops the pure text and writes s2t
        // again. By then the entry is back, and the second call changes nothing.
        Prefs::box().remove(PrefsReadControl::convertsWords.key());
        await(renewConvertedTexts());
        QCOMPARE(conversion(), "");
        stored();
        await(BookOnRead::getEnabledRules(await(Dbm::book().get("b"))));
        QCOMPARE(pure(), "");
        await(renewConvertedTexts());
        QCOMPARE(conversion(), "s2t");
    }
};

QTEST_GUILESS_MAIN(TextProcessingTest)
#include "text_processing_test.moc"
