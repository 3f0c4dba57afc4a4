// Pages as a typographer looks at them.
#include "books/reader_line.h"
#include "reader/pages/column_painter.h"
#include "reader/pages/regular_runs.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "support/outcome.h"
#include "ui/theme/fonts.h"

#include <QGlyphRun>
#include <QPainter>
#include <QTest>

using namespace reader;

namespace {

// Lays out text and checks the lines, and often the ink that is painted for them. The usual path
// is generateLines, which makes paragraphs, then paginate, which breaks them into columns, then
// linesOf, which puts their lines in one row. Comparing textOfLines before and after shows whether
// a character was lost or doubled. How far a line is spread can't be read from its text, so inkOf
// paints it and looks for its edges, and tolerances are given as parts of kSize, the width of one
// character.
constexpr double kSize = 20;

// The default theme in its light form, with nothing changed but the font.
PageStyle styleIn(const char* font)
{
    ReaderTheme theme = *ReaderThemeExt::preset(u"default"_qs);
    theme.setAttribute(u"global"_qs, "fontFamily", Json(font));
    return PageStyle::from(theme, false);
}

QList<ReaderLine> linesOf(const QList<TextColumn>& columns)
{
    QList<ReaderLine> lines;
    for (const TextColumn& column : columns)
        lines += column;
    return lines;
}

// Marks and the closing newline don't count, so a last line of one character and a full stop still
// has one letter.
bool isLetter(QChar unit) { return unit.isLetterOrNumber(); }

// Where a line's ink begins and ends, as it is painted.
std::pair<double, double> inkOf(const ReaderLine& line, const PageStyle& style, double width)
{
    // The margin keeps ink that leaves the column on the image, where it can be measured. Twice
    // the size gives edges to half a unit.
    constexpr int margin = 40, scale = 2;
    QImage image(QSize(int(width) + 2 * margin, 60) * scale, QImage::Format_Grayscale8);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.scale(scale, scale);
    // Comes after the scaling, so it counts in units of the page: the line begins 80 pixels from
    // the left.
    painter.translate(margin, 10);
    ColumnPainter({line}, style, {width, 40}).paint(painter, {});
    // The painter has to be done with the image before its pixels are read.
    painter.end();
    // Both edges start at the wrong end and move outwards row by row. A line without ink keeps
    // them there: left comes out as the width plus 40 and right as -40.
    int left = image.width(), right = 0;
    for (int y = 0; y < image.height(); ++y) {
        const uchar* row = image.constScanLine(y);
        // Counts what is darker than middle grey, so the faint rim of smoothed letters doesn't
        // widen the line.
        const auto isInk = [](uchar pixel) { return pixel < 128; };
        // Looks no further than the edge found so far, so a row can move it to the left and never
        // back.
        left = int(std::find_if(row, row + left, isInk) - row);
        // Moves on while there is ink at this pixel or behind it, and so ends one past the last
        // dark pixel of the rows seen so far.
        while (right < image.width() && std::any_of(row + right, row + image.width(), isInk))
            ++right;
    }
    // Back to units of the column: pixel 100 is 100 / 2 - 40 = 10.
    return {double(left) / scale - margin, double(right) / scale - margin};
}

}

class LayoutTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The folders are made before the preferences are set up, and those are awaited, so no
        // test lays out text without them.
        FsEntities::initDirs();
        await(Prefs::setup());
        Fonts::setLanguage(u"zh"_qs, u"CN"_qs);
    }

    // Whatever the text, the font and the width: each character comes once, no line leaves the column, both margins are
    // straight, and no paragraph ends in a single character.
    void lines_data()
    {
        QTest::addColumn<QByteArray>("font");
        QTest::addColumn<double>("width");
        for (const char* font : {"hei", "kai", "system"}) {
            for (const double width : {343.0, 992.0})
                QTest::addRow("%s, %g", font, width) << QByteArray(font) << width;
        }
    }
    void lines()
    {
        QFETCH(QByteArray, font);
        QFETCH(double, width);
        const PageStyle style = styleIn(font);
        const QString speech
            = u"却说那人听了，点头不语。半晌方道：“你既来了，便是有缘！且坐下吃杯茶（慢慢的）说与我听？”众人都道：“好！”"
              u"《三国》云：‘滚滚长江’……——又见一人，唤作Tom Sawyer，年方12岁。"_qs;
        QString text;
        // The paragraphs differ in length and in where they begin, so that marks, brackets and the
        // Latin words meet the line's end in many ways. For length 50 it is 50 characters from the
        // tenth on, then the first 30 again, then an ending. The ending has typewriter marks when
        // length % 4 is 2 or 3.
        for (int length = 1; length < 90; ++length)
            text += speech.sliced(length % 40, std::min<qsizetype>(length, speech.size() - length % 40)) + speech.first(30)
                + (length % 4 < 2 ? u"听了\n"_qs : u"听了.\"\n"_qs);
        const auto paragraphs = ReaderUtils::generateLines(u"第一章"_qs, text, false, true);
        const auto columns = ReaderUtils::paginate(paragraphs, style, {width, 600});
        const auto lines = linesOf(columns);
        QCOMPARE(ReaderUtils::textOfLines(lines), ReaderUtils::textOfLines(paragraphs));

        for (const ReaderLine& line : lines) {
            // The title has line breaks of its own kind, which headings() looks at.
            if (line.scope != TextScope::content)
                continue;
            // A paragraph's last line is the one that carries the newline. It needn't reach the
            // right margin.
            const bool isLast = line.text.endsWith(u'\n');
            const auto [left, right] = inkOf(line, style, width);
            const double start = line.indent ? 2 * kSize : 0;
            // An indented line begins at 2 * 20 = 40, so its ink must start between 39 and 44.
            QVERIFY2(left > start - 1 && left < start + 0.2 * kSize, qPrintable(line.text));
            // In a column of 343, a line that goes on must end between 338 and 344. The last line
            // of a paragraph just mustn't go beyond.
            QVERIFY2(right < width + 1 && (isLast || right > width - 0.25 * kSize), qPrintable(line.text));
            QVERIFY2(!isLast || std::ranges::count_if(line.text, &isLetter) > 1, qPrintable(line.text));
        }
    }

    // A line that can't be filled stays as it is written, and an address fills it. The first line begins with two blanks.
    void looseLines_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<double>("width");
        QTest::addColumn<bool>("isFull");
        const QString address = u"https://example.org/read?book=98217349182734&page=12398471239847"_qs;
        QTest::newRow("an address") << u"他说的网址是"_qs + address + u"你去看看"_qs << 343.0 << true;
        QTest::newRow("in brackets") << u"他说的网址是（"_qs + address + u"）你去看看"_qs << 343.0 << true;
        QTest::newRow("single words") << u"uncharacteristically incomprehensibilities counterrevolutionary"_qs << 260.0 << false;
        QTest::newRow("a long word") << u"他说的是counterrevolutionariesandothers的意思"_qs << 343.0 << false;
    }
    void looseLines()
    {
        QFETCH(QString, text);
        QFETCH(double, width);
        const PageStyle style = styleIn("hei");
        const auto lines = linesOf(ReaderUtils::paginate(ReaderUtils::generateLines({}, text, false, true), style, {width, 600}));
        // With a single line, the first would be a paragraph's last, which isn't spread anyway.
        QVERIFY(lines.size() > 1);
        const auto [left, right] = inkOf(lines[0], style, width);
        // As wide as at a paragraph's end, where nothing is spread.
        ReaderLine asWritten = lines[0];
        // The newline makes the painter take it for a paragraph's last line, so its ink shows the
        // natural width.
        asWritten.text += '\n';
        const double free = width - inkOf(asWritten, style, width).second;
        // Below 14 units of free room a line counts as one that can be filled.
        QTEST(free < 0.7 * kSize, "isFull");
        // Written 333 wide in a column of 343, a line has 10 free and must be spread beyond 338.
        // Written 320 wide it has 23 free and must end at 320 still.
        QVERIFY(free < 0.7 * kSize ? right > width - 0.25 * kSize : std::abs(width - free - right) < 0.1);
    }

    // Whichever half of it is pressed. Beyond the end of a line that is the last one.
    void characterUnderAPoint()
    {
        const PageStyle style = styleIn("hei");
        const auto columns = ReaderUtils::paginate(
            ReaderUtils::generateLines({}, u"却说那人Tom听了，点头不语。"_qs, false, true), style, {500, 600});
        const ColumnPainter painter(columns.first(), style, {500, 600});
        // The newline is the last unit of the text, so the last character stands two before the
        // end.
        const qint64 last = columns.first().first().text.size() - 2;
        QRectF rect;
        for (qint64 i = 0; i <= last; ++i) {
            rect = painter.rectsOf({i, i + 1}).value(0);
            // At nine tenths a cursor between characters would already belong to the next one. On
            // the character, both points give the same index.
            for (const double part : {0.1, 0.9})
                QCOMPARE(
                    painter.offsetAt({rect.left() + part * rect.width(), rect.center().y()}, QTextLine::CursorOnCharacter), i);
        }
        // Uses the rectangle that the loop has left behind, that of the last character.
        QCOMPARE(painter.offsetAt({rect.right() + 100, rect.center().y()}, QTextLine::CursorOnCharacter), last);
    }

    // Two marks take one and a half characters, whichever they are.
    void marksStandTogether_data()
    {
        QTest::addColumn<QString>("pair");
        QTest::addColumn<double>("width");
        for (const char* pair : {"。”", "！”", "？”", "，’", "？！", "“‘", "。』", "：“"})
            QTest::newRow(pair) << QString::fromUtf8(pair) << 1.5;
        // A typewriter's mark is narrow by itself, so the pair takes hardly more than one
        // character.
        QTest::newRow("typewriter's") << u"？\""_qs << 1.05;
    }
    void marksStandTogether()
    {
        QFETCH(QString, pair);
        QFETCH(double, width);
        const PageStyle style = styleIn("hei");
        // The newline keeps the painter from spreading the line, and 400 is far wider than four
        // characters.
        const auto widthOf = [&](const QString& text) {
            const auto [left, right] = inkOf({.text = text + '\n', .range = {0, text.size()}}, style, 400);
            return (right - left) / kSize;
        };
        // Ink alone would miss the blank within a mark, so the pair stands between two characters
        // and their own width is taken off: about 3.5 less 2 gives 1.5.
        const double taken = widthOf(u"国"_qs + pair + u"国"_qs) - widthOf(u"国国"_qs);
        QVERIFY2(std::abs(taken - width) < 0.12, qPrintable(QString::number(taken)));
    }

    // A title that fits stays whole. Otherwise it is broken behind a mark or a blank, which stays
    // on the first line, and without either in the middle: 14 characters become 7 and 7. The
    // hyphens of Sub-Sub-Librarian and the full stop of Mr. are no places to break.
    void headings_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QStringList>("lines");
        const auto row
            = [](const QString& title, const QStringList& lines) { QTest::newRow(qPrintable(title)) << title << lines; };
        row(u"第一章 风起"_qs, {u"第一章 风起"_qs});
        row(u"送宫花贾琏戏熙凤　宴宁府宝玉会秦钟"_qs, {u"送宫花贾琏戏熙凤　"_qs, u"宴宁府宝玉会秦钟"_qs});
        row(u"他不知道的是，她早已离开了这座城市"_qs, {u"他不知道的是，"_qs, u"她早已离开了这座城市"_qs});
        row(u"没有任何标点但是非常长的标题"_qs, {u"没有任何标点但"_qs, u"是非常长的标题"_qs});
        row(u"Moby-Dick; Or, The Whale"_qs, {u"Moby-Dick; "_qs, u"Or, The Whale"_qs});
        row(u"(Supplied by a Sub-Sub-Librarian)"_qs, {u"(Supplied by a "_qs, u"Sub-Sub-Librarian)"_qs});
        row(u"The Strange Case of Mr. Hyde"_qs, {u"The Strange "_qs, u"Case of Mr. Hyde"_qs});
    }
    void headings()
    {
        QFETCH(QString, title);
        const auto paragraphs = ReaderUtils::generateLines(title, {}, false, false);
        QStringList lines;
        // Chops one character where there is a newline and none elsewhere, since true counts as 1.
        for (const ReaderLine& line : linesOf(ReaderUtils::paginate(paragraphs, styleIn("hei"), {343, 600})))
            lines.append(line.text.chopped(line.text.endsWith('\n')));
        QTEST(lines, "lines");
    }

    // No page holds one line alone, and none reaches beyond its foot.
    void lastPages()
    {
        constexpr QSizeF page(343, 600);
        const PageStyle style = styleIn("hei");
        // A line of 343 holds about 17 characters of 20, so each step adds about one line and the
        // last page is met at many degrees of fullness, also where one line would be left over.
        for (int length = 200; length < 1200; length += 17) {
            const auto paragraphs = ReaderUtils::generateLines({}, QString(length, u'国'), false, true);
            const auto columns = ReaderUtils::paginate(paragraphs, style, page);
            QCOMPARE(ReaderUtils::textOfLines(linesOf(columns)), ReaderUtils::textOfLines(paragraphs));
            // The column before has to give up a line when just one would be left.
            QVERIFY(columns.last().size() > 1);
            QVERIFY(ColumnPainter(columns.last(), style, page).height() < page.height() + 1);
        }
    }

    // A word that is wider than its column, and columns as narrow as a character.
    void littleRoom()
    {
        const auto paragraphs
            = ReaderUtils::generateLines({}, u"见https://example.org/a/very/long/address。“好！”"_qs, false, true);
        for (const double width : {1.0, 20.0, 45.0, 120.0}) {
            const auto lines = linesOf(ReaderUtils::paginate(paragraphs, styleIn("hei"), {width, 100}));
            QCOMPARE(ReaderUtils::textOfLines(lines), ReaderUtils::textOfLines(paragraphs));
            // In a column of 1 no character fits, so there the text alone is checked. In the
            // others the ink may stand out by 4 at most.
            for (const ReaderLine& line : lines)
                QVERIFY(width < kSize || inkOf(line, styleIn("hei"), width).second < width + 0.2 * kSize);
        }
    }

    // Themes come from anywhere: whatever one holds, the book can be read.
    void oddThemes_data()
    {
        QTest::addColumn<QString>("section");
        QTest::addColumn<QByteArray>("key");
        QTest::addColumn<double>("value");
        const auto row = [](const char* section, const char* key, double value) {
            QTest::addRow("%s %s %g", section, key, value) << QString(section) << QByteArray(key) << value;
        };
        // Nothing, and far too much in either direction, for nine keys; the row below adds a
        // million columns.
        for (const double value : {0.0, 1e300, -1e300}) {
            for (const char* key : {"fontSize", "letterSpacing", "lineSpacing", "marginTop", "marginBottom", "textIndent"})
                row("content", key, value);
            for (const char* key : {"paddingLeft", "paddingTop", "columnSpacing"})
                row("global", key, value);
        }
        row("global", "columns", 1e6);
    }
    void oddThemes()
    {
        QFETCH(QString, section);
        QFETCH(QByteArray, key);
        QFETCH(double, value);
        ReaderTheme theme = *ReaderThemeExt::preset(u"default"_qs);
        theme.setAttribute(u"global"_qs, "autoColumn", Json(false));
        theme.setAttribute(section, key, Json(value));
        const PageStyle style = PageStyle::from(theme, false);
        const QSizeF page(375, 667);
        const QMarginsF padding = style.paddingIn(page);
        const QSizeF column = style.columnSize(QRectF({}, page).marginsRemoved(padding).size());
        // Whatever the padding, a column must remain that has room for some words.
        QVERIFY(column.width() > 10 && column.height() > 40);
        const auto paragraphs = ReaderUtils::generateLines({}, u"却说那人听了，点头不语。\n半晌方道：好。"_qs, false, true);
        const auto columns = ReaderUtils::paginate(paragraphs, style, column);
        QCOMPARE(ReaderUtils::textOfLines(linesOf(columns)), ReaderUtils::textOfLines(paragraphs));
        const auto words = ColumnPainter(columns.first(), style, column).rectsOf(paragraphs.first().range);
        QVERIFY(!words.isEmpty());
        // The first words must begin before the column's right edge and its foot. How far they
        // reach isn't checked, as the letters may be of an odd size.
        QVERIFY(words.first().top() < column.height() && words.first().left() < column.width());
    }

    // No boxes for what the system's fonts have in one weight only.
    void lettersOfOneWeight()
    {
        const QString text = u"שלום мир"_qs;
        for (int weight = QFont::Thin; weight <= QFont::Black; weight += 100) {
            QFont font;
            // Without any font for the first letter, boxes would be right, and there is nothing to
            // test.
            if (!QFontMetrics(font).inFont(text[0]))
                QSKIP("no font has it");
            font.setWeight(QFont::Weight(weight));
            QTextLayout layout(text, font);
            // The formats go in before the layout begins, because the fonts are chosen while it is
            // made.
            layout.setFormats(regularRuns(text, font));
            layout.beginLayout();
            layout.createLine();
            layout.endLayout();
            // Index 0 is the glyph that a font shows for a character it doesn't have.
            for (const QGlyphRun& run : layout.glyphRuns())
                QVERIFY2(!run.glyphIndexes().contains(0), qPrintable(QString::number(weight)));
        }
    }

    // Speech stands out, unless the theme gives it a colour of its own.
    void speech()
    {
        ReaderTheme theme = *ReaderThemeExt::preset(u"default"_qs);
        // The list holds copies, so both themes are looked at before the colours below are set.
        for (const ReaderTheme& each : {theme, *ReaderThemeExt::basic()}) {
            for (const bool dark : {false, true}) {
                const PageStyle style = PageStyle::from(each, dark);
                const QColor page(each.text(dark ? u"darkGlobal"_qs : u"global"_qs, "backgroundColor"));
                QVERIFY(style.talkColor != style.of(TextScope::content).text.color);
                // Lightness goes from 0 to 255: on a white page speech has to be darker than 210,
                // on a black one lighter than 45.
                QVERIFY(std::abs(style.talkColor.lightness() - page.lightness()) > 45);
            }
        }
        theme.setAttribute(u"talk"_qs, "color", Json("#ff0000"));
        theme.setAttribute(u"darkTalk"_qs, "color", Json("#00ff00"));
        // Light and dark have a section each, so different colours show that neither is used for
        // the other.
        QCOMPARE(PageStyle::from(theme, false).talkColor, QColor("#ff0000"));
        QCOMPARE(PageStyle::from(theme, true).talkColor, QColor("#00ff00"));
    }
};

QTEST_MAIN(LayoutTest)
#include "layout_test.moc"
