// Chapters that are web pages: their text can be selected as on other pages, and what can be played opens.
#include "reader/pages/safe_html.h"
#include "reader/reading_screen.h"
#include "settings/trans.h"
#include "support/test_site.h"
#include "support/work_timer.h"
#include "ui/view_window.h"

#include <QApplication>
#include <QBuffer>
#include <QDesktopServices>
#include <QTemporaryFile>
#include <QTextDocument>

using namespace reader;

namespace {
// Handlers for these keep an opened address inside the test. "file" is among them so that a local
// address would be noticed too.
constexpr std::array kSchemes {"http", "https", "file"};
}

class WebPageTest : public QObject {
    Q_OBJECT

public slots:
    // QDesktopServices calls this by its name, "play", so renaming it means changing the string in
    // initTestCase() as well.
    void play(const QUrl& url) { m_played.append(url.toString()); }

private slots:
    void initTestCase()
    {
        QVERIFY(FsEntities::documentsPath().contains(u"/tests/home/"));
        m_screen = std::make_unique<ReadingScreen>(QSize(400, 500));
        PrefsReadLayout::flip.set(FlipMode::cover);
        for (const auto* scheme : kSchemes)
            QDesktopServices::setUrlHandler(QString::fromLatin1(scheme), this, "play");
    }
    void cleanupTestCase()
    {
        for (const auto* scheme : kSchemes)
            QDesktopServices::unsetUrlHandler(QString::fromLatin1(scheme));
        m_screen.reset();
    }
    // The list is emptied after the screen is left, so each row of playing() finds only its own
    // addresses.
    void cleanup()
    {
        m_screen->leave();
        m_played.clear();
    }

    void selecting()
    {
        // The hundred paragraphs make the chapter longer than the window, which the scrolling at
        // the end needs. They also make the page end in "停。" wherever it is cut.
        open(u"<p>夜深了。</p><p>Rain fell on the roof.</p><p><audio src=\"rain.mp3\"></audio></p>"_qs
            + u"<p>雨还没有停。</p>"_qs.repeated(100));
        const auto& selection = m_logic->selection;
        // The first point lies inside "Rain", just behind its R, and the second just behind "on".
        // A press at the first must take the whole word, and the drag to the second must stop
        // before "the".
        const QPoint from = placeOf(u"ain fell"_qs), to = placeOf(u" the roof"_qs);
        QTest::mousePress(&m_screen->window(), Qt::LeftButton, {}, from);
        // The button stays down while this waits, which makes it a long press. It is released only
        // after the drag.
        QTRY_COMPARE(selection.text(), u"Rain"_qs);
        QTest::mouseMove(&m_screen->window(), (from + to) / 2);
        QTest::mouseMove(&m_screen->window(), to);
        QTRY_COMPARE(selection.text(), u"Rain fell on"_qs);
        // The logic and the text item each hold a selection, and both must agree.
        QCOMPARE(m_text->property("selectedText").toString(), u"Rain fell on"_qs);
        m_screen->release(to);
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
        Navigator::shared().close();
        settle(m_screen->window());
        m_logic->selection.selectPage();
        QVERIFY(selection.text().startsWith(u"夜深了。\nRain fell on the roof.\n"_qs));
        QVERIFY(selection.text().endsWith(u"停。"_qs));

        // A long press on a link selects its text and doesn't follow it.
        const QPoint link = placeOf(Trans::tr("tts_play"));
        m_logic->selection.hideContextMenu();
        // The menu may lie over the link until it has left.
        settle(m_screen->window());
        QTest::mousePress(&m_screen->window(), Qt::LeftButton, {}, link);
        QTRY_VERIFY(selection.exists());
        m_screen->release(link);
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
        Navigator::shared().close();
        settle(m_screen->window());
        // Had the release counted as a click on the link, play() would have noted an address.
        QCOMPARE(m_played, QStringList());

        m_logic->selection.hideContextMenu();
        QTest::mouseClick(&m_screen->window(), Qt::RightButton, {}, from);
        // Compared at once, without waiting: a right click selects the word with no long press.
        QCOMPARE(selection.text(), u"Rain"_qs);
        QTRY_COMPARE(Navigator::shared().top()->kind(), Route::Popover);
        Navigator::shared().close();
        settle(m_screen->window());

        // Pages scroll and turn as ever.
        m_screen->drag({200, 400}, {200, 200});
        // A drag upwards moves the text's parent above its origin and must not begin a turn. The
        // sideways drag below then leads to the second chapter and drops the selection.
        QTRY_VERIFY(m_text->parentItem()->y() < 0);
        QVERIFY(!m_logic->flip.isTurning());
        m_screen->drag({350, 300}, {50, 300});
        QTRY_COMPARE(m_logic->curPage().chIdx, 1);
        QVERIFY(!selection.exists());
    }

