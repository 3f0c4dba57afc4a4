/*
 * Packs a theme with its font and picture into one file, unpacks it into folders where names are
 * already taken, and checks what is there afterwards. The slots work on real folders, which
 * initTestCase() prepares. The steps of travels() build on each other: what was packed is then
 * overwritten or removed, so that unpacking has to deal with it.
 */
#include "base/task.h"
#include "books/import/theme_file.h"
#include "settings/folder.h"

#include <QDir>
#include <QTest>

using namespace reader;

namespace {

void write(const Folder& folder, const QString& name, const QByteArray& content)
{
    QFile file(folder.filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(content);
}

QByteArray read(const Folder& folder, const QString& name)
{
    QFile file(folder.filePath(name));
    // A missing file reads as empty, so a comparison with its content fails instead of stopping
    // the run.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QStringList namesIn(const Folder& folder) { return QDir(folder.directory()).entryList(QDir::Files, QDir::Name); }

}

class ThemeFileTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { FsEntities::initDirs(); }

    // To another's folders, where other files have the same names, and back again.
    void travels()
    {
        // kai has no file here and ../secret.ttf points out of the font folder, so Song.ttf is the
        // one font counted below. later must come through down to its spelling as 1.0.
        const Json theme = *parseJson(QByteArray(R"({"id": "t", "later": 1.0,
            "global": {"attributes": {"fontFamily": "Song.ttf", "backgroundImage": "1.jpg"}},
            "title": {"attributes": {"fontFamily": "kai"}}, "content": {"attributes": {"fontFamily": "../secret.ttf"}},
            "darkGlobal": {"attributes": {"backgroundImage": "dark.jpg"}}})"));
        write(Folder::font(), "Song.ttf", "a font");
        write(Folder::image(), "1.jpg", "a picture");
        write(Folder::image(), "dark.jpg", "another");
        const QString file = packTheme(theme, u"t"_qs);

        write(Folder::image(), "1.jpg", "the user's own");
        QFile::remove(Folder::image().filePath("dark.jpg"));
        for (int times = 0; times < 2; ++times) {
            const ThemeParts in = unpackTheme(file);
            QCOMPARE(in.themes, 1);
            QCOMPARE(in.fonts, 1);
            QCOMPARE(in.pictures, 1);
            QCOMPARE(read(Folder::image(), "1.jpg"), "the user's own");
            QCOMPARE(namesIn(Folder::font()), QStringList("Song.ttf"));
            const Json came = *parseJson(read(Folder::theme(), "t.json"));
            // The name 1.jpg is taken by other content, so the packed picture arrives as 1_1.jpg
            // and the theme is made to refer to that. The second round finds equal content there
            // and uses it again.
            const QString picture = textOf(came["global"]["attributes"]["backgroundImage"]).value();
            QCOMPARE(read(Folder::image(), picture), "a picture");
            QCOMPARE(textOf(came["global"]["attributes"]["fontFamily"]), u"Song.ttf"_qs);
            QCOMPARE(came["later"].dump(), "1.0");
            // The same file again adds nothing.
            QCOMPARE(namesIn(Folder::image()), QStringList({"1.jpg", "1_1.jpg"}));
            QCOMPARE(namesIn(Folder::theme()), QStringList("t.json"));
        }

        // The user has changed it since.
        const QByteArray own = R"({"id": "t", "later": 2.0})";
        write(Folder::theme(), "t.json", own);
        for (int times = 0; times < 2; ++times) {
            unpackTheme(file);
            QCOMPARE(read(Folder::theme(), "t.json"), own);
            // The changed t.json stays, and the packed theme settles beside it as t_1, in file
            // name and id. The second round finds it there, so no t_2 is made.
            QCOMPARE(namesIn(Folder::theme()), QStringList({"t.json", "t_1.json"}));
            QCOMPARE(textOf((*parseJson(read(Folder::theme(), "t_1.json")))["id"]), "t_1");
        }
    }

    void damaged()
    {
        write(Folder::temp(), "broken.theme", "no archive");
        QVERIFY_THROWS_EXCEPTION(Error, unpackTheme(Folder::temp().filePath("broken.theme")));
    }
};

QTEST_MAIN(ThemeFileTest)
#include "theme_file_test.moc"
