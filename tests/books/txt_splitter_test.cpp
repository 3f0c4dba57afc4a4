/*
 * Builds texts of many shapes, cuts them with splitTxt and compares the titles it finds with the
 * headings that were put in. Tables whose names end in _data feed the slot named like them.
 * split() passes on a rule if it is given one; otherwise the headings must be found from the look
 * of the text. body() supplies filler that must not be taken for a heading. Some slots also check
 * content, and start and end, which are places in the text as given, line breaks included.
 */
#include "books/txt/txt_splitter.h"

#include <QTest>
#include <QThreadPool>

using namespace reader;

namespace {

// Longest chapter asked of splitTxt. longChapter() and novelWithoutHeadings() count on it for the
// number of parts, so another value changes what they expect.
constexpr qint64 kMaxLength = 10'000;

// A sentence that looks like no heading, with line breaks as given.
QString body(int length = 300, const QString& lineBreak = "\n")
{
    QString text;
    // Adds whole sentences until the length is reached. One has 30 characters, so 300 asked for
    // become 310 with a plain line break and 320 with the two-character one, ten sentences either
    // way.
    while (text.size() < length)
        text += u"　　他走到门口，回头看了看，又慢慢地坐了下来，什么也没有说。"_qs + lineBreak;
    return text;
}

QStringList titlesOf(const QList<TxtChapter>& chapters)
{
    QStringList titles;
    for (const TxtChapter& chapter : chapters)
        titles += chapter.title;
    return titles;
}

QList<TxtChapter> split(const QString& text, const QString& rule = {})
{
    // An empty rule means none. A rule that ends in $ needs Multiline, since otherwise ^ and $
    // would match at the ends of the text and not of its lines.
    const auto heading
        = rule.isEmpty() ? std::nullopt : std::optional(Regex(rule, rule.endsWith('$') ? Regex::Multiline : Regex::NoFlag));
    return splitTxt(text, heading, kMaxLength);
}

}

class TxtSplitterTest : public QObject {
    Q_OBJECT

private slots:
    void headings_data()
    {
        QTest::addColumn<QStringList>("headings");
        QTest::newRow("第…章") << QStringList {"第一章 出门", "第二章 回家", "第三章 归来"};
        QTest::newRow("第…回, long numbers") << QStringList {"第一百零八回", "第一百零九回", "第一百一十回"};
        QTest::newRow("Arabic") << QStringList {"第1章", "第2章：雨", "第3章"};
        QTest::newRow("traditional") << QStringList {"第壹節 山", "第叁節 水", "第肆節 火"};
        QTest::newRow("volume and chapter") << QStringList {"卷一 第一章", "卷一 第二章", "卷二 第三章"};
        QTest::newRow("without 第") << QStringList {"一章 山", "二章 水", "三章 火"};
        QTest::newRow("numbers only") << QStringList {"1", "2", "3"};
        QTest::newRow("number and name") << QStringList {"1 山中", "2 水边", "3 火光"};
        QTest::newRow("Chinese numbers") << QStringList {"一、山中", "二、水边", "三、火光"};
        QTest::newRow("in brackets") << QStringList {"【第一章】山", "【第二章】水", "【第三章】火"};
        QTest::newRow("Chapter 1") << QStringList {"Chapter 1 Hills", "Chapter 2 Water", "Chapter 3 Fire"};
        QTest::newRow("with a long title") << QStringList {
            "Chapter 1. Loomings.", "Chapter 2. The Carpet-Bag.", "Chapter 3. Does the Whale Diminish? Will he perish?"};
        QTest::newRow("blanks behind 回") << QStringList {
            "第一回        郓哥大闹授官厅      武松斗杀西门庆之后", "第二回        偷骨殖何九送丧      供人头武二设祭", "第三回"};
    }
    // In files of every system, and with what people write into their texts.
    void headings()
    {
        QFETCH(QStringList, headings);
        for (const QString& lineBreak : {"\n", "\r\n"}) {
            QString text;
            for (const QString& heading : headings)
                text += heading + lineBreak + body(300, lineBreak);
            const auto chapters = split(text);
            QCOMPARE(titlesOf(chapters), headings);
            QCOMPARE(chapters[1].content, split(text)[2].content);
            QVERIFY(!chapters[1].content.contains('\r'));
            // The range starts right behind the heading, with its line break, and goes up to the
            // next heading. That is 1 + 310 characters with a plain line break and 2 + 320 with
            // the longer one, though content has no carriage returns.
            QCOMPARE(text.sliced(chapters[1].start, chapters[1].end - chapters[1].start), lineBreak + body(300, lineBreak));
        }
    }

