/*
 * Follows a reader theme from its JSON to the page: gaps filled with defaults, styles and colours
 * worked out for light and dark, columns, font steps, copies, and a folder of themes that is
 * loaded, chosen from and written back. Rules that need only a theme are tested on one parsed from
 * a string. The others put files in Folder::theme() and create a Reader3rdLogic, whose
 * loadThemes() has to be awaited before its themes are looked at. The folder and the preferences
 * are shared by all tests, so init() empties the one and resets three of the others before each
 * function and each data row.
 */
#include "reader/reader3rd_logic.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_system.h"
#include "support/outcome.h"

#include <QDir>
#include <QTest>

using namespace reader;

namespace {

// JSON is written with single quotes here.
ReaderTheme themeOf(QByteArray json)
{
    // The parsed result is dereferenced unchecked, so json must be valid. Each apostrophe becomes
    // a quote, so no value in it can contain one.
    ReaderTheme theme(*parseJson(json.replace('\'', '"')));
    ReaderThemeExt::establish(theme);
    return theme;
}

// Writes the text unparsed, so that broken JSON can be put in the folder too. A failing QVERIFY
// returns from this helper only; the calling test is marked as failed but runs on.
void write(const QString& name, QByteArray text)
{
    text.replace('\'', '"');
    QFile file(Folder::theme().filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(text);
}

// A file that can't be opened reads as empty. saving() uses this to show that no basic.json was
// made.
QByteArray read(const QString& name)
{
    QFile file(Folder::theme().filePath(name));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

}

// Qt Test runs the private slots in the order they stand here; one that ends in _data supplies the
// rows for the slot of the same name.
class ThemeTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The directories are there before the preferences are set up, and await() returns only
        // when the setup is done, so init() can set values at once.
        FsEntities::initDirs();
        await(Prefs::setup());
    }
    void init()
    {
        // Files of the test before would be loaded by the next one. The directory is made again
        // because QFile creates files but no directories for them.
        QDir(Folder::theme().directory()).removeRecursively();
        QDir().mkpath(Folder::theme().directory());
        PrefsReadControl::reader3rd.set(true);
        PrefsReadLayout::theme.set({});
        PrefsSystem::themeMode.set(ThemeMode::light);
    }

    // What is absent gets its default; what is there stays, also nothing and zero.
    void defaults_data()
    {
        QTest::addColumn<QByteArray>("json");
        QTest::addColumn<QString>("section");
        QTest::addColumn<QByteArray>("key");
        QTest::addColumn<double>("value");
        const auto row = [](const char* name, const char* json, const char* section, const char* key, double value) {
            // QTest checks the type of each streamed value against its column, so the plain
            // literals are converted here.
            QTest::newRow(name) << QByteArray(json) << QString(section) << QByteArray(key) << value;
        };
        const char* spaced = "{'global': {'attributes': {'paragraphSpacing': 20}}}";
        row("size of the text", "{}", "content", "fontSize", 20);
        row("size of a title", "{}", "title", "fontSize", 28);
        row("width of two columns", "{}", "global", "autoColumnWidth", 1200);
        row("zero stays", "{'content': {'attributes': {'textIndent': 0}}}", "content", "textIndent", 0);
        // Null counts as missing and gives the default 2, while the zero in the row above is a
        // value and stays.
        row("null is absent", "{'content': {'attributes': {'textIndent': null}}}", "content", "textIndent", 2);
        // Only global has a spacing here, yet the margin below a subTitle takes its 20. The next
        // row shows that the old attribute is not removed for it.
        row("older spacing of paragraphs", spaced, "subTitle", "marginBottom", 20);
        row("older spacing stays", spaced, "global", "paragraphSpacing", 20);
    }
    void defaults()
    {
        QFETCH(QByteArray, json);
        QFETCH(QString, section);
        QFETCH(QByteArray, key);
        const ReaderTheme theme = themeOf(json);
        // Whatever the input, the map ends with one entry for each section and three more at the
        // top level, so a default put in the wrong place shows up in the count.
        QCOMPARE(theme.map.size(), ReaderThemeExt::sections().size() + 3);
        // No row gives a name, so it must have been filled from the id.
        QCOMPARE(theme.text("name"), theme.id());
        // A missing number becomes -1, which no row expects, so it can't be taken for a zero.
        QCOMPARE(theme.number(section, key).value_or(-1), [&] {
            QFETCH(double, value);
            return value;
        }());
    }

