/*
 * Checks how a chapter's title and content are cut into the lines the reader shows. Each row of
 * lines_data() gives a title, a content and the texts expected, the title's parts first. lines()
 * compares them with what generateLines() makes, and also checks that the ranges follow each other
 * without a gap and end where the text of all lines ends.
 */
#include "books/reader_line.h"

#include <QTest>

using namespace reader;

class ReaderLineTest : public QObject {
    Q_OBJECT

private slots:
    void lines_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("content");
        QTest::addColumn<QStringList>("lines");
        QTest::newRow("title in two lines") << u"第十二章 风起"_qs << u"天地"_qs
                                            << QStringList {u"第十二章"_qs, u"风起"_qs, u"天地"_qs};
        // The colon between the parts is dropped, and so is the dash below. Empty content adds no
        // line.
        QTest::newRow("colon in the title") << u"第1章：风起"_qs << "" << QStringList {u"第1章"_qs, u"风起"_qs};
        QTest::newRow("dash in the title") << "Chapter 12 - Rise" << "" << QStringList {"Chapter 12", "Rise"};
        QTest::newRow("English unit, Chinese title") << u"EP01 相遇"_qs << "" << QStringList {u"EP01"_qs, u"相遇"_qs};
        // The space within "Vol. 1" doesn't cut it, and the marks around the name stay.
        QTest::newRow("title in marks") << u"Vol. 1 - 《相遇》"_qs << "" << QStringList {u"Vol. 1"_qs, u"《相遇》"_qs};
        // "序章" ends with the character for a chapter, yet is the name and not the unit.
        QTest::newRow("a title that ends with a unit") << u"Vol.1 序章"_qs << "" << QStringList {u"Vol.1"_qs, u"序章"_qs};
        QTest::newRow("a unit within the marks") << u"EP01 《序章》"_qs << "" << QStringList {u"EP01"_qs, u"《序章》"_qs};
        // Spaces alone are no reason to cut a title.
        QTest::newRow("words in the title") << "How to Contact Us" << "" << QStringList {"How to Contact Us"};
        // The repetition is left out although another paragraph precedes it and its spaces differ.
        QTest::newRow("title repeated") << u"第二回  风起"_qs << u"序\n第二回 风起\n天地"_qs
                                        << QStringList {u"第二回"_qs, u"风起"_qs, u"序"_qs, u"天地"_qs};
        QTest::newRow("repeated as two paragraphs")
            << u"第二回  风起"_qs << u"序\n第二回\n风起\n天地"_qs << QStringList {u"第二回"_qs, u"风起"_qs, u"序"_qs, u"天地"_qs};
        // Only a whole paragraph counts as a repetition.
        QTest::newRow("title within words") << u"雨"_qs << u"雨天\n大雨"_qs << QStringList {u"雨"_qs, u"雨天"_qs, u"大雨"_qs};
        // As the sixth paragraph it is taken for part of the story and stays.
        QTest::newRow("repeated too late") << u"雨"_qs << u"一\n二\n三\n四\n五\n雨"_qs
                                           << QStringList {u"雨"_qs, u"一"_qs, u"二"_qs, u"三"_qs, u"四"_qs, u"五"_qs, u"雨"_qs};
        // Read as a regular expression, "I." would fit the "It" that begins the first sentence.
        QTest::newRow("title is no pattern") << "I." << "It was late.\nI." << QStringList {"I.", "It was late."};
        QTest::newRow("title begins a sentence")
            << "Images" << "Images present a challenge." << QStringList {"Images", "Images present a challenge."};
        QTest::newRow("in capitals") << "Loomings" << "LOOMINGS\nCall me Ishmael."
                                     << QStringList {"Loomings", "Call me Ishmael."};
        // Only some of its lines.
        QTest::newRow("half a title") << u"一 二"_qs << u"一\n三"_qs << QStringList {u"一"_qs, u"二"_qs, u"一"_qs, u"三"_qs};
    }
    void lines()
    {
        QFETCH(QString, title);
        QFETCH(QString, content);
        QFETCH(QStringList, lines);
        const QList<ReaderLine> found = ReaderUtils::generateLines(title, content, false, true);
        QStringList texts;
        qint64 offset = 0;
        for (const ReaderLine& line : found) {
            // A line's text has one more character at its end, which the rows leave out.
            texts.append(line.text.chopped(1));
            QCOMPARE(line.range.start, offset);
            offset = line.range.end;
        }
        QCOMPARE(texts, lines);
        // offset is now the end of the last range.
        QCOMPARE(ReaderUtils::textOfLines(found).size(), offset);
    }
};

QTEST_APPLESS_MAIN(ReaderLineTest)
#include "reader_line_test.moc"