    void webNovel_data()
    {
        QTest::addColumn<QString>("heading");
        for (const QString& heading :
            {u"%1、归途"_qs, u"00%1 归途"_qs, u"第%1话 归途"_qs, u"第%1章 归途"_qs, u"Chapter %1 归途"_qs})
            QTest::newRow(qPrintable(heading)) << heading;
    }
    // Its paragraphs are as short as headings, and many have a numeral and one of the signs that count chapters.
    void webNovel()
    {
        QFETCH(QString, heading);
        // The list 1、 2、 3、 is written just like the headings of the first row, so the form of a
        // line alone can't decide.
        const QStringList lines {u"这是第三部了。"_qs, u"一节车厢"_qs, u"“全部都要！”"_qs, u"三天后，他回来了。"_qs,
            u"第二回合开始了。"_qs, u"一共两部分。"_qs, u"他笑了。"_qs,
            u"规则如下：\n1、不许回头。\n2、不许说话。\n3、不许停下。"_qs, u"两部手机同时响了。"_qs};
        QString text = u"书名：归途\n作者：某人\n"_qs;
        QStringList headings;
        for (int number = 1; number <= 40; ++number) {
            headings += heading.arg(number);
            text += headings.last() + u'\n';
            // The index is i * (number + 1) modulo 9, so the order of lines differs between
            // chapters. In chapter 1 it goes 0, 2, 4; in chapter 8 it stays 0, and one line comes
            // sixty times.
            for (int i = 0; i < 60; ++i)
                text += u"　　"_qs + lines[(i * number + i) % lines.size()] + u'\n';
        }
        const auto chapters = split(text);
        QCOMPARE(titlesOf(chapters), headings);
        // What stands before them is no chapter, but read with the first.
        QVERIFY(chapters[0].content.startsWith(u"书名：归途\n作者：某人\n"_qs));
    }

    void oddNovel_data()
    {
        const auto chapters = [](const QString& heading, int from, int to) {
            QStringList headings;
            for (int number = from; number <= to; ++number)
                headings += heading.arg(number);
            return headings;
        };
        const QString plain = u"第%1章 归途"_qs;
        QTest::addColumn<QStringList>("headings");
        QTest::newRow("thanks") << chapters(plain, 1, 9)
                + QStringList(u"第10章 重逢（第二更，为盟主“江南烟雨客”加更，求月票求推荐！）"_qs) + chapters(plain, 11, 20);
        QTest::newRow("without a number") << QStringList {"作品相关 人物", "楔子", "第1章 归途", "第2章 重逢", "上架感言",
            "第3章 离别", "尾声", "番外一 十年", "后记", "完本感言"};
        // Chapter 9 comes twice, 10 is left out and 121 stands where 12 belongs. A search that
        // insists on rising numbers without gaps would lose headings here.
        QTest::newRow("misprints") << chapters(plain, 1, 9) + chapters(plain, 9, 9) + chapters(plain, 11, 11)
                + chapters(plain, 121, 121) + chapters(plain, 13, 20);
        QTest::newRow("several in one") << chapters(plain, 1, 9) + QStringList {u"第10、11章 重逢"_qs, u"第12-13章 离别"_qs}
                + chapters(plain, 14, 20) + QStringList(u"第20.5章 间奏"_qs) + chapters(plain, 21, 25);
        QTest::newRow("pairs") << QStringList {"第一、二章 归途", "第三、四章 重逢", "第五、六章 离别", "第七、八章 风起"};
        QTest::newRow("halves") << chapters(plain, 1, 5) + QStringList {u"第6章上 离别"_qs, u"第6章下 风起"_qs}
                + chapters(plain, 7, 10);
        QTest::newRow("short English") << chapters(u"Vol.1 Ch.%1 归途"_qs, 1, 9) + chapters(u"Vol.2 Ch.%1 归途"_qs, 10, 15);
        QTest::newRow("called the end") << chapters(plain, 1, 9) + QStringList(u"第10章 结束"_qs) + chapters(plain, 11, 20);
        QTest::newRow("another way of counting") << chapters(plain, 1, 12) + chapters(u"%1、重逢"_qs, 13, 24);
        QTest::newRow("numbers in titles") << chapters(u"%1、第三者"_qs, 1, 10) + chapters(u"%1、1984"_qs, 11, 20);
        QTest::newRow("other units") << chapters(u"第%1夜 归途"_qs, 1, 20);
        // The count starts again at 1 in the second volume, so a falling number must not end the
        // search.
        QTest::newRow("volume and chapter in one line")
            << chapters(u"第一卷 风起 第%1章 归途"_qs, 1, 9) + chapters(u"第二卷 云涌 第%1章 归途"_qs, 1, 9);
        QTest::newRow("volume and number") << chapters(u"1-%1 归途"_qs, 1, 12) + chapters(u"2-%1 归途"_qs, 1, 12);
        QTest::newRow("behind the title") << chapters(u"归途（%1）"_qs, 1, 20);
        // There is no numeral to go by. What sets these apart is that they stand at the margin
        // while the paragraphs are indented.
        QTest::newRow("names only") << QStringList {"归途", "重逢", "离别", "风起", "云涌", "夜访", "旧事", "终点", "雨"};
        QTest::newRow("diary") << chapters(u"3月%1日 晴"_qs, 1, 20);
        QTest::newRow("English in part") << chapters(u"Chapter %1 归途"_qs, 1, 9) + QStringList {"Epilogue"};
        QTest::newRow("another language") << chapters(u"Kapitel %1"_qs, 1, 9);
    }
    // Sections and what is said about chapters divide none of them.
    void oddNovel()
    {
        QFETCH(QStringList, headings);
        QString text = u"归途\n作者：某人\n\n"_qs;
        const bool isLatin = headings.first().startsWith("Kapitel");
        for (const QString& heading : headings) {
            text += heading + u'\n';
            for (const QString& section : {"一", "二", "三"}) {
                text += isLatin ? u"　　Und so ging er nach Hause.\n"_qs.repeated(20) : u"　　"_qs + section + u'\n' + body(600);
                if (!isLatin)
                    text += u"　　第二天，\n　　第五章的内容他一个字也没看进去。\n　　“第三章 离别！”\n　　第二集 精彩预告\n"_qs;
            }
            text += isLatin ? QString() : u"　　（本章完）\n　　下一章：第七章 重逢\n"_qs;
        }
        QCOMPARE(titlesOf(split(text)), headings);
    }

