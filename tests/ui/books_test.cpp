/*
 * Checks covers, placeholders and tiles of books from the request to the pixel: a TestSite serves
 * a picture, a piece of QML is loaded into a window, and the test reads its properties or grabs
 * what is drawn. Other tests ask the classes behind the views directly. All of them share one
 * window, the database, the preferences and the navigator, so a test sets what it depends on and
 * some put it back. Each site has a port of its own, which keeps pictures of earlier tests from
 * being taken for its own.
 */
#include "model/book_group.h"
#include "script/js_engine.h"
#include "settings/prefs_other.h"
#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "support/outcome.h"
#include "support/test_site.h"
#include "ui/books/book_face.h"
#include "ui/books/group_face.h"
#include "ui/navigation/navigator.h"
#include "ui/pictures/net_picture.h"
#include "ui/pictures/picture_cache.h"
#include "ui/pictures/pictures.h"
#include "view_window.h"

#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QImageReader>
#include <QSignalSpy>

#include <sys/resource.h>

using namespace reader;

namespace {

// One colour all over, so that a single pixel tells whether the picture is shown, however it was
// scaled or cut. The tests look at (30, 46), the middle of a view of 60 by 92.
QByteArray png(QColor color)
{
    QImage image(300, 400, QImage::Format_RGB32);
    image.fill(color);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    image.save(&buffer, "PNG");
    return bytes;
}

// A failed check returns from this function only, and the calling test goes on. The file is
// closed, and so written out, when the function ends.
void write(const QString& path, const QByteArray& bytes)
{
    QFile file(path);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(bytes);
}

// Lets a test name only the fields it needs. The names must come in the order in which BookFields
// declares them.
BookPtr book(BookFields fields) { return std::make_shared<Book>(std::move(fields)); }

}

class BooksTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_window = std::make_unique<ViewWindow>();
        QDir(FsEntities::cachePath() + "/pictures").removeRecursively();
        // The start page is what tapsOnTiles() expects to be on before and after each row.
        Navigator::shared().open(QStringLiteral("/"));
    }
    void cleanupTestCase() { m_window.reset(); }

    void chaptersLeft_data()
    {
        QTest::addColumn<int>("canUpdate");
        QTest::addColumn<int>("total");
        QTest::addColumn<int>("index");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("text");
        // The index counts from 0, so at index 2 of 10 chapters 10 - 2 - 1 = 7 are left. The
        // number stands in front of the text's key.
        QTest::newRow("some left") << 1 << 10 << 2 << "" << "7book_chapterUnread";
        QTest::newRow("at the last") << 1 << 10 << 9 << "" << "book_haveRead";
        QTest::newRow("beyond the last") << 1 << 10 << 12 << "" << "book_haveRead";
        QTest::newRow("no chapters known") << 1 << 0 << 0 << "" << "book_unread";
        // With one chapter the index is 0 whether or not it was opened. Only the chapter's title
        // tells these two rows apart.
        QTest::newRow("a single chapter that nobody opened") << 1 << 1 << 0 << "" << "book_unread";
        QTest::newRow("a single chapter") << 1 << 1 << 0 << "第一章" << "book_haveRead";
        // A book that gets no more updates counts as read, though by its index 7 chapters are
        // left.
        QTest::newRow("finished") << 0 << 10 << 2 << "" << "book_haveRead";
    }
    void chaptersLeft()
    {
        QFETCH(int, canUpdate);
        QFETCH(int, total);
        QFETCH(int, index);
        QFETCH(QString, title);
        BookFace face;
        face.setBook(QVariant::fromValue(
            book({.totalChapterNum = total, .durChapterTitle = title, .durChapterIndex = index, .canUpdate = canUpdate})));
        // Compares with the column "text" of the current row, which is why that one is not fetched
        // above.
        QTEST(face.unread(), "text");
    }

    // An EPUB's own cover and the user's pictures lie in different folders.
    void aChosenCoverOfAnEpub()
    {
        const BookPtr epub = book({.origin = "a.epub", .coverUrl = "a.png"});
        BookFace face;
        face.setBook(QVariant::fromValue(epub));
        QVERIFY(face.coverEmbedded());
        // Changed in the book and not set in the face again: the face must look at the book it
        // shares each time it is asked.
        epub->customCoverUrl = "own.png";
        QVERIFY(!face.coverEmbedded());
    }

    // A look at the shelf without a network must not cost the covers.
    void onlyMissingCoversAreReplaced_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<bool>("replaced");
        // These may pass, so the cover must stay. The 0 is no status but stands for a connection
        // that ends without an answer.
        for (const int status : {0, 403, 429, 500, 503})
            QTest::addRow("%d", status) << status << false;
        // Only these two say that the picture itself is gone.
        for (const int status : {404, 410})
            QTest::addRow("%d", status) << status << true;
    }
    void onlyMissingCoversAreReplaced()
    {
        QFETCH(int, status);
        QFETCH(bool, replaced);
        TestSite site;
        if (status > 0)
            site.on("/cover", TestSite::Answer::error(status, "No"));
        else
            site.on("/cover", TestSite::Answer("x").with(TestSite::Ending::drop));
        const BookPtr shown = book({.bookUrl = "broken", .name = "三体", .coverUrl = site.url("/cover")});
        // The book has to be in the database before its cover fails, as the outcome is read from
        // there.
        await(Dbm::book().upsertAll({shown}));
        QQuickItem* cover
            = m_window->load("CoverWidget { id: cover; property int fails: 0; width: 60; height: 92; onFailed: ++fails }",
                {{"book", QVariant::fromValue(shown)}});
        QVERIFY(cover);
        // The failure comes first and a replacement may follow it, so nothing is checked before
        // this.
        QTRY_COMPARE(cover->property("fails").toInt(), 1);
        // Reads the book from the database each time. The object made above may not know of a
        // change.
        const auto isReplaced = [] { return !await(Dbm::book().get("broken"))->customCoverUrl.isEmpty(); };
        if (replaced)
            QTRY_VERIFY(isReplaced());
        // That nothing happens can only be seen by waiting a little. Without this, the rows that
        // expect no replacement would pass before a wrong one had come.
        QTest::qWait(20);
        QCOMPARE(isReplaced(), replaced);
    }

    // Covers that belong to no book share none either.
    void aMissingCoverOfNoBook()
    {
        TestSite site;
        site.on("/gone", TestSite::Answer::error(404, "No"));
        QQuickItem* gone = m_window->load(
            "CoverWidget { property int fails: 0; width: 60; height: 92; onFailed: ++fails }", {{"coverUrl", site.url("/gone")}});
        QTRY_COMPARE(gone->property("fails").toInt(), 1);
        // Leaves time for whatever follows the failure, before a second cover without a book is
        // loaded.
        QTest::qWait(20);
        // Had the failure been kept under the empty address of a book, this cover would get its
        // outcome in place of its own picture.
        QCOMPARE(m_window->load("CoverWidget { coverUrl: 'b.png' }")->property("src").toString(), QStringLiteral("b.png"));
    }

    void picturesAreFetchedOnce()
    {
        TestSite site;
        // Gives the picture only if the view's Referer comes along, so a lost header shows as a
        // failure. TestSite keeps header names in lower case.
        site.on("/a", [](const TestSite::Request& request) {
            return request.headers.value("referer") == "here" ? TestSite::Answer(png(Qt::green), "image/png")
                                                              : TestSite::Answer::error(403, "No");
        });
        const QByteArray view
            = "NetImage { property int fails: 0; headers: ({Referer: 'here'}); width: 60; height: 92; onFailed: ++fails }";
        for (int i = 0; i < 2; ++i) {
            // The scheme in capitals is the same address and must load as well.
            QQuickItem* picture = m_window->load(view, {{"url", site.url("/a").replace("http:", "HTTP:")}});
            QVERIFY(picture);
            QTRY_COMPARE(m_window->grabWindow().pixelColor(30, 46), QColor(Qt::green));
            QCOMPARE(picture->property("fails").toInt(), 0);
        }
        // The second view has to get its picture without a request.
        QCOMPARE(site.count("/a"), 1);
    }

    void failedPicturesLoadAgain()
    {
        TestSite site;
        site.on("/late", TestSite::Answer::error(503, "Busy"));
        QQuickItem* picture = m_window->load(
            "NetImage { property int fails: 0; width: 60; height: 92; onFailed: ++fails }", {{"url", site.url("/late")}});
        QTRY_COMPARE(picture->property("fails").toInt(), 1);
        site.on("/late", TestSite::Answer(png(Qt::green), "image/png"));
        // Called on the class and not on one picture, it must reach the view that is already
        // shown. The site's answer is changed before, or the second try would fail like the first.
        NetPicture::retry();
        QTRY_COMPARE(m_window->grabWindow().pixelColor(30, 46), QColor(Qt::green));
    }

    void commonFormatsAreKnown()
    {
        // Qt reads several of these through plugins that it looks for at run time. A missing one
        // breaks no build and would show only here.
        const QList<QByteArray> formats = QImageReader::supportedImageFormats();
        for (const char* format : {"png", "jpeg", "gif", "bmp", "webp", "wbmp"})
            QVERIFY2(formats.contains(format), format);
    }

    void whatIsNoPictureIsNotKept()
    {
        TestSite site;
        // A login page comes with status 200 and so looks like a success. Only its content tells
        // that it is no picture.
        site.on("/a", "<html>Please log in</html>");
        NetPicture picture;
        const QSignalSpy failed(&picture, &NetPicture::failed);
        picture.setUrl(site.url("/a"));
        QTRY_COMPARE(failed.size(), 1);
        // The signal carries 0 here and not the 200 of the answer.
        QCOMPARE(failed.first().first().toInt(), 0);
        site.on("/a", TestSite::Answer(png(Qt::red), "image/png"));
        // The address is emptied first, so that setting the same one again is a change.
        picture.setUrl({});
        picture.setUrl(site.url("/a"));
        QTRY_VERIFY(!picture.file().isEmpty());
    }

    void whatCameInCutOffIsAskedForAgain()
    {
        TestSite site;
        const QByteArray whole = png(Qt::red), half = whole.first(whole.size() / 2);
        // Fetches the address and reads the file it gets, so each call is one more view that wants
        // the picture.
        const auto shown = [&] {
            QFile file(await(PictureCache::fetch(site.url("/a"), {}, {})));
            return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
        };
        // The site announces the length of the half, so the transfer looks complete. That
        // something is missing can be told only from the picture.
        site.on("/a", half);
        QCOMPARE(shown(), half);
        // A shorter piece must not take the place of a longer one: after 1/2 of the picture has
        // come, 1/3 of it changes nothing.
        site.on("/a", whole.first(whole.size() / 3));
        QCOMPARE(shown(), half);
        site.on("/a", whole);
        QCOMPARE(shown(), whole);
        // Now that it is whole, it comes from the cache. Four calls thus make three requests: for
        // the half, the third and the whole.
        QCOMPARE(shown(), whole);
        QCOMPARE(site.count("/a"), 3);
    }

    // Many sites give covers only to their own pages.
    void coversAreAskedForAsTheSourceSays()
    {
        JsEngine::loadPresetJs();
        TestSite site;
        for (const char* path : {"/cover", "/other"})
            site.on(path, TestSite::Answer(png(Qt::green), "image/png"));
        BookSourceFields source;
        source.bookSourceUrl = site.url();
        // The sum gives "k1" only if the script is really run. The proxy stands among the headers
        // but is none, and must not be sent.
        source.header = "@js:JSON.stringify({'X-Key': 'k' + 1, Cookie: 'id=1', proxy: 'p'})";
        await(Dbm::bookSource().upsertAll({source}));
        // The part from the comma on holds options for the request and is no part of the address,
        // so the Referer must come without it.
        BookFields fields {.bookUrl = site.url("/book/1,{\"retry\":1}"), .origin = site.url(), .coverUrl = site.url("/cover")};
        // Makes a new book from the fields at each call, so a field changed in between counts the
        // next time.
        const auto show = [&] {
            m_window->load("CoverWidget { width: 60; height: 92 }", {{"book", QVariant::fromValue(book(fields))}});
            QTRY_COMPARE(m_window->grabWindow().pixelColor(30, 46), QColor(Qt::green));
        };
        show();
        const auto headers = site.requests("/cover").first().headers;
        QCOMPARE(headers.value("x-key"), "k1");
        QCOMPARE(headers.value("cookie"), "id=1");
        QCOMPARE(headers.value("referer"), site.url("/book/1").toUtf8());
        QVERIFY(!headers.contains("proxy"));
        // One that the user took from elsewhere.
        fields.customCoverUrl = site.url("/other").replace("127.0.0.1", "localhost");
        show();
        const auto others = site.requests("/other").first().headers;
        // "localhost" reaches the same server but is another host than the source's. Its cookie
        // and key must not go there.
        QVERIFY(!others.contains("cookie") && !others.contains("x-key"));
        // For a picture from elsewhere the Referer is the root of the picture's own host, and not
        // the page of the book.
        QCOMPARE(others.value("referer"), site.url("/").replace("127.0.0.1", "localhost").toUtf8());
    }

    void coverOfABookWithoutOne_data()
    {
        QTest::addColumn<QString>("src");
        QTest::addColumn<bool>("embedded");
        QTest::addColumn<QString>("defaultCover");
        QTest::addColumn<QString>("file");
        QTest::addColumn<bool>("titled");
        const QString image = Folder::image().filePath("own.png");
        const QString other = Folder::image().filePath("default.png");
        const QString cover = Folder::cover().filePath("book.png");
        // Written once for all rows, before the first of them runs. No row names these files
        // without one of the two folders in mind: the user's pictures or the covers taken out of
        // books.
        for (const QString& file : {image, other, cover})
            write(file, png(Qt::blue));
        QTest::newRow("its own") << "own.png" << false << "" << image << false;
        QTest::newRow("taken out of the book") << "book.png" << true << "default.png" << cover << false;
        // A file that is not there gives the default cover, and that one needs the title written
        // on it. A cover of the book's own does not.
        QTest::newRow("a lost one") << "lost.png" << false << "default.png" << other << true;
        QTest::newRow("none") << "" << false << "default.png" << other << true;
        QTest::newRow("the built-in one") << "assets/image/cover.png" << false << "default.png" << other << true;
        // With nothing left to show, the file is empty and the title is still wanted.
        QTest::newRow("no default either") << "lost.png" << false << "" << "" << true;
        QTest::newRow("none in the book") << "" << true << "default.png" << other << true;
    }
    void coverOfABookWithoutOne()
    {
        QFETCH(QString, src);
        QFETCH(bool, embedded);
        QFETCH(QString, defaultCover);
        PrefsOther::defaultCover.set(defaultCover);
        const PlaceholderPicture picture = Pictures::placeholder(src, QStringLiteral("三体"), embedded);
        QTEST(picture.file, "file");
        QTEST(picture.titled, "titled");
        // Without a title there is nothing to write, whatever the row expects with one.
        QVERIFY(!Pictures::placeholder(src, QString(), embedded).titled);
    }

    void anotherDefaultCoverShowsAtOnce()
    {
        PrefsOther::defaultCover.set({});
        const QQuickItem* cover = m_window->load("PlaceholderImage { title: '三体' }");
        const auto file = [&] { return cover->property("picture").value<PlaceholderPicture>().file; };
        QCOMPARE(file(), QString());
        // The file has to be there before the preference names it.
        write(Folder::image().filePath("default.png"), png(Qt::blue));
        PrefsOther::defaultCover.set("default.png");
        // Compared at once and without waiting: the view must follow the preference before any
        // event is handled.
        QCOMPARE(file(), Folder::image().filePath("default.png"));
    }

    void picturesAreCutToTheirView()
    {
        QImage picture(400, 100, QImage::Format_RGB32);
        picture.fill(Qt::red);
        // The middle 100 of 400 columns are green. A square view that is filled and cut at the
        // sides shows just columns 150 to 249, so any red means that the picture was squeezed or
        // cut in the wrong place.
        for (int x = 150; x < 250; ++x) {
            for (int y = 0; y < 100; ++y)
                picture.setPixelColor(x, y, Qt::green);
        }
        // Under any name.
        const QString file = Folder::image().filePath("wide.jpg");
        // The name says JPEG and the content is PNG. The view must go by the content.
        QVERIFY(picture.save(file, "PNG"));
        m_window->setColor(Qt::white);
        QQuickItem* view = m_window->load("FileImage { width: 40; height: 40; radius: 20 }", {{"file", file}});
        QVERIFY(view);
        QTRY_COMPARE(m_window->grabWindow().pixelColor(20, 20), QColor(Qt::green));
        const QImage shown = m_window->grabWindow();
        QCOMPARE(shown.pixelColor(1, 20), QColor(Qt::green));
        QCOMPARE(shown.pixelColor(38, 20), QColor(Qt::green));
        // With a radius of 20 the view is a circle around (20, 20). This corner is about 26 pixels
        // from there and so shows the window's white, while the points at the sides are still
        // inside.
        QCOMPARE(shown.pixelColor(1, 1), QColor(Qt::white));
        // The picture is held no larger than it is shown, though the file has 400 by 100.
        QCOMPARE(view->property("sourceSize").toSize(), QSize(40, 40));
    }

    // A file of some hundred bytes.
    void longLines()
    {
        const QString file = Folder::image().filePath("line.png");
        // The highest memory use so far, which never falls. Linux counts it in kilobytes, so the
        // limit below is about 200 MB.
        const auto peak = [] {
            rusage usage;
            getrusage(RUSAGE_SELF, &usage);
            return usage.ru_maxrss;
        };
        // Scaled as a whole to fill the view and cut only then, the first would be 19,600,000 by
        // 140 pixels, or some 11 GB, and the second 100 by 14,000,000. It has to be cut before it
        // is scaled.
        for (const QSize size : {QSize(140'000, 1), QSize(1, 140'000)}) {
            QImage line(size, QImage::Format_RGB32);
            line.fill(Qt::green);
            QVERIFY(line.save(file, "PNG"));
            // Taken after the line is made and saved, so that only the view's own work counts.
            const auto before = peak();
            QVERIFY(m_window->load("FileImage { width: 100; height: 140 }", {{"file", file}}));
            QTRY_COMPARE(m_window->grabWindow().pixelColor(50, 70), QColor(Qt::green));
            QVERIFY(peak() - before < 200'000);
        }
    }

    void letterColours()
    {
        QCOMPARE(Pictures::letterColor(QStringLiteral("abc")), QColor(0x00, 0x9c, 0xcd));
        QCOMPARE(Pictures::letterColor(QString()), QColor(0x00, 0x8c, 0xcd));
        // Letters outside ASCII give large character codes, which must not spill into the alpha.
        QCOMPARE(Pictures::letterColor(QStringLiteral("书🎉")).alpha(), 255);
        QCOMPARE(Pictures::firstLetter(QString()), QStringLiteral("X"));
        // This letter takes two UTF-16 units, and half of it would be no letter at all.
        QCOMPARE(Pictures::firstLetter(QStringLiteral("😀a")), QStringLiteral("😀"));
    }

    // It opens the book unless the page has something else to do.
    void tapsOnTiles_data()
    {
        // The gesture is used twice: as the name of the property that gets the page's function,
        // and to choose what press() does.
        QTest::addColumn<QByteArray>("type");
        QTest::addColumn<QByteArray>("gesture");
        QTest::newRow("list") << QByteArray("BookWidget") << QByteArray("tap");
        QTest::newRow("list, held") << QByteArray("BookWidget") << QByteArray("longPress");
        QTest::newRow("list, cover") << QByteArray("BookWidget") << QByteArray("coverTap");
        QTest::newRow("grid") << QByteArray("BookGridTile") << QByteArray("tap");
        QTest::newRow("grid, held") << QByteArray("BookGridTile") << QByteArray("longPress");
    }
    void tapsOnTiles()
    {
        QFETCH(QByteArray, type);
        QFETCH(QByteArray, gesture);
        // The tap on the cover goes to a point of the window, (30, 46), because the cover is only
        // a part of the tile.
        const auto press = [&](const QQuickItem* tile, const std::function<bool()>& done) {
            if (gesture == "longPress")
                m_window->hold(tile, done);
            else if (gesture == "coverTap")
                QTest::mouseClick(m_window.get(), Qt::LeftButton, {}, {30, 46});
            else
                m_window->click(tile);
        };
        const QVariantMap properties {{"book", QVariant::fromValue(book({.bookUrl = "a", .name = "三体"}))}};
        QQuickItem* tile = m_window->load(
            type + " { property string tapped; width: 300; " + gesture + ": book => tapped = 'yes' }", properties);
        QVERIFY(tile);
        const auto isTapped = [&] { return tile->property("tapped").toString() == u"yes"; };
        press(tile, isTapped);
        QVERIFY(isTapped());
        // The page's own function takes the place of opening the book, so the navigator stays
        // where it was.
        QCOMPARE(Navigator::shared().current(), QStringLiteral("/"));

        // The same tile without a function. Now every gesture has to open the book, the long one
        // as well.
        tile = m_window->load(type + " { width: 300 }", properties);
        const auto isOpened = [] { return Navigator::shared().current() == u"/read3rd"; };
        press(tile, isOpened);
        QTRY_VERIFY(isOpened());
        // Goes back to the start page, which the next row expects.
        Navigator::shared().close();
    }

    void sourceOfATile_data()
    {
        QTest::addColumn<bool>("hidden");
        QTest::addColumn<bool>("online");
        // A variant, as there are three cases: not set at all, set to a text, and set to an empty
        // text, which means that no tag is wanted.
        QTest::addColumn<QVariant>("tagText");
        QTest::addColumn<QString>("shown");
        QTest::newRow("shelf") << false << false << QVariant() << "EPUB";
        QTest::newRow("hidden") << true << false << QVariant() << "";
        // The preference to hide the source does not count for books found online.
        QTest::newRow("search") << true << true << QVariant() << "EPUB";
        QTest::newRow("a text of its own") << false << false << QVariant("new") << "new";
        QTest::newRow("none wanted") << false << false << QVariant("") << "";
    }
    void sourceOfATile()
    {
        QFETCH(bool, hidden);
        QFETCH(bool, online);
        QFETCH(QVariant, tagText);
        PrefsOther::bookHideSource.set(hidden);
        QVariantMap properties {
            {"book", QVariant::fromValue(book({.bookUrl = "a", .origin = "/a.EPUB", .name = "三体"}))}, {"online", online}};
        // An invalid value is left out and not passed on, so that the tile keeps its own default.
        if (tagText.isValid())
            properties.insert("tagText", tagText);
        QQuickItem* tile = m_window->load("BookWidget { width: 300 }", properties);
        QVERIFY(tile);
        QQuickItem* tag = ViewWindow::find(tile, "isSource", !tagText.isValid());
        QVERIFY(tag);
        // A hidden tag counts as no text, whatever it still holds.
        const QString shown = tag->isVisible() ? tag->property("text").toString() : QString();
        QTEST(shown, "shown");
        PrefsOther::bookHideSource.set(false);
    }

    void booksOfAGroup()
    {
        GroupFace face;
        const auto group = BookGroup::empty();
        face.setGroup(QVariant::fromValue(group));
        QCOMPARE(face.books().size(), 0);
        // Set in the group and not in the face, which must follow. Of seven books it gives four at
        // most.
        group->setBooks(QList<BookPtr>(7, book({})));
        QCOMPARE(face.books().size(), 4);
        // Made after the group was set, so that it counts only what the flag does.
        const QSignalSpy editing(&face, &GroupFace::editingChanged);
        group->flag = true;
        // The signal must have come once, within the assignment itself, as no event is handled in
        // between.
        QCOMPARE(editing.size(), 1);
        QVERIFY(face.isEditing());
    }

private:
    std::unique_ptr<ViewWindow> m_window;
};

// The class with Q_OBJECT stands in this .cpp file, so the code that moc makes for it has to be
// included after it.
QTEST_MAIN(BooksTest)
#include "books_test.moc"