    void textStyles_data()
    {
        QTest::addColumn<QByteArray>("attributes");
        QTest::addColumn<double>("height");
        QTest::addColumn<double>("letterSpacing");
        QTest::addColumn<int>("weight");
        QTest::addColumn<double>("indent");
        QTest::newRow("as it comes") << QByteArray("{}") << 1.4 << 0.0 << 0 << 40.0;
        // The indent is counted in characters together with their spacing: 2 * (20 + 2) = 44,
        // against 2 * 20 = 40 without it.
        QTest::newRow("own letter spacing") << QByteArray("{'letterSpacing': 2}") << 1.4 << 2.0 << 0 << 44.0;
        // The height is a factor of the font size: (20 + 20) / 20 = 2.0.
        QTest::newRow("own line spacing") << QByteArray("{'lineSpacing': 20}") << 2.0 << 0.0 << 0 << 40.0;
        // Weights are given in hundreds and kept from 100 to 900, so 12 ends at 900 and 0 at 100.
        // Fractions are cut, not rounded: 4.7 gives 400.
        QTest::newRow("too bold") << QByteArray("{'fontWeight': 12}") << 1.4 << 0.0 << 900 << 40.0;
        QTest::newRow("too light") << QByteArray("{'fontWeight': 0}") << 1.4 << 0.0 << 100 << 40.0;
        QTest::newRow("between two weights") << QByteArray("{'fontWeight': 4.7}") << 1.4 << 0.0 << 400 << 40.0;
    }
    void textStyles()
    {
        QFETCH(QByteArray, attributes);
        // All that a row leaves out comes from the defaults, such as the font size 20 and the
        // indent of 2 characters behind the expected numbers.
        const ReaderTheme theme = themeOf("{'content': {'attributes': " + attributes + "}}");
        const ScopeStyle content = PageStyle::from(theme, false).of(TextScope::content);
        QTEST(content.text.height, "height");
        QTEST(content.text.letterSpacing, "letterSpacing");
        // Zero stands for no weight at all, which differs from the lightest one, 100.
        QTEST(content.text.weight.value_or(0), "weight");
        QTEST(content.indent, "indent");
        QCOMPARE(content.align, TextAlign::justify);
    }
    void speechStandsOut()
    {
        const PageStyle style = PageStyle::from(*ReaderThemeExt::basic(), false);
        // Asks only for a difference, so the colours of the basic theme may change as long as
        // speech can be told from the text.
        QVERIFY(style.talkColor != style.of(TextScope::content).text.color);
    }

    // The section's own colour, then that of the whole page; in the dark the dark ones of both come first.
    void colors_data()
    {
        QTest::addColumn<QByteArray>("json");
        QTest::addColumn<bool>("dark");
        QTest::addColumn<QColor>("color");
        // Gives one member without outer braces, so that rows can join several of them with
        // commas.
        const auto section = [](const char* name, const char* color) {
            return QByteArray("'") + name + "': {'attributes': {'color': '" + color + "'}}";
        };
        const QByteArray global = section("global", "#110000"), content = section("content", "#220000"),
                         darkGlobal = section("darkGlobal", "#330000"), darkContent = section("darkContent", "#440000");
        QTest::newRow("own") << "{" + global + "," + content + "}" << false << QColor("#220000");
        QTest::newRow("of the page") << "{" + global + "," + darkGlobal + "}" << false << QColor("#110000");
        // In the dark the order is darkContent, darkGlobal, content, global, so #330000 of the
        // page wins over the section's own #220000.
        QTest::newRow("dark page before light section") << "{" + content + "," + darkGlobal + "}" << true << QColor("#330000");
        QTest::newRow("own dark") << "{" + darkGlobal + "," + darkContent + "}" << true << QColor("#440000");
        QTest::newRow("no dark ones") << "{" + global + "}" << true << QColor("#110000");
        // A colour that can't be parsed must not turn into some other colour; the result has to
        // equal an invalid QColor.
        QTest::newRow("unreadable") << "{" + section("content", "nonsense") + "}" << false << QColor();
    }
    void colors()
    {
        QFETCH(QByteArray, json);
        QFETCH(bool, dark);
        const TextStyle style = ReaderThemeExt::getTextStyle(themeOf(json), "content", dark);
        QTEST(style.color.value_or(QColor()), "color");
    }