    // Nothing but their words tells these from the paragraphs.
    void headingsAmongParagraphs_data()
    {
        QTest::addColumn<QString>("heading");
        QTest::addColumn<QString>("last");
        QTest::newRow("letters") << u"V1C%1 归途"_qs << u"V2C12"_qs;
        QTest::newRow("the last one is called the end") << u"第%1章 归途"_qs << u"第12章 完"_qs;
    }
    void headingsAmongParagraphs()
    {
        QFETCH(QString, heading);
        QFETCH(QString, last);
        QStringList headings;
        QString text;
        for (int number = 1; number <= 12; ++number) {
            headings += number < 12 ? heading.arg(number) : last;
            // Taking out the wide blanks puts the paragraphs at the margin, where the headings
            // stand, so the indent that oddNovel() has is missing here. The closing note names the
            // chapter and still is no heading.
            text += headings.last() + u'\n' + body(600).remove(u'　') + u"（第%1章 完）\n"_qs.arg(number);
        }
        QCOMPARE(titlesOf(split(text)), headings);
    }

    void englishNovel_data()
    {
        QTest::addColumn<QStringList>("headings");
        QTest::newRow("words") << QStringList {"Prologue", "Chapter One", "Chapter Two: The Return", "CHAPTER TWENTY-ONE"};
        QTest::newRow("Roman") << QStringList {"CHAPTER I. Down the Rabbit-Hole", "CHAPTER II. The Pool", "CHAPTER IV"};
        QTest::newRow("numbers only") << QStringList {"I.", "II.", "III.", "IV."};
        QTest::newRow("with titles") << QStringList {"I. THE BURIAL", "II. A GAME", "III. THE SERMON", "Epilogue"};
        QTest::newRow("volumes") << QStringList {"Book the First", "Part Two", "Part Three", "Afterword"};
        QTest::newRow("chapters in volumes") << QStringList {"PART ONE", "1", "2", "3", "PART TWO", "1", "2"};
        QTest::newRow("between stars") << QStringList {"*** Chapter 1 ***", "*** Chapter 2 ***", "*** Chapter 3 ***"};
        QTest::newRow("with titles in volumes") << QStringList {"Part One", "1. Hills", "2. Water", "Part Two", "3. Fire"};
    }
    // Some have a table of contents. Sentences begin with the same words.
    void englishNovel()
    {
        QFETCH(QStringList, headings);
        // Several kinds of heading have their double here: Part one, I, Chapter two and One begin
        // sentences, and 1. to 3. begin a list. That list restarts again and again, as chapter
        // numbers may do in volumes.
        const QString body = u"Part one of the plan was simple, and it failed.\nI went to the door.\n"
                             "1. Pack\n2. Leave\n3. Forget\n"
                             "Chapter two of his life began there, they say.\nOne day in 1815 he came back.\n"_qs.repeated(5);
        QString text;
        for (const QString& heading : headings)
            text += heading + u"\n\n"_qs + body;
        QCOMPARE(titlesOf(split(text)), headings);
        // The table names the headings a first time, close together. If these lines counted, the
        // titles would come out twice.
        const auto chapters = split(u"Contents\n"_qs + headings.join(u'\n') + u"\n\n\n"_qs + text);
        QCOMPARE(titlesOf(chapters), headings);
    }

