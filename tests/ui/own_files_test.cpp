/*
 * Checks how lists of the user's own files follow their folder, ask before deleting, and show font
 * names drawn in their fonts. Lists of one kind keep in step through the shared folder and events
 * on the bus, not by knowing each other. The questions and messages end up in a FakeScreen, whose
 * answer must be set before the call that asks.
 */
#include "base/events.h"
#include "settings/folder.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"
#include "support/fake_screen.h"
#include "ui/files/own_files.h"
#include "view_window.h"

#include <QFontDatabase>

using namespace reader;

namespace {

// samples() copies this file, so that test needs the font to be installed on the machine.
const QString kSong = QStringLiteral("/usr/share/fonts/opentype/noto/NotoSerifCJK-Regular.ttc");

// The content is no real font, which suffices where names alone count and serves as a broken font
// elsewhere. QVERIFY returns from the function it stands in, so this one has to be void.
void write(const Folder& folder, const QString& name)
{
    QFile file(folder.filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("no font");
}

}

class OwnFilesTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { m_window = std::make_unique<ViewWindow>(); }
    void cleanupTestCase() { m_window.reset(); }

    void followsTheFolder()
    {
        FakeScreen& screen = FakeScreen::install();
        write(Folder::font(), u"a.ttf"_qs);
        write(Folder::font(), u"notes.txt"_qs);
        OwnFiles fonts, others;
        fonts.setKind(u"font"_qs);
        others.setKind(u"font"_qs);
        // The text file is left out by its ending. The later "b.OTF" counts, so capitals make no
        // difference.
        QTRY_COMPARE(fonts.names(), QStringList("a.ttf"));
        write(Folder::font(), u"b.OTF"_qs);
        // Nothing was imported through the lists themselves; the event is what makes them read the
        // folder again.
        Event::bus().fire(FileEvent {{}, ImportType::font});
        QTRY_COMPARE(fonts.names().size(), 2);

        // With 0 the question is asked and the file stays; with 1 it goes. The second list then
        // follows without having been told by the test.
        screen.answer = 0;
        fonts.remove(u"a.ttf"_qs);
        QCOMPARE(screen.questions.size(), 1);
        screen.answer = 1;
        fonts.remove(u"a.ttf"_qs);
        QTRY_COMPARE(others.names(), QStringList("b.OTF"));
        QVERIFY(!Folder::font().existsSync(u"a.ttf"_qs));

        // What can't be deleted stays, and is told.
        QDir().mkpath(Folder::font().filePath(u"full.ttf/full"_qs));
        fonts.remove(u"full.ttf"_qs);
        QTRY_COMPARE(screen.toasts.size(), 1);
    }

    void picturesThatAreCovers()
    {
        FakeScreen& screen = FakeScreen::install();
        const auto book = std::make_shared<Book>(BookFields {.bookUrl = u"1"_qs, .customCoverUrl = u"a.jpg"_qs});
        await(Dbm::book().upsertAll({book}));
        await(Dbm::group().upsertAll(
            {std::make_shared<BookGroup>(BookGroupFields {.groupId = 1, .groupName = u"甲"_qs, .cover = u"a.jpg"_qs})}));
        // One book and one group use the picture, and both count.
        QCOMPARE(await(Dbm::book().countOfCover(u"a.jpg"_qs)), 2);
        OwnFiles pictures;
        pictures.setKind(u"image"_qs);
        // A picture in use brings the question that warns of covers, an unused one the plain
        // question. The two are expected in the order of the calls.
        pictures.remove(u"a.jpg"_qs);
        pictures.remove(u"b.jpg"_qs);
        QTRY_COMPARE(
            screen.questions, QStringList({"pref_personalise_backdrop_deleteCover", "pref_personalise_backdrop_delete"}));
    }

    // A name is drawn with its file, and Qt learns of no new font.
    void samples()
    {
        QVERIFY(QFile::copy(kSong, Folder::font().filePath(u"宋体.otf"_qs)));
        write(Folder::font(), u"broken.ttf"_qs);
        // Taken before anything is drawn and compared at the end, since loading a font into the
        // application would add its family.
        const auto families = QFontDatabase::families();
        QQuickItem* column = m_window->load("Column { FontSample { font: 'kai' } FontSample { font: '宋体.otf' } "
                                            "FontSample { font: 'broken.ttf' } }");
        QVERIFY(column);
        // Each sample has its text as the first child and its image as the last; status 1 is Ready
        // for an Image in Qt Quick.
        const auto imageOf = [&](int row) { return column->childItems()[row]->childItems().last(); };
        QTRY_COMPARE(imageOf(1)->property("status").toInt(), 1);
        QVERIFY(column->childItems()[1]->width() > 20);
        // The broken font ends its loading as well, but here the text child stays visible with the
        // name, less its ending.
        QTRY_COMPARE(imageOf(2)->property("status").toInt(), 1);
        QCOMPARE(column->childItems()[2]->childItems().first()->property("text").toString(), u"broken"_qs);
        QVERIFY(column->childItems()[2]->childItems().first()->isVisible());
        QCOMPARE(QFontDatabase::families(), families);
    }

private:
    // Made in initTestCase and not with the test object; samples() is the one test that draws in
    // it.
    std::unique_ptr<ViewWindow> m_window;
};

QTEST_MAIN(OwnFilesTest)
#include "own_files_test.moc"