    void columns_data()
    {
        QTest::addColumn<QByteArray>("global");
        QTest::addColumn<double>("width");
        QTest::addColumn<int>("columns");
        QTest::addColumn<double>("columnWidth");
        // The limit itself still belongs to one column: at 1200 there is one, at 1201 there are
        // two.
        QTest::newRow("at the limit") << QByteArray("{}") << 1200.0 << 1 << 1200.0;
        // 16 are left free between two columns: (1201 - 16) / 2 = 592.5.
        QTest::newRow("above it") << QByteArray("{}") << 1201.0 << 2 << 592.5;
        // With autoColumn off the limit isn't asked, so 1000 is split as well: (1000 - 16) / 2 =
        // 492.
        QTest::newRow("chosen") << QByteArray("{'autoColumn': false, 'columns': 2}") << 1000.0 << 2 << 492.0;
        // Zero columns are raised to one, which would otherwise leave the width to be divided by
        // nothing.
        QTest::newRow("none") << QByteArray("{'autoColumn': false, 'columns': 0}") << 2000.0 << 1 << 2000.0;
    }
    void columns()
    {
        QFETCH(QByteArray, global);
        QFETCH(double, width);
        const PageStyle style = PageStyle::from(themeOf("{'global': {'attributes': " + global + "}}"), false);
        QTEST(style.columns({width, 600}), "columns");
        QTEST(style.columnSize({width, 600}).width(), "columnWidth");
    }

    // Both steps go by the size of content and give the result to all four sections, within 6 and
    // 100. From 99, two steps up stop at 100, also for the title, which began at 28.
    void fontSteps()
    {
        ReaderTheme theme = themeOf("{'content': {'attributes': {'fontSize': 99}}}");
        ReaderThemeExt::plusFont(theme);
        ReaderThemeExt::plusFont(theme);
        for (const char* section : {"global", "title", "subTitle", "content"})
            QCOMPARE(theme.attribute(section, "fontSize"), Json(100));
        // The title still has 100 here. That it ends at 6 shows that only the size of content
        // counts.
        theme.setAttribute("content", "fontSize", Json(7));
        ReaderThemeExt::minusFont(theme);
        ReaderThemeExt::minusFont(theme);
        QCOMPARE(theme.attribute("title", "fontSize"), Json(6));
    }

    void presetsComeBack()
    {
        const auto theme = ReaderThemeExt::preset("default");
        const auto copy = ReaderThemeExt::copy(*theme);
        // Changes the theme after it was copied; the copy must keep its colour, so the two can't
        // share their values.
        theme->setAttribute("global", "backgroundColor", Json("#000000"));
        QCOMPARE(copy->text("global", "backgroundColor"), "#E5DBC6");
        QCOMPARE(copy->displayName(), "默认_copy");
        // Resetting a copy must leave it its own name, while the preset gets back the colour it
        // came with.
        ReaderThemeExt::reset(*copy);
        ReaderThemeExt::reset(*theme);
        QCOMPARE(theme->text("global", "backgroundColor"), "#E5DBC6");
        QCOMPARE(copy->text("name"), "默认_copy");
    }

    // Presets first, then the files by their ids. Files that can't be read are left out, and no id leads out of the folder.
    void files()
    {
        // A file with the id of a preset takes the preset's place in the list instead of standing
        // beside it.
        write("default.json", "{'id': 'default', 'global': {'attributes': {'backgroundColor': '#123456'}}}");
        write("x.json", "{'id': 'white', 'name': 'first'}");
        // Of two files with the same id the first by file name counts, so x.json wins over y.json.
        write("y.json", "{'id': 'white', 'name': 'second'}");
        write("B.JSON", "{'id': 'b'}");
        // Only the plain "a" may be left of this id. It also has to come before "b", although
        // B.JSON sorts before a.json when case counts.
        write("a.json", "{'id': '../../a'}");
        write("text.txt", "{'id': 'text'}");
        write("broken.json", "{");
        write("list.json", "[]");
        // One section that isn't an object is enough to leave out the whole file.
        write("section.json", "{'id': 'section', 'global': 3}");

        Reader3rdLogic reader;
        await(reader.theme.loadThemes());
        QStringList ids;
        for (const ReaderThemePtr& theme : reader.theme.themes())
            ids.append(theme->id());
        QCOMPARE(ids, QStringList({"default", "white", "eye", "night", "a", "b"}));
        QCOMPARE(reader.theme.themes()[0]->text("global", "backgroundColor"), "#123456");
        QCOMPARE(reader.theme.themes()[1]->text("name"), "first");
        // With no theme preferred, the first of the list becomes the current one; QTRY keeps
        // events running until it has.
        QTRY_COMPARE(reader.theme.current(), reader.theme.themes()[0]);
    }