    // Sentences with a numeral don't cut it.
    void novelWithoutHeadings()
    {
        const QStringList lines {
            u"三天后，他回来了。"_qs, u"“第一回见面，请多关照。”"_qs, u"一共两部分。"_qs, u"两人对视一眼。"_qs};
        QString text = u"归途\n"_qs;
        // Every third line is followed by body(90), three sentences or 93 characters. With the
        // short lines that makes about 37,000 characters, which at 10,000 each need at least four
        // parts.
        for (int i = 0; i < 900; ++i)
            text += lines[i * i % 7 % 4] + u'\n' + (i % 3 ? QString() : body(90));
        const auto chapters = split(text);
        for (const TxtChapter& chapter : chapters)
            QVERIFY2(chapter.title.startsWith(u"归途-("_qs), qPrintable(chapter.title));
        QVERIFY(chapters.size() > 3);
    }

    void contentsAtTheBeginning()
    {
        const QStringList headings {"第一章 山", "第二章 水", "第三章 火", "第四章 云"};
        QString text = u"归途\n目录\n"_qs + headings.join(u'\n') + u"\n\n"_qs;
        for (const QString& heading : headings)
            text += heading + u'\n' + body();
        const auto chapters = split(text);
        QCOMPARE(titlesOf(chapters), headings);
        QVERIFY(chapters[0].content.startsWith(u"归途\n目录\n第一章 山\n第二章 水"_qs));
    }

    // A rule that finds everything is none.
    void headingsWithoutEnd()
    {
        QString text;
        for (int i = 1; i <= 800; ++i)
            text += u"第%1章\n"_qs.arg(i) + body();
        // The rule matches nearly any character. It must be set aside and the text's own headings
        // used, so both calls give the same 800 titles.
        QCOMPARE(titlesOf(split(text, u"."_qs)), titlesOf(split(text)));
        QCOMPARE(split(text, u"."_qs).size(), 800);
    }

    void readsLikeSentence()
    {
        // Two marks behind the number: with them 14 more characters are a heading, 15 are not.
        const QString shortLine = u"3，甲乙丙丁戊己庚辛壬癸子丑，"_qs;
        // Behind the 3 above come twelve characters and two commas, which makes 14. Behind the 4
        // there are thirteen and two, 15, so this line stays in the third chapter's text.
        const QString longLine = u"4，甲乙丙丁戊己庚辛壬癸子丑寅，"_qs;
        const auto chapters = split("1 a\n" + body() + "2 b\n" + body() + shortLine + "\n" + body() + longLine + "\n" + body());
        QCOMPARE(titlesOf(chapters), QStringList({"1 a", "2 b", shortLine}));
    }