    // Each line is there once as a whole, onwards and backwards, and the page opens where it was left.
    void scrolling()
    {
        QString page;
        // Numbers of three digits only, since wholeLines() searches for them as text: "10" would
        // also be found within "100".
        for (int line = 100; line < 200; ++line)
            page += u"<p>第%1行</p>"_qs.arg(line);
        open(page);
        QCOMPARE(wholeLines().first, 100);
        for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Right, Qt::Key_Right, Qt::Key_Left, Qt::Key_Right}) {
            const auto [first, last] = wholeLines();
            m_screen->type(key);
            // The lines are read once below, with no retry, so the movement must be over by then.
            QTest::qWait(350);
            if (key == Qt::Key_Right)
                QCOMPARE(wholeLines().first, last + 1);
            else
                QCOMPARE(wholeLines().second, first - 1);
        }
        const auto lines = wholeLines();
        const QString url = m_logic->bookUrl();
        m_screen->leave();
        // No index is passed, so the place can only come from the stored book.
        show(await(Dbm::book().get(url)), {});
        QCOMPARE(wholeLines(), lines);
    }

    // An empty address means that nothing can be played and no label may appear. The other rows
    // cover an escaped "&amp;", a source inside the element, and relative addresses: "../v.mp4"
    // becomes "/v.mp4" on the page's host.
    void playing_data()
    {
        QTest::addColumn<QString>("element");
        QTest::addColumn<QString>("address");
        QTest::newRow("whole") << u"<audio controls src='http://127.0.0.1:1/a.mp3?x=1&amp;y=2'>no audio</audio>"_qs
                               << u"http://127.0.0.1:1/a.mp3?x=1&y=2"_qs;
        QTest::newRow("of the page") << u"<VIDEO poster=p.png><source type=video/mp4 src=\"../v.mp4\">no video</VIDEO>"_qs
                                     << u"https://127.0.0.1:1/v.mp4"_qs;
        QTest::newRow("never closed") << u"<audio src=/a.mp3>"_qs << u"https://127.0.0.1:1/a.mp3"_qs;
        QTest::newRow("no address") << u"<audio data-src=\"a.mp3\"></audio>"_qs << QString();
        QTest::newRow("a file") << u"<video src=\"file:///etc/passwd\"></video>"_qs << QString();
    }
    void playing()
    {
        QFETCH(QString, element);
        QFETCH(QString, address);
        open(u"<p>前"_qs + element + u"后</p>"_qs);
        const QString label = u"▶ "_qs + Trans::tr("tts_play");
        // The words inside the element, such as "no audio", must not show, and "后" must survive
        // even where the element is never closed.
        QCOMPARE(shown(), address.isEmpty() ? u"前后"_qs : u"前"_qs + label + u"后"_qs);
        if (address.isEmpty())
            return;
        m_screen->click(placeOf(label));
        // A list of exactly one address, so a click that opened it twice would fail.
        QTRY_COMPARE(m_played, QStringList(address));
    }

    // Of the web alone, and through the cache.
    void pictures()
    {
        const auto png = [](QColor color) {
            QImage image(40, 40, QImage::Format_RGB32);
            image.fill(color);
            QByteArray bytes;
            QBuffer buffer(&bytes);
            image.save(&buffer, "PNG");
            return bytes;
        };
        TestSite site;
        site.on("/green", TestSite::Answer(png(Qt::green), "image/png"));
        QTemporaryFile file;
        // Flushed so that the red picture is complete on disk. Otherwise it could be absent merely
        // because it couldn't be read.
        QVERIFY(file.open() && file.write(png(Qt::red)) > 0 && file.flush());
        // %1 stands in two places, as a picture and as a background, and both name the red file.
        // /dev/zero has no end, so reading it as a style sheet would never finish.
        open(u"<img src=\"file://%1\"><img src=\"%2\"><link rel=stylesheet href=\"file:///dev/zero\" type=\"text/css\">"
             "<style>p { background-image: url(%1) }</style><p>前</p>后"_qs.arg(file.fileName(), site.url(u"/green"_qs)));
        // U+FFFC stands for a picture in the text. Ten pixels to the right of its start is still
        // well within the 40 pixels of the first picture, which would be red if the file were
        // shown.
        const auto first = [this] { return m_screen->window().grabWindow().pixelColor(placeOf(u"\ufffc"_qs) + QPoint(10, 0)); };
        QTRY_COMPARE(first(), QColor(Qt::green));
        // A single U+FFFC: the local picture leaves no place behind.
        QCOMPARE(shown().remove(QChar::Nbsp), u"\ufffc\u2029前\u2029后"_qs);
    }

    void endlessLayouts_data()
    {
        QTest::addColumn<QString>("page");
        QTest::newRow("tables in tables") << u"<table><tr><td>x"_qs.repeated(200);
        // The first row has 2000 cells and 2000 rows of one cell follow, so a full grid would have
        // about four million places.
        QTest::newRow("wide table") << "<table><tr>" + u"<td>"_qs.repeated(2000) + u"<tr><td>x"_qs.repeated(2000);
        QTest::newRow("padding") << u"<table cellpadding=100000000><tr><td>x</table>"_qs;
        QTest::newRow("deep") << u"<ul><li>x"_qs.repeated(1500);
    }
    void endlessLayouts()
    {
        QFETCH(QString, page);
        const WorkTimer timer;
        open(page);
        // The limits may cut a page down but not empty it: an "x" must remain.
        QVERIFY(shown().contains('x'));
        QVERIFY2(timer.elapsed() < 5000, qPrintable(QString::number(timer.elapsed())));
    }

    // Longer ones are asked about before they are shown.
    void longParagraphs()
    {
        // One list of 50,000 items, and one unbroken run of 200,000 characters in which
        // right-to-left letters alternate with digits.
        for (const QString& page : {u"<ol>"_qs + u"<li>x"_qs.repeated(50'000), u"א1"_qs.repeated(100'000)}) {
            const WorkTimer timer;
            QTextDocument document;
            document.setTextWidth(375);
            document.setHtml(SafeHtml::from(page, u"https://127.0.0.1:1/"_qs, {}));
            // Asking for the size makes the document lay itself out completely, so the time
            // measured below includes that work. The height shows that the text was really broken
            // into lines.
            QVERIFY(document.size().height() > 10'000);
            QVERIFY2(timer.elapsed() < 5000, qPrintable(QString::number(timer.elapsed())));
        }
    }

private:
    void open(const QString& page)
    {
        // The address holds the test function's name, so each function has its own book and the
        // rows of one function replace each other's. The short second chapter gives selecting()
        // something to turn to.
        const BookPtr book = ReadingScreen::stored(
            u"https://127.0.0.1:1/%1"_qs.arg(QString::fromLatin1(QTest::currentTestFunction())), {page, u"<p>完</p>"_qs});
        book->type = BookType::audio;
        // Written again because the type was changed after stored(), and scrolling() later reads
        // the book back from the database.
        await(Dbm::book().upsertAll({book}));
        show(book, {{u"index"_qs, u"0"_qs}});
    }
    // Waits for the chapter, the route and the turn in that order, since positions read during a
    // movement would be wrong by the time of a click. m_text is looked up last and belongs to the
    // view, so it is valid only for the reader just shown.
    void show(const BookPtr& book, const RouteParameters& parameters)
    {
        m_logic = m_screen->open(book, parameters);
        QTRY_VERIFY(m_logic->curPage().isNormal() && m_logic->curPage().htmlColumns);
        QTRY_COMPARE(Navigator::shared().top()->shown(), 1);
        QTRY_VERIFY(!m_logic->flip.isTurning());
        settle(m_screen->window());
        m_text = ViewWindow::find(m_logic->flip.slotAt(0).view(), "readOnly", true);
        QVERIFY(m_text);
    }
    QString shown() const
    {
        QString text;
        QMetaObject::invokeMethod(m_text, "getText", Q_RETURN_ARG(QString, text), Q_ARG(int, 0), Q_ARG(int, 10'000));
        return text;
    }
    // The first and the last that aren't cut.
    std::pair<int, int> wholeLines() const
    {
        const QRectF area = m_logic->frame.textArea();
        // Begins reversed, so the first whole line sets both ends. With no whole line the pair
        // stays 200 and 100.
        std::pair lines {200, 100};
        for (int line = 100; line < 200; ++line) {
            const int y = placeOf(QString::number(line)).y();
            // y is the middle of the line, and 8 pixels on either side are taken as its height: a
            // middle 5 pixels below the top edge counts as cut.
            if (y - 8 >= area.top() && y + 8 <= area.bottom())
                lines = {std::min(lines.first, line), std::max(lines.second, line)};
        }
        return lines;
    }
    // Just behind the beginning of the words.
    QPoint placeOf(const QString& words) const
    {
        QRectF place;
        // An index in shown() serves as a position in the text item, because shown() reads from
        // position 0. Words that occur more than once give the first place.
        QMetaObject::invokeMethod(
            m_text, "positionToRectangle", Q_RETURN_ARG(QRectF, place), Q_ARG(int, int(shown().indexOf(words))));
        return m_text->mapToScene(place.center() + QPointF(1, 0)).toPoint();
    }

    std::unique_ptr<ReadingScreen> m_screen;
    Reader3rdLogic* m_logic = nullptr;
    QQuickItem* m_text = nullptr;
    QStringList m_played;
};

int main(int argc, char** argv)
{
    // Set before the application exists, so that it holds when Qt Quick chooses how to draw.
    qputenv("QT_QUICK_BACKEND", "software");
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QApplication application(argc, argv);
    // Declared after the application and so destroyed before it.
    WebPageTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "web_page_test.moc"