    void choice_data()
    {
        QTest::addColumn<bool>("themed");
        QTest::addColumn<QString>("preferred");
        QTest::addColumn<QString>("ofBook");
        QTest::addColumn<QString>("id");
        QTest::newRow("preferred") << true << "eye" << "" << "eye";
        QTest::newRow("the book's own") << true << "eye" << "night" << "night";
        // When the book's theme can't be found, the default is used and not the preferred one.
        QTest::newRow("the book's own is gone") << true << "eye" << "123" << "default";
        QTest::newRow("basic reader") << false << "eye" << "night" << "basic";
    }
    void choice()
    {
        QFETCH(bool, themed);
        QFETCH(QString, preferred);
        QFETCH(QString, ofBook);
        // The preferences and the theme of the book have to be in place before loadThemes(), as
        // the choice is made from them.
        PrefsReadControl::reader3rd.set(themed);
        PrefsReadLayout::theme.set(preferred);
        Reader3rdLogic reader;
        reader.book()->theme = ofBook;
        await(reader.theme.loadThemes());
        QFETCH(QString, id);
        QTRY_COMPARE(reader.theme.current()->id(), id);
    }

    // With a theme of its own, a book changes that one.
    void changing()
    {
        Reader3rdLogic reader;
        await(reader.theme.loadThemes());
        // The book has no theme of its own yet, so the change goes to the preference, for all
        // books.
        reader.theme.changeTheme(ReaderThemeExt::preset("eye"));
        QCOMPARE(PrefsReadLayout::theme(), "eye");
        QTRY_COMPARE(reader.theme.current()->id(), "eye");
        reader.theme.setExclusiveTheme();
        reader.theme.changeTheme(ReaderThemeExt::preset("night"));
        QTRY_COMPARE(reader.theme.current()->id(), "night");
        QCOMPARE(PrefsReadLayout::theme(), "eye");
        // The same call switches back: the book lets go of "night" and follows the untouched
        // preference again.
        reader.theme.setExclusiveTheme();
        QTRY_COMPARE(reader.theme.current()->id(), "eye");
    }

    // Values of wrong kinds must not keep the book from opening.
    void oddValues()
    {
        write("odd.json", "{'id': 'odd', 'content': {'attributes': {'fontSize': 'large', 'color': 3, 'textIndent': [1]}}}");
        PrefsReadLayout::theme.set("odd");
        Reader3rdLogic reader;
        await(reader.theme.loadThemes());
        QVERIFY(reader.theme.isReady());
        QCOMPARE(reader.theme.current()->id(), "odd");
        // The default of 20 is filled in only where the size is missing. Here one is present but
        // is no number, so the style falls back to 16.
        QCOMPARE(reader.theme.pageStyle().of(TextScope::content).text.fontSize, 16);
    }

    // Many edits are one write, with everything in its place that the program doesn't know.
    void saving()
    {
        // The order of z and a and the 1.0 are there to be lost: sorting the keys or writing the
        // number anew would change these bytes.
        write("own.json", "{'id':'own','later':{'z':1.0,'a':1}}");
        const QByteArray text = read("own.json");
        PrefsReadLayout::theme.set("own");
        Reader3rdLogic reader;
        await(reader.theme.loadThemes());
        for (int size = 10; size < 15; ++size) {
            reader.theme.current()->setAttribute("content", "fontSize", Json(size));
            reader.theme.saveTheme(reader.theme.current());
        }
        // saveTheme() only notes that there is something to write. No events have run since the
        // loop, so the file must still be the old one.
        QCOMPARE(read("own.json"), text);
        QTRY_VERIFY(read("own.json") != text);
        // Without its closing brace the old text has to be the beginning of the new one, so
        // additions come after what was there.
        QVERIFY(read("own.json").startsWith(text.chopped(1)));
        // The sizes were 10 to 14, and the one write must hold the last of them.
        QCOMPARE(ReaderTheme(*parseJson(read("own.json"))).number("content", "fontSize"), 14);
        QVERIFY(reader.theme.takeRepaginateDue());

        PrefsReadControl::reader3rd.set(false);
        // The basic theme gets no file, even when it is handed over for saving.
        reader.theme.saveTheme(ReaderThemeExt::basic());
        reader.theme.saveAll();
        QVERIFY(read("basic.json").isEmpty());
    }
};

// The class with Q_OBJECT stands in a source file, so its moc file has to be included here as
// well.
QTEST_MAIN(ThemeTest)
#include "theme_test.moc"