    void beginning_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("title");
        QTest::newRow("first line") << u"\n　　作品简介\n"_qs + body() << u"作品简介"_qs;
        QTest::newRow("up to a mark") << u"很久以前，"_qs + body() << u"很久以前"_qs;
        // No mark comes within the first ten characters, so the title is cut there.
        QTest::newRow("ten characters") << QString(40, u'字') + body() << QString(10, u'字');
        QTest::newRow("name and author") << u"《水浒传》施耐庵\n\n"_qs + body() << u"《水浒传》施耐庵"_qs;
        QTest::newRow("white space") << u"  \n  "_qs << u"-----"_qs;
        QTest::newRow("like a heading") << u"1984年计划"_qs << u"1984年计划"_qs;
        QTest::newRow("nothing") << QString() << u"-----"_qs;
    }
    // What stands before the first heading, or all there is.
    void beginning()
    {
        QFETCH(QString, text);
        QFETCH(QString, title);
        const auto chapters = split(text);
        QCOMPARE(titlesOf(chapters), QStringList(title));
        // Nothing of it is lost.
        QVERIFY(text.trimmed().startsWith(title + u'\n') || chapters[0].content.startsWith(text.trimmed().left(5)));
        // The rows with body() are over 100 characters long. Such a beginning is a chapter of its
        // own with the same title as before, whereas the two short lines in webNovel() join the
        // first chapter.
        if (text.size() > 100)
            QCOMPARE(titlesOf(split(text + "第一章\n" + body() + "第二章\n" + body())), QStringList({title, "第一章", "第二章"}));
    }

    // A song or a letter that comes again ends no chapter.
    void recurringText()
    {
        const QString song = u"　　红藕香残玉簟秋，\n　　轻解罗裳。\n　　独上兰舟。\n　　云中谁寄锦书来，\n　　雁字回时。\n"_qs;
        const QString end = u"　　月满西楼。"_qs;
        // The song stands at the beginning and again near the end. A cut where it comes again
        // would lose the last line, which occurs once.
        const auto chapters = split(u"第一章\n"_qs + song + body() + song + end + u"\n第二章\n"_qs + body());
        QVERIFY(chapters[0].content.endsWith(end.trimmed()));
    }

    void longChapter()
    {
        const QString text = body(25'000);
        const auto chapters = split("第一章 长\n" + text + "第二章\n" + body());
        // The text has 25,017 characters. Cuts near 9,000 leave two parts of about that length and
        // a rest of about 7,000, hence three.
        QCOMPARE(titlesOf(chapters), QStringList({"第一章 长-(1)", "第一章 长-(2)", "第一章 长-(3)", "第二章"}));
        QCOMPARE(chapters[0].end, chapters[1].start);
        // Cut behind the first line that ends 9,000 characters on.
        const qint64 lineEnd = text.indexOf('\n', 9000 - 1);
        // Line breaks lie at 30, 61 and so on in steps of 31, and the first from 8,999 on is at
        // 9,020. The ones added stand for the line break behind the heading and the one at the
        // cut, so the part has 9,022 characters.
        QCOMPARE(chapters[0].end, chapters[0].start + 1 + lineEnd + 1);
    }

    void shortChapters()
    {
        // A volume's heading, directly followed by that of its first chapter.
        const auto chapters = split("第一卷 山\n第一章 出门\n" + body() + "第二章 回家\n" + body());
        // The volume has no text of its own, so it makes no chapter and its heading goes in front
        // of the next title. The comparison of contents below shows that it doesn't end up in the
        // text.
        QCOMPARE(titlesOf(chapters), QStringList({"第一卷 山 第一章 出门", "第二章 回家"}));
        QCOMPARE(chapters[0].content, chapters[1].content);

        // Nothing follows the last one.
        const auto ended = split("第一章\n" + body() + "第二章\n" + body() + "第三章");
        QCOMPARE(titlesOf(ended), QStringList({"第一章", "第二章"}));
        QVERIFY(ended[1].content.endsWith("第三章"));
    }

    void ownRule()
    {
        const QString text = "== a ==\n" + body() + "== b ==\n" + body();
        QCOMPARE(titlesOf(split(text, "^== .+ ==$")), QStringList({"== a ==", "== b =="}));
        // Matches nothing: the text's own look tells.
        QCOMPARE(titlesOf(split("第一章\n" + body() + "第二章\n" + body(), "^== .+ ==$")), QStringList({"第一章", "第二章"}));
        // A match longer than a heading belongs to the text.
        const auto chapters = split(u'卷' + QString(40, u'字') + "\n" + body(), u"^卷.+$"_qs);
        // The line has 41 characters. As it isn't taken for a heading, the title is made as in
        // beginning(), from the first ten characters: 卷 and nine more.
        QCOMPARE(titlesOf(chapters), QStringList(u'卷' + QString(9, u'字')));
        QVERIFY(chapters[0].content.startsWith(u'卷' + QString(40, u'字')));
    }

    // Books are cut on the pool.
    void oneProcessor()
    {
        QThreadPool& pool = *QThreadPool::globalInstance();
        // The job takes the pool's one thread. If splitTxt waited there for another job on the
        // same pool, that job could not start, and waitForDone() would give up after ten seconds.
        // The limit stays set, so a slot added behind this one would run with it too.
        pool.setMaxThreadCount(1);
        qsizetype chapters = 0;
        pool.start([&] { chapters = split("第一章\n" + body() + "第二章\n" + body()).size(); });
        QVERIFY(pool.waitForDone(10'000));
        QCOMPARE(chapters, 2);
        QCOMPARE(pool.activeThreadCount(), 0);
    }
};

QTEST_GUILESS_MAIN(TxtSplitterTest)
#include "txt_splitter_test.moc"
