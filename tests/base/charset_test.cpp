/*
 * Checks the conversion between bytes and text by the name of a charset, and the guessing of that
 * name from bytes, for plain texts with detect and for web pages with detectPage. Tables of rows
 * feed a single comparison each. Most detection rows get their bytes from charset::encode, so a
 * fault there shows up in them too. The expected names are exact: gb18030 is the guess for Chinese
 * bytes, gbk the answer when a page declares it.
 */
#include "base/charset.h"

#include <QTest>

using namespace reader;

class CharsetTest : public QObject {
    Q_OBJECT

private slots:
    void decodes_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("bytes");
        QTest::addColumn<QString>("text");
        // The bytes are part of the row's name, so several rows for one charset can be told apart.
        // A plain literal ends at its first zero byte when it turns into a QByteArray.
        const auto row = [](const char* name, QByteArray bytes, const char* text) {
            QTest::addRow("%s %s", name, bytes.toHex().constData()) << QString(name) << bytes << QString::fromUtf8(text);
        };
        row("gbk", "\xD6\xD0\xB9\xFA", "中国");
        // Four bytes for one character exist in GB18030 but not in GB2312 itself, so this name has
        // to be read as the larger charset.
        row("gb2312", "\x95\x32\x82\x36", "𠀀");
        // A lead byte without a fitting second one is replaced alone; the < after it must survive,
        // or a tag would be lost.
        row("gbk", "\xD6<b>\xD6", "\uFFFD<b>\uFFFD");
        row("big5", "\xA4\xA4\xB0\xEA", "中國");
        row("big-5", "\xF9\xD8", "裏");
        row("shift_jis", "\x96\xBC\x91\x4F\x81\x60\xB6", "名前～ｶ");
        // FF gives one replacement, and so do the two bytes of the unfinished character before the
        // last z.
        row("utf-8", "a\xFFz\xE4\xB8z", "a\uFFFDz\uFFFDz");
        row("utf-8", "\xEF\xBB\xBF书", "书");
        // Names are matched with their case: in capitals this one is unknown, and each byte above
        // ASCII is replaced by itself.
        row("GB2312", "\xD6\xD0", "\uFFFD\uFFFD");
        row("cp-1251", "\xCF", "\uFFFD");
        row("cp1251", "\xCF", "П");
        row("", "书", "书");
        row("ascii", "a\xE9", "a\uFFFD");
        row("utf-16le", "\xFF\xFE-N", "中");
        // The bytes are 4E 2D. Low byte first they would be U+2D4E, but the row expects U+4E2D:
        // without a mark, this name reads them the same way as utf-16be does.
        row("utf-16le", "N-", "中");
        row("utf-16be", "N-", "中");
        // The length is given because the bytes start with zeros. They are 00 00 4E 2D, high byte
        // first, and must give 中 under this name as well.
        row("utf32le", QByteArray("\0\0N-", 4), "中");
        row("koi8", "\xE4\xC1", "Да");
        row("iso8859-16", "\xA4\xAA\xDE", "€ȘȚ");
        row("windows-1252", "\x93\x80\x94", "“€”");
    }
    void decodes()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, bytes);
        QFETCH(QString, text);
        QCOMPARE(charset::decodeBytes(bytes, name), text);
    }

    void everyNameWorks()
    {
        // Adding or removing a charset means changing this number.
        QCOMPARE(charset::names().size(), 85);
        for (const auto& name : charset::names()) {
            QVERIFY(charset::isKnown(name));
            QCOMPARE(charset::decodeBytes(charset::encode("abc", name), name), "abc");
        }
        QVERIFY(!charset::isKnown("windows-1255"));
        QCOMPARE(charset::encode(QString::fromUtf8("中文书"), "gbk"), "\xD6\xD0\xCE\xC4\xCA\xE9");
        // Characters that the charset lacks become one question mark each.
        QCOMPARE(charset::encode(QString::fromUtf8("é中€"), "latin-1"), "\xE9??");
        QCOMPARE(charset::encode(QString::fromUtf8("中€"), "iso-8859-16"), "?\xA4");
    }

    void detects_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        QTest::addColumn<QString>("name");
        const auto chinese = QString::fromUtf8("第一回　宴桃园豪杰三结义　斩黄巾英雄首立功\n话说天下大势，分久必合，合久必分。");
        const auto traditional = QString::fromUtf8("話說天下大勢，分久必合，合久必分。周末七國分爭，并入于秦。");
        // 5'500 bytes. Chinese after them no longer counts for detect, which judges by the
        // beginning; detectPage has to find it even there.
        const auto ascii = QByteArray("plain text ").repeated(500);
        QTest::newRow("empty") << QByteArray() << "utf-8";
        QTest::newRow("ascii") << ascii << "utf-8";
        QTest::newRow("ascii before Chinese") << ascii + charset::encode(chinese, "gbk") << "utf-8";
        // Capitals and quotes in a declaration don't matter, and the name comes back in small
        // letters.
        QTest::newRow("declared after ascii") << "<META Content='text/html; Charset=\"GB2312\"'>" + ascii << "gb2312";
        QTest::newRow("declared in XML") << "<?xml version='1.0' encoding='Big5'?>" + ascii << "big5";
        // Bytes that form proper UTF-8 outweigh the declaration.
        QTest::newRow("declared wrongly") << "<meta charset=gbk>" + chinese.toUtf8() << "utf-8";
        // A declaration that can be read as ASCII can't stand in a UTF-16 text, so it is passed
        // over.
        QTest::newRow("declared unreadably") << "<meta charset=utf-16>" + ascii << "utf-8";
        // One round of the text takes 115 bytes, so 4'102 bytes are 35 rounds and 77 more. After
        // the first line and its break, 64 bytes, 13 remain: four characters and the first byte of
        // a fifth.
        QTest::newRow("UTF-8 cut inside a character") << "a" + chinese.repeated(100).toUtf8().left(4095 + 7) << "utf-8";
        QTest::newRow("GBK") << charset::encode(chinese.repeated(100), "gbk") << "gb18030";
        // The letter in front shifts the pairs by one byte against the row above, so a cut at a
        // fixed place splits a character in one of the two.
        QTest::newRow("GBK, cut inside a character") << "a" + charset::encode(chinese.repeated(100), "gbk") << "gb18030";
        QTest::newRow("GBK, four characters") << "<p>" + charset::encode(chinese.right(5), "gbk") + "</p>" << "gb18030";
        QTest::newRow("Big5") << charset::encode(traditional.repeated(100), "big5") << "big5";
        QTest::newRow("Big5, five characters") << charset::encode(traditional.left(5), "big5") << "big5";
        QTest::newRow("UTF-16 with mark") << charset::encode(chinese, "utf16") << "utf-16le";
        // Drops the two bytes of the mark; swapping each pair then puts the high byte first.
        auto swapped = charset::encode(chinese, "utf16").mid(2);
        for (qsizetype i = 0; i + 1 < swapped.size(); i += 2)
            std::swap(swapped[i], swapped[i + 1]);
        QTest::newRow("UTF-16 without mark") << swapped << "utf-16be";
        QTest::newRow("UTF-16 of Windows without mark") << charset::encode(chinese, "utf16").mid(2) << "utf-16le";
        QTest::newRow("Japanese") << charset::encode(
            QString::fromUtf8("どこへ越しても住みにくいと悟った時、詩が生れて、画が出来る。"), "sjis")
                                  << "shift_jis";
        QTest::newRow("English") << charset::encode(QString::fromUtf8("It was “late”.\n"), "cp1252").repeated(50)
                                 << "windows-1252";
        QTest::newRow("Russian") << charset::encode(QString::fromUtf8("Мой дядя самых честных правил, когда не в шутку занемог"),
            "cp1251") << "windows-1251";
    }
    void detects()
    {
        QFETCH(QByteArray, bytes);
        QFETCH(QString, name);
        QCOMPARE(charset::detect(bytes), name);
    }

    void detectsPages_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        QTest::addColumn<QString>("name");
        const auto chinese = QString::fromUtf8("第一回　宴桃园豪杰三结义　斩黄巾英雄首立功");
        // The charset of a script says nothing about the page, so the rows below must not come out
        // as utf-8 because of it.
        const auto scripts = "<script charset=utf-8 src=a.js></script>" + QByteArray("plain text ").repeated(500);
        const auto words = charset::encode(chinese, "gbk");
        QTest::newRow("no declaration") << scripts + words << "gb18030";
        QTest::newRow("late declaration") << scripts + "<meta charset='gbk'>" + words << "gbk";
        QTest::newRow("at the very end") << "<p>" + charset::encode(chinese, "big5") + "</p>" + scripts + "<meta charset='big5'>"
                                         << "big5";
        QTest::newRow("declared wrongly") << scripts + "<meta charset=gbk>" + chinese.toUtf8() << "utf-8";
        // Two characters that are UTF-8 by chance.
        QTest::newRow("few at first") << "<meta charset=gbk>" + charset::encode(QString::fromUtf8("联通"), "gbk") + scripts
                + words << "gbk";
        // A single wrong byte must not overturn a page that is otherwise UTF-8.
        QTest::newRow("a broken byte") << chinese.toUtf8() + scripts + "\xFF" << "utf-8";
        // Over six million bytes of tags that never close: searching on to the end from each of
        // them would take far too long.
        QTest::newRow("tags without end") << QByteArray("<meta ").repeated(1 << 20) + "\xFF" << "windows-1252";
    }
    void detectsPages()
    {
        QFETCH(QByteArray, bytes);
        QFETCH(QString, name);
        QCOMPARE(charset::detectPage(bytes), name);
    }
};

// Only plain functions are called, so no application object is needed.
QTEST_APPLESS_MAIN(CharsetTest)
#include "charset_test.moc"
