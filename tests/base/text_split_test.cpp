/*
 * Checks how chapter text is cleaned, divided into paragraph ranges and cut into fragments. Ranges
 * are offsets into the text with the end excluded, and lengths count UTF-16 units, line breaks
 * included. Many inputs are therefore runs of one letter whose sizes add up to the expected
 * numbers, so a changed length shifts the offsets behind it. Functions ending in _data fill the
 * rows for the test of the same name.
 */
#include "base/string_ext.h"

#include <QTest>

using namespace reader;

class TextSplitTest : public QObject {
    Q_OBJECT

    static QString shown(const QList<ParagraphRange>& ranges)
    {
        QStringList texts;
        for (const ParagraphRange& range : ranges)
            texts += u"%1-%2"_qs.arg(range.start).arg(range.end);
        return texts.join(u' ');
    }

    // Paragraphs of 100 characters, each beginning with its letter.
    static QString chapter(const QString& letters)
    {
        QStringList paragraphs;
        for (const QChar letter : letters)
            paragraphs += QString(99, u'x').prepend(letter);
        return paragraphs.join(u'\n');
    }

private slots:
    void cleansChapters_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("result");
        const QString first = QString(100, u'甲'), second = QString(100, u'乙');
        QTest::newRow("markup") << u"<p>%1</p>\n<p>&lt;%2&#33;<br></p>"_qs.arg(first, second)
                                << first + u"\n<"_qs + second + u'!';
        // A picture can stand for a character: an alt of one character replaces it, without an alt
        // it becomes □, and with a longer alt it is left out.
        QTest::newRow("drawn characters")
            << u"他姓<img src='a.png' alt='魍' width=16>，名<img src='b.png'>山。<img src=c.png alt='地图'>"_qs
            << u"他姓魍，名□山。"_qs;
        // Here the size decides. What is 600 or 1 wide or fills the page goes, even with an alt of
        // one character. A height of 1.2em is that of a letter, and max-width isn't taken for the
        // width.
        QTest::newRow("pictures in the text")
            << u"城<img src=map.png width=600 height=400>门<img src=a.png alt=图 style='width:100%'>外<img src=b.png width=1>有"
               "<img src=c.png style='max-width: 100%; height: 1.2em'>人"_qs
            << u"城门外有□人"_qs;
        QTest::newRow("readings") << u"<ruby>漢<rp>(</rp><rt>hàn</rt><rp>)</rp></ruby>字"_qs << u"漢字"_qs;
        QTest::newRow("no space between tags") << u"<p>a</p><p>b</p>"_qs << u"ab"_qs;
        QTest::newRow("a lone sign") << u"a &lt; b"_qs << u"a &lt; b"_qs;
        QTest::newRow("indentation") << first + u"\r\n　　"_qs + second + u"\n"_qs << first + u'\n' + second;
        QTest::newRow("two spaces") << first + u"  "_qs + second << first + u'\n' + second;
        QTest::newRow("ten paragraphs") << chapter(u"abcdeabcde"_qs) << chapter(u"abcdeabcde"_qs);
        // The last five paragraphs repeat the first five and go. In the row above five of ten
        // stay, in the row below four of fourteen.
        QTest::newRow("repeated block") << chapter(u"abcdefghiabcde"_qs) << chapter(u"abcdefghi"_qs);
        QTest::newRow("repeated block of four") << chapter(u"abcdefghiabcdx"_qs) << chapter(u"abcdefghiabcdx"_qs);
        QTest::newRow("nothing") << u"<p> \n</p>"_qs << u""_qs;
    }
    void cleansChapters()
    {
        QFETCH(QString, text);
        QTEST(StringExt::pureContent(text), "result");
    }

    void findsParagraphs()
    {
        QCOMPARE(shown(StringExt::splitIntoParagraphs(u"a\r\nb"_qs, false)), u"0-4"_qs);
        QCOMPARE(shown(StringExt::splitIntoParagraphs(u""_qs, true)), u""_qs);
        const QString long_ = QString(150, u'a');
        QCOMPARE(shown(StringExt::splitIntoParagraphs(long_ + u"\n\n"_qs + long_, false)), u"0-152 152-302"_qs);

        // 500 units stay together, the separator included; more are cut behind their sentences.
        const QString sentence = QString(120, u'a') + u"。”"_qs;
        const QString four = sentence.repeated(4);
        // Four sentences of 122 units, 11 letters and the line break make exactly 500.
        QCOMPARE(shown(StringExt::splitIntoParagraphs(four + QString(11, u'b') + u'\n' + long_, true)), u"0-500 500-650"_qs);
        // One letter more makes 501. The 13 units after the fourth sentence get no range of their
        // own but stay with it, from 366 to 501.
        QCOMPARE(shown(StringExt::splitIntoParagraphs(four + QString(12, u'b') + u'\n' + long_, true)),
            u"0-122 122-244 244-366 366-501 501-651"_qs);
    }

    void cutsBetweenSentences_data()
    {
        QTest::addColumn<QString>("end");
        QTest::addColumn<QString>("next");
        QTest::newRow("closing marks") << u"“‘走！’”"_qs << u"宋江道"_qs;
        // A straight quote looks the same at both ends, so its side of the cut depends on whether
        // a quotation is open.
        QTest::newRow("straight quotes, closed") << u"说：\"走。\""_qs << u"他走了"_qs;
        QTest::newRow("straight quotes, opened") << u"他走了。"_qs << u"\"走\""_qs;
        QTest::newRow("Latin") << u"It grew by 49.3 percent, Mr. Smith said. "_qs << u"On May 3 it fell"_qs;
        QTest::newRow("speech that goes on") << u"\"Go!\" he said on www.example.org. "_qs << u"\"No.\""_qs;
    }
    void cutsBetweenSentences()
    {
        QFETCH(QString, end);
        QFETCH(QString, next);
        // Any cut within the end would come first.
        const QString before(100, u'字'), after(500, u'字');
        QCOMPARE(StringExt::pureParagraphs(before + end + next + after), QStringList({before + end.trimmed(), next + after}));
    }

    void mergesShortParagraphs()
    {
        const QString text = QString(40, u'a') + u'\n' + QString(59, u'b') + u'\n' + QString(10, u'c') + u'\n'
            + QString(130, u'd') + u'\n' + QString(50, u'e') + u'\n' + QString(120, u'f') + u'\n' + QString(99, u'g') + u'\n';
        // 41 and 60 exceed 100 together; 11 and 131; 51 and 121; the last 100 stand alone.
        QCOMPARE(shown(StringExt::splitIntoParagraphs(text, false, true)), u"0-101 101-243 243-415 415-515"_qs);
    }

    void cutsFragments()
    {
        const auto lengths = [](const QStringList& texts) {
            QList<qsizetype> all;
            for (const QString& text : texts)
                all += text.size();
            return all;
        };
        // The separator stays with the piece before it, and nothing empty follows the last one.
        QCOMPARE(StringExt::splitByRegExp(u"a,b,"_qs, Regex(u","_qs)), (QStringList {u"a,"_qs, u"b,"_qs}));
        QCOMPARE(lengths(StringExt::splitIntoFragments(QString(240, u'字'))), (QList<qsizetype> {121, 119}));
        // 90 units. With 19 more the text stays whole; with 130 more it is cut behind both
        // sentences.
        const QString ninety = QString(89, u'a') + u'。';
        QCOMPARE(lengths(StringExt::splitIntoFragments(ninety + QString(19, u'b'))), (QList<qsizetype> {109}));
        QCOMPARE(lengths(StringExt::splitIntoFragments(ninety + ninety + QString(40, u'b'))), (QList<qsizetype> {90, 90, 40}));
        QCOMPARE(lengths(StringExt::splitIntoFragments(u"a"_qs)), (QList<qsizetype> {1}));
        // 2 and 1 fill the length of 3; the 5 that follow are cut into 3 and 2.
        QCOMPARE(StringExt::mergeByLength({u"ab"_qs, u"c"_qs, u"defgh"_qs}, 3), (QStringList {u"abc"_qs, u"def"_qs, u"gh"_qs}));
        const QString text = u"他说：“走吧。”走了，再也没有回来。"_qs.repeated(30);
        QCOMPARE(StringExt::splitIntoFragments(text).join(QString()), text);
        // Letters with accents are letters, and what an apostrophe or a point joins is one word.
        const QString french = u"Le médecin très réputé d'aujourd’hui coûte 3.50 "_qs;
        // The growing run of x shifts the French words against the place where the length runs
        // out, so that it also falls within "3.50" and "d'aujourd’hui".
        for (int start = 0; start < french.size(); ++start) {
            const QString cut = StringExt::splitIntoFragments(QString(start, u'x') + u' ' + french.repeated(6)).first();
            QVERIFY2(cut.endsWith(u' '), qPrintable(cut.last(20)));
        }
    }
};

QTEST_GUILESS_MAIN(TextSplitTest)
#include "text_split_test.moc"
