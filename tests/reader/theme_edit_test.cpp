// Themes that are edited, copied and deleted, and their files.
#include "base/get_ext.h"
#include "books/import/file_import.h"
#include "reader/reader3rd_logic.h"
#include "reader/theme/theme_files.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_theme.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "support/fake_screen.h"
#include "support/outcome.h"
#include "ui/window/last_tasks.h"

#include <QDir>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>

using namespace reader;

namespace {

// Checks that reader themes which are edited, copied, deleted or shared end up right in three
// places: on the reader, in the preferences and in the theme folder. Each test starts with an
// empty folder and a new reader on the white theme, while the fake screen, which answers questions
// and collects messages, is shared by all. Changes reach the theme object at once but the files
// later, so tests await a flush before they look into the folder. Theme files are written here
// with single quotes that become double ones, so no value in them can hold an apostrophe.
void write(const QString& name, QByteArray text)
{
    QFile file(Folder::theme().filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(text.replace('\'', '"'));
}

// Gives 0 if the file is valid but holds no font size, and -1 if it can't be opened or parsed, so
// a failed check tells which it was.
double sizeIn(const QString& name)
{
    QFile file(Folder::theme().filePath(name));
    const auto json = file.open(QIODevice::ReadOnly) ? parseJson(file.readAll()) : std::nullopt;
    return json ? ReaderTheme(*json).number(u"content"_qs, "fontSize").value_or(0) : -1;
}

// Sorted by name, so that it can be compared with a literal list; folders are left out.
QStringList files() { return QDir(Folder::theme().directory()).entryList(QDir::Files, QDir::Name); }

// Changes the shared theme object directly and then hands it over for saving; the file has the new
// size only after a flush.
void setSize(Read3rdTheme& themes, const ReaderThemePtr& theme, int size)
{
    theme->setAttribute(u"content"_qs, u"fontSize"_qs, Json(size));
    themes.saveTheme(theme);
}

}

class ThemeEditTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        FsEntities::initDirs();
        await(Prefs::setup());
        // The locale is a preference itself, so the preferences must have been set up before.
        Trans::setLocale(PrefsSystem::locale());
    }
    void init()
    {
        m_screen.answer = 1;
        // Writes that the former test left waiting have to be done before the folder is emptied,
        // or they would put their files into this test's folder.
        await(ThemeFiles::shared().flush());
        QDir(Folder::theme().directory()).removeRecursively();
        // Opening a file for writing doesn't create its folder.
        QDir().mkpath(Folder::theme().directory());
        // grounds() and suggestion() switch this off, and it has to be on again before the reader
        // is made.
        PrefsReadControl::reader3rd.set(true);
        PrefsReadLayout::theme.set(u"white"_qs);
        PrefsSystem::themeMode.set(ThemeMode::light);
        m_reader = std::make_unique<Reader3rdLogic>();
        await(m_reader->theme.loadThemes());
        QTRY_COMPARE(current(), u"white"_qs);
    }
    void cleanup() { m_reader.reset(); }

    // What is edited is drawn, but isn't what the user chose.
    void editing()
    {
        // With this on, the app's seed colour follows the reader's theme, so the check below shows
        // that a theme which is only being edited doesn't count.
        PrefsSystem::followReaderTheme.set(true);
        const Color seed = PrefsSystem::lightSeedColor();
        themes().editTheme(u"eye"_qs);
        QTRY_COMPARE(current(), u"eye"_qs);
        QCOMPARE(chosen(), u"white"_qs);
        QCOMPARE(PrefsSystem::lightSeedColor(), seed);
        // Light and dark change, and the editor goes on.
        themes().setTheme();
        // Nothing is expected to happen, so there is no condition to wait for: the time just lets
        // a wrong change come through.
        QTest::qWait(50);
        QCOMPARE(current(), u"eye"_qs);
        // A second reader, made while the first is editing, starts with the chosen theme.
        QCOMPARE(Reader3rdLogic().theme.current()->id(), u"white"_qs);
        // Leaving the editor for another panel ends the editing and draws the chosen theme again.
        m_reader->panel.show(Read3rdPanel::Menu);
        QTRY_COMPARE(current(), u"white"_qs);
        PrefsSystem::followReaderTheme.set(false);

        // The chosen one can be chosen too.
        themes().editTheme(u"eye"_qs);
        QTRY_COMPARE(current(), u"eye"_qs);
        // White is still the chosen theme while eye is drawn, so choosing it must not be passed
        // over as no change.
        themes().changeTheme(u"white"_qs);
        QTRY_COMPARE(current(), u"white"_qs);
    }

    void copies()
    {
        // From there the open editor leads back, and the newest copy is still edited.
        m_reader->panel.show(Read3rdPanel::ThemeList);
        themes().addTheme();
        themes().addTheme();
        // The four built-in themes take places 0 to 3, so the copies are at 4 and 5. They need
        // different ids although they are made right after each other.
        const QString first = themes().themes()[4]->id(), second = themes().themes()[5]->id();
        QVERIFY(first != second);
        QTRY_COMPARE(current(), second);
        // This copy was only being edited, so its removal leads back to white; the first copy is
        // then really chosen, and its removal leads to the default theme.
        themes().removeTheme(second);
        QTRY_COMPARE(current(), u"white"_qs);
        QCOMPARE(PrefsReadLayout::theme(), u"white"_qs);
        themes().changeTheme(first);
        QTRY_COMPARE(current(), first);
        themes().removeTheme(first);
        QTRY_COMPARE(current(), u"default"_qs);
        await(ThemeFiles::shared().flush());
        // Both copies were removed again, so after the flush neither may have left a file.
        QCOMPARE(files(), QStringList());
    }

    // What was made or changed in the panels stays when they close; what was only looked at doesn't.
    void editedThemesStay()
    {
        m_reader->panel.show(Read3rdPanel::Layout);
        themes().editTheme(u"white"_qs);
        // The copy goes to the end of the list and is opened in the editor, so the next change is
        // made to it and not to white.
        m_reader->themeEditor.copy();
        const ReaderThemePtr copy = themes().themes().last();
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::ThemeEdit);
        QTRY_COMPARE(themes().current(), copy);
        m_reader->themeEditor.set(u"content"_qs, u"fontSize"_qs, 31);
        QCOMPARE(copy->number(u"content"_qs, "fontSize"), 31);
        m_reader->panel.home();
        QCOMPARE(PrefsReadLayout::theme(), copy->id());
        QTRY_COMPARE(themes().current(), copy);

        // Eye is opened but not changed, so closing the panels brings back the copy.
        themes().editTheme(u"eye"_qs);
        QTRY_COMPARE(current(), u"eye"_qs);
        m_reader->panel.home();
        QTRY_COMPARE(themes().current(), copy);
        // One that is deleted again leaves the former one.
        themes().addTheme();
        QTRY_COMPARE(themes().current(), themes().themes().last());
        // The question before deleting is answered with no first, which has to leave the theme in
        // place, then with yes.
        m_screen.answer = 0;
        m_reader->themeEditor.remove();
        QCOMPARE(themes().current(), themes().themes().last());
        m_screen.answer = 1;
        m_reader->themeEditor.remove();
        m_reader->panel.home();
        QTRY_COMPARE(themes().current(), copy);
        QCOMPARE(PrefsReadLayout::theme(), copy->id());

        // Of several the last one, be it the one in use.
        for (const bool isChanged : {true, false}) {
            m_reader->panel.show(Read3rdPanel::ThemeList);
            themes().addTheme();
            const ReaderThemePtr added = themes().themes().last();
            QTRY_COMPARE(themes().current(), added);
            themes().editTheme(copy);
            QTRY_COMPARE(themes().current(), copy);
            // Added is made first, then copy is opened. If copy is changed too, it is the last one
            // touched and stays; if it is only looked at, added stays.
            if (isChanged)
                m_reader->themeEditor.plusFont();
            m_reader->panel.home();
            QTRY_COMPARE(themes().current(), isChanged ? copy : added);
            QCOMPARE(PrefsReadLayout::theme(), themes().current()->id());
        }
    }

    // Files keep their names, whatever theme they hold; a deleted theme is in none of them.
    void filesOfATheme()
    {
        // Two files hold the same id and make one theme, and a file without an id lends its name.
        // With the four built-in ones that makes 7: nameless at 4, other at 5, own at 6.
        write("any.json", "{'id': 'own'}");
        write("later.json", "{'id': 'own'}");
        write("nameless.json", "{}");
        write("new.json", "{'id': 'other'}");
        await(themes().loadThemes());
        const ReaderThemePtr own = themes().themes()[6], nameless = themes().themes()[4];
        QCOMPARE(own->id(), u"own"_qs);
        QCOMPARE(nameless->id(), u"nameless"_qs);
        QCOMPARE(themes().themes().size(), 7);
        setSize(themes(), own, 31);
        setSize(themes(), nameless, 32);
        // The name new.json is taken by the theme with the id other, so this one has to go to
        // new_1.json.
        const auto added = ReaderThemeExt::factory(u"new"_qs, u"new"_qs);
        setSize(themes(), added, 33);
        await(ThemeFiles::shared().flush());
        QCOMPARE(files(), QStringList({"any.json", "later.json", "nameless.json", "new.json", "new_1.json"}));
        QCOMPARE(sizeIn("any.json"), 31);
        QCOMPARE(sizeIn("nameless.json"), 32);
        QCOMPARE(sizeIn("new_1.json"), 33);
        // Both files with this id must go; if later.json stayed, the theme would be back at the
        // next loading.
        themes().removeTheme(own);
        await(ThemeFiles::shared().flush());
        QCOMPARE(files(), QStringList({"nameless.json", "new.json", "new_1.json"}));
    }

    // The program ends just after a change, or a theme is deleted then.
    void lastChanges()
    {
        const ReaderThemePtr theme = themes().themes()[0];
        setSize(themes(), theme, 41);
        // Runs what is still to be done at the program's end, in place of a flush, so the change
        // has to be in the file without any further wait.
        await(LastTasks::run());
        QCOMPARE(sizeIn("default.json"), 41);
        themes().addTheme();
        themes().removeTheme(themes().themes()[4]);
        // What is read next has the newest state.
        setSize(themes(), theme, 42);
        // The file still holds 41 at this moment or is just being written, yet the loaded theme
        // must have 42.
        await(themes().loadThemes());
        QCOMPARE(themes().themes()[0]->number(u"content"_qs, "fontSize"), 42);
        // Gives a delayed write time to happen; the theme that was added and removed must not turn
        // up as a file after all.
        QTest::qWait(1200);
        QCOMPARE(files(), QStringList("default.json"));
    }

    void aThemeThatCantBeWritten()
    {
        // A folder that isn't empty takes the place of the file, so it can be neither written nor
        // replaced. init() of the next test clears it away.
        QDir().mkpath(Folder::theme().filePath(u"default.json/full"_qs));
        setSize(themes(), themes().themes()[0], 41);
        await(ThemeFiles::shared().flush());
        QTRY_COMPARE(m_screen.toasts.size(), 1);
    }

    // As panels write them, and as the file keeps them.
    void attributes_data()
    {
        QTest::addColumn<QString>("section");
        QTest::addColumn<QString>("key");
        QTest::addColumn<QVariant>("value");
        // The value as JSON text, which is why strings carry their own quotes here.
        QTest::addColumn<QString>("stored");
        const auto row = [](const char* section, const char* key, const QVariant& value, const char* stored) {
            QTest::addRow("%s %s", section, key) << QString(section) << QString(key) << value << QString(stored);
        };
        // A whole number is stored without a fraction, even if a slider gives it as a double.
        row("content", "fontSize", 20.0, "20");
        row("content", "letterSpacing", 0.5, "0.5");
        row("global", "autoColumn", false, "false");
        row("title", "textAlign", "left", "\"left\"");
        // Colours are stored with the alpha value first: opaque red is FF, FF, 00, 00.
        row("title", "color", QColor(255, 0, 0), "\"#FFFF0000\"");
        row("content", "color", {}, "null");
        // Nothing would be filled in again at the next start.
        row("darkGlobal", "color", {}, "\"\"");
        row("talk", "fontFamily", {}, "\"\"");
        row("darkTalk", "color", QColor(255, 0, 0), "\"#FFFF0000\"");
    }
    void attributes()
    {
        QFETCH(QString, section);
        QFETCH(QString, key);
        QFETCH(QVariant, value);
        m_reader->themeEditor.set(section, key, value);
        // Asks for the current theme at each call, so the second check reads the one that was
        // loaded from the file and not the object edited before.
        const auto stored
            = [&] { return QString::fromStdString(themes().current()->attribute(section, key.toLatin1().constData()).dump()); };
        QTEST(stored(), "stored");
        // Nobody would see it otherwise.
        QCOMPARE(PrefsReadLayout::highlightTalk(), section == u"darkTalk");
        // init() doesn't reset this, and the next row expects it to be off unless a talk colour is
        // set.
        PrefsReadLayout::highlightTalk.set(false);
        await(ThemeFiles::shared().flush());
        await(themes().loadThemes());
        QTRY_COMPARE(current(), u"white"_qs);
        QTEST(stored(), "stored");
    }

    void panels()
    {
        ThemeEditor& editor = m_reader->themeEditor;
        editor.edit(u"darkSubTitle"_qs, u"color"_qs);
        // The section's name is taken apart: darkSubTitle gives the words for dark and for the
        // subtitle, followed by the attribute.
        QCOMPARE(editor.title(),
            QStringList(
                {"[", Trans::tr("theme_edit_dark"), "-", Trans::tr("theme_edit_subTitle"), "] ", Trans::tr("theme_attr_color")})
                .join(QString()));
        editor.edit(u"content"_qs, u"fontFamily"_qs);
        // This font doesn't exist; its failure may come after the next choice and must not undo
        // it.
        editor.choose(u"gone.ttf"_qs);
        // Slow or missing, the font chosen last counts.
        editor.choose(u"kai"_qs);
        QTest::qWait(50);
        QCOMPARE(editor.value(), u"kai"_qs);
        // Choosing the font that is already set takes it away again.
        editor.choose(u"kai"_qs);
        QTRY_VERIFY(!editor.value().isValid());
        for (const QString& section : ReaderThemeExt::sections()) {
            for (const bool look : {false, true}) {
                // A label that still starts with this prefix is a key for which no translation was
                // found.
                for (const QVariant& row : ThemeEditor::rows(section, look))
                    QVERIFY2(!row.toMap()["label"].toString().startsWith(u"theme_"), qPrintable(section));
            }
        }
        QCOMPARE(ThemeEditor::rows(u"content"_qs, false).size(), 10);
        QCOMPARE(ThemeEditor::rows(u"darkContent"_qs, true).size(), 2);
    }

    // It belongs to the theme that it was chosen for, whichever is drawn when it has loaded.
    void slowFont()
    {
        QDir().mkpath(Folder::font().directory());
        QFile::copy(u"/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf"_qs, Folder::font().filePath(u"slow.ttf"_qs));
        // Kept, so that it can still be asked once another theme is drawn.
        const ReaderThemePtr white = themes().current();
        m_reader->themeEditor.edit(u"content"_qs, u"fontFamily"_qs);
        m_reader->themeEditor.choose(u"slow.ttf"_qs);
        // Changes the theme while the font is still loading. The font must then arrive in white,
        // and eye must stay without one.
        themes().changeTheme(u"eye"_qs);
        QCOMPARE(current(), u"eye"_qs);
        QTRY_COMPARE(white->text(u"content"_qs, "fontFamily"), u"slow.ttf"_qs);
        QCOMPARE(themes().current()->text(u"content"_qs, "fontFamily"), QString());
    }

    // What was shared comes in as a new theme beside the old one.
    void sharing()
    {
        QTemporaryDir folder;
        // The fake screen saves what is shared here, in place of asking for a file.
        m_screen.target = folder.filePath(u"mine.theme"_qs);
        await(Read3rdTheme::shareTheme(themes().themes()[0]));
        QVERIFY(QFile::exists(m_screen.target));
        await(FileImport::dealFiles({m_screen.target}, false, false));
        await(themes().loadThemes());
        // Four built-in themes and the imported one, which gets an id of its own, so it doesn't
        // replace the default theme it was made from.
        QCOMPARE(themes().themes().size(), 5);
        const ReaderTheme& theme = *themes().themes()[4];
        QVERIFY(theme.id().startsWith(u"theme-2"));
        QCOMPARE(theme.displayName(), theme.id());
        QVERIFY(!theme.isPinned());
        // The colour shows that the content came along, not just a new empty theme.
        QCOMPARE(theme.text(u"global"_qs, "backgroundColor"), u"#E5DBC6"_qs);
    }

    // Tiles show what a press gives, and a colour is seen once it is chosen.
    void grounds()
    {
        // Place 1 is the white theme, the one in use, so what the editor sets has to show on its
        // tile.
        const auto look = [this](const char* key) { return themes().tiles()[1].toMap()[key]; };
        QVERIFY(QImage(4, 4, QImage::Format_RGB32).save(Folder::image().filePath("a.png")));
        m_reader->themeEditor.set(u"firstContent"_qs, u"backgroundImage"_qs, u"a.png"_qs);
        m_reader->themeEditor.set(u"global"_qs, u"backgroundImage"_qs, u"a.png"_qs);
        QVERIFY(look("picture").toString().endsWith(u"a.png"));
        // Set before a light colour is chosen: that choice may remove only the light picture, and
        // this one must still be there in dark mode.
        m_reader->themeEditor.set(u"darkGlobal"_qs, u"backgroundImage"_qs, u"a.png"_qs);
        // The colour that was there before the picture, too.
        m_reader->themeEditor.set(u"global"_qs, u"backgroundColor"_qs, look("backgroundColor"));
        // A picture would cover the colour, so choosing one removes it, even if the colour itself
        // is the same as before.
        QCOMPARE(look("picture"), QString());
        m_reader->themeEditor.set(u"global"_qs, u"backgroundColor"_qs, QColor("#336699"));
        QCOMPARE(look("backgroundColor"), QColor("#336699"));
        // The first page has its own picture from firstContent, which stays when the one of the
        // global section goes.
        QVERIFY(m_reader->frame.decorationOf(false, 0).image.endsWith(u"a.png"));

        GetExt::setThemeMode(ThemeMode::dark);
        // Sets the mode back even if a check below fails and returns early.
        const auto light = qScopeGuard([] { GetExt::setThemeMode(ThemeMode::light); });
        themes().setTheme();
        QTRY_VERIFY(themes().isDark());
        QVERIFY(look("picture").toString().endsWith(u"a.png"));
        // Compared with page 1, as page 0 can have a ground of its own.
        QCOMPARE(look("backgroundColor"), m_reader->frame.decorationOf(false, 1).color);
        QCOMPARE(look("color"), m_reader->theme.textColor());

        PrefsReadControl::reader3rd.set(false);
        for (const auto* picture : {&PrefsReadTheme::lightBackgroundImage, &PrefsReadTheme::darkBackgroundImage})
            picture->set(u"a.png"_qs);
        // Dark mode is on, so choosing a theme in the basic reader clears the dark picture only.
        themes().changeTheme(u"1"_qs);
        QCOMPARE(PrefsReadTheme::darkBackgroundImage(), QString());
        QCOMPARE(PrefsReadTheme::lightBackgroundImage(), u"a.png"_qs);
        // Setting the colour to its own value must still remove the picture, so the setter can't
        // skip equal values.
        PrefsReadTheme::lightBackgroundColor.set(PrefsReadTheme::lightBackgroundColor());
        QCOMPARE(PrefsReadTheme::lightBackgroundImage(), QString());
    }

    // Once a month, as long as the basic reader is used.
    void suggestion()
    {
        PrefsReadControl::reader3rd.set(false);
        m_screen.answer = 0;
        m_screen.questions.clear();
        // 2,592,000,000 ms are 30 days, so the question is just due. The first call asks it and
        // the second must not, which makes one question.
        PrefsReadControl::reader3rdCheck.set(QDateTime::currentMSecsSinceEpoch() - 2'592'000'000);
        await(themes().checkReader3rd());
        await(themes().checkReader3rd());
        QCOMPARE(m_screen.questions.size(), 1);
        QVERIFY(!PrefsReadControl::reader3rd());
        m_screen.answer = 1;
        // Zero lies far more than a month back, so the question is due again, and yes switches the
        // reader over.
        PrefsReadControl::reader3rdCheck.set(0);
        await(themes().checkReader3rd());
        QVERIFY(PrefsReadControl::reader3rd());
    }

private:
    Read3rdTheme& themes() { return m_reader->theme; }
    // The theme that is drawn, which during editing differs from the chosen one.
    QString current() { return themes().current()->id(); }
    // As the tiles mark it.
    QString chosen()
    {
        for (const QVariant& tile : themes().tiles()) {
            if (tile.toMap()["chosen"].toBool())
                return tile.toMap()["id"].toString();
        }
        // Empty if no tile is marked, so a comparison with an id fails.
        return {};
    }

    // Shared by all tests: init() resets only the answer, so a test that counts questions clears
    // them first.
    FakeScreen& m_screen = FakeScreen::install();
    std::unique_ptr<Reader3rdLogic> m_reader;
};

QTEST_MAIN(ThemeEditTest)
#include "theme_edit_test.moc"
