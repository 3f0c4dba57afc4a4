/*
 * Drives small QML controls in a real window and compares plain text and action helpers with
 * expected results. The QML tests load a snippet, find items in it by a property's value, send
 * keys or clicks, and read properties back. They share one window, and loading deletes the item
 * loaded before, so no item pointer may be kept from one test to the next. Functions ending in
 * _data supply the rows for the test of the same name. The application theme and the clipboard
 * belong to the whole process, so what a test sets there outlasts it unless it is put back.
 */
#include "model/taobaoke_goods.h"
#include "support/actions.h"
#include "ui/books/book_panel.h"
#include "ui/dialogs/toast.h"
#include "ui/text/highlight.h"
#include "ui/text/marks.h"
#include "ui/theme/theme.h"
#include "view_window.h"

#include <QClipboard>
#include <QFontDatabase>

using namespace reader;

class SmallViewsTest : public QObject {
    Q_OBJECT

private slots:
    void textField()
    {
        // The handlers append to one log, so it holds the order of the signals as well as their
        // arguments.
        QQuickItem* root = m_window.load(R"(Item {
            width: 400; height: 100
            property string start
            property var log: []
            RTextField {
                objectName: "field"; text: start; focus: true
                onChanged: text => log.push("changed " + text)
                onClear: log.push("clear")
                onSubmitted: text => log.push("submitted " + text)
            }
        })",
            {{"start", "http://a.b"}});
        QVERIFY(root);
        m_window.requestActivate();
        // Focus and typed keys depend on the window being active, and activation comes from the
        // window system some time after the request.
        QVERIFY(QTest::qWaitForWindowActive(&m_window));
        QQuickItem* field = ViewWindow::find(root, "objectName", "field");
        field->forceActiveFocus();
        // Only a change shows what the text is.
        QVERIFY(!field->property("isUrl").toBool());
        QTest::keyClick(&m_window, Qt::Key_End);
        QTest::keyClick(&m_window, 'c');
        QVERIFY(field->property("isUrl").toBool());
        QTest::keyClick(&m_window, Qt::Key_Return);

        QQuickItem* clearButton = ViewWindow::find(field, "symbol", "cancel");
        QVERIFY(clearButton->isVisible());
        m_window.click(clearButton);
        QCOMPARE(field->property("text").toString(), QString());
        QVERIFY(field->hasActiveFocus());
        QVERIFY(!clearButton->isVisible());
        // One letter gave one change, and Return gave the submission. Emptying the field with the
        // button logs "clear" alone, without a "changed" for the empty text.
        QCOMPARE(root->property("log").toStringList(), QStringList({"changed http://a.bc", "submitted http://a.bc", "clear"}));

        // A scheme in capitals counts too, and so does a change made from code instead of the
        // keyboard.
        field->setProperty("text", "HTTPS://a");
        QVERIFY(field->property("isUrl").toBool());

        // Words that were marked over two paragraphs are looked for as they are; a pasted line leaves its end behind.
        field->setProperty("text", "a\nb");
        QCOMPARE(field->property("text").toString(), "a\nb");
        // The paste replaces the whole selected "a\nb", so the "c" that remains shows that just
        // the line end was dropped.
        QGuiApplication::clipboard()->setText("c\n");
        field->forceActiveFocus();
        QTest::keySequence(&m_window, QKeySequence::SelectAll);
        QTest::keySequence(&m_window, QKeySequence::Paste);
        QCOMPARE(field->property("text").toString(), "c");
        // The field still holds "c", so it is being read-only that hides the button here, not
        // being empty.
        field->setProperty("readOnly", true);
        QVERIFY(!clearButton->isVisible());
    }

    // Enter presses, and the chosen one answers too.
    void radioButton()
    {
        // Value and groupValue are both 1, so the button is chosen from the start. Each answer
        // adds 1: Return and the click together make 2, and a button that kept silent when already
        // chosen would leave 0.
        QQuickItem* root = m_window.load(R"(Item {
            property int chosen: 0
            RadioTextButton { label: "a"; value: 1; groupValue: 1; focus: true; onChanged: value => parent.chosen += value }
        })");
        QVERIFY(root);
        QQuickItem* button = ViewWindow::find(root, "label", "a");
        button->forceActiveFocus();
        QTest::keyClick(&m_window, Qt::Key_Return);
        m_window.click(button);
        QCOMPARE(root->property("chosen").toInt(), 2);
    }

    // Also of one that comes in while the message stands there.
    void messagesKeepClearOfBars()
    {
        // The bar covers 420 to 600, the foot of the page. It registers itself while still hidden,
        // so the message may stand low until the bar is shown.
        QQuickItem* root = m_window.load(R"(Item {
            width: 400; height: 600
            ToastView { anchors.fill: parent }
            Item { id: bar; objectName: "bar"; y: 420; height: 180; width: 400; visible: false
                   Component.onCompleted: Toast.keepClearOf(bar) }
        })");
        QVERIFY(root);
        Toast::show(u"完成"_qs);
        const QQuickItem* message = ViewWindow::find(root, "text", u"完成"_qs)->parentItem();
        // Measures anew at each call, in scene coordinates, so that it can be compared with the
        // bar's y.
        const auto foot = [&] { return message->mapRectToScene(message->boundingRect()).bottom(); };
        QVERIFY(foot() > 500);
        ViewWindow::find(root, "objectName", "bar")->setVisible(true);
        // Nothing waits between showing the bar and this check: the message has to have moved by
        // the time setVisible returns.
        QVERIFY(foot() < 420);
    }

    void highlight_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QStringList>("words");
        QTest::addColumn<QString>("markup");
        const auto marked = [](const char* text) { return QStringLiteral("<font color=\"#ff0000\"><b>%1</b></font>").arg(text); };
        QTest::newRow("in any case") << "Say HELLO" << QStringList {"hello"} << "Say " + marked("HELLO");
        // Taken as a regular expression, a.b would mark acb as well.
        QTest::newRow("no pattern") << "a.b acb" << QStringList {"a.b"} << marked("a.b") + " acb";
        // Escaping covers marked and unmarked parts alike, so the <b> in the text is shown as
        // letters and doesn't act as a tag.
        QTest::newRow("no markup") << "1 < 2 <b>" << QStringList {"<"}
                                   << "1 " + marked("&lt;") + " 2 " + marked("&lt;") + "b&gt;";
        QTest::newRow("no words") << "a\nb" << QStringList {} << "a<br>b";
        // One full-width blank becomes four &nbsp;. Of the three blanks before b the middle one
        // becomes &nbsp;, as rich text would otherwise draw the run as a single blank.
        QTest::newRow("blanks") << u"　a   b"_qs << QStringList {"b"} << "&nbsp;&nbsp;&nbsp;&nbsp;a &nbsp; " + marked("b");
        // An empty string is found at every position, so it has to be passed over.
        QTest::newRow("an empty word") << "ab" << QStringList {""} << "ab";
    }
    void highlight()
    {
        QFETCH(QString, text);
        QFETCH(QStringList, words);
        QTEST(Highlight::markup(text, words, Qt::red, true), "markup");
    }
    void highlightAtOnePlace()
    {
        // Place and length decide, not the words: 2 and 2 mark the second 好。 and leave the equal
        // first one plain.
        QCOMPARE(Highlight::markupAt(u"好。好。"_qs, 2, 2, Qt::red), u"好。<font color=\"#ff0000\"><b>好。</b></font>"_qs);
        // With -1 as the place nothing is marked, but the text is escaped all the same.
        QCOMPARE(Highlight::markupAt(u"<好。"_qs, -1, 2, Qt::red), u"&lt;好。"_qs);
    }

    void marksAmongLatinLetters_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("narrowed");
        const auto row
            = [](const char* name, const QString& text, const QString& narrowed) { QTest::newRow(name) << text << narrowed; };
        row("English", u"“Alice’s” way…"_qs, u"\"Alice's\" way..."_qs);
        row("Chinese", u"“他说：‘走……’”"_qs, u"“他说：‘走……’”"_qs);
        row("Chinese around English", u"他说“OK”吧"_qs, u"他说“OK”吧"_qs);
        // The closing mark has a Latin letter before it and nothing behind, yet it stays wide like
        // its opening mark, which follows Chinese.
        row("Chinese before English", u"他说“OK”"_qs, u"他说“OK”"_qs);
        // Each mark is judged by its surroundings, not the text as a whole: the apostrophe is
        // narrowed while the quotation marks around 走 stay.
        row("both", u"第一章 Don’t “走”"_qs, u"第一章 Don't “走”"_qs);
        row("nothing else", u"……"_qs, u"……"_qs);
    }
    void marksAmongLatinLetters()
    {
        QFETCH(QString, text);
        QTEST(Marks::narrowed(text), "narrowed");
    }

    // Also when the text changes later.
    void titlesHaveNoGaps()
    {
        ThemeData theme = Theme::application();
        // Holds a copy from before the font is changed. The guard also runs when QSKIP or a failed
        // check leaves the function early, so later tests get the old theme back.
        const auto reset = qScopeGuard([before = theme] { Theme::setApplication(before); });
        theme.fontFamily = u"Noto Sans CJK SC"_qs;
        if (!QFontDatabase::hasFamily(theme.fontFamily))
            QSKIP("needs a Chinese font");
        // Chinese fonts draw the curly apostrophe as wide as a character, which leaves a gap in an
        // English title. The theme is set before loading, so the text is made with that font.
        Theme::setApplication(theme);
        QQuickItem* root = m_window.load(R"(Item { property string title: "Don’t"; AppText { text: title } })");
        QVERIFY(root);
        const QQuickItem* text = root->childItems().first();
        QCOMPARE(text->property("text").toString(), "Don't");
        // The new title has to arrive through the binding and be narrowed again, not just the
        // first one.
        root->setProperty("title", u"Alice’s"_qs);
        QCOMPARE(text->property("text").toString(), "Alice's");
    }

    void bookPanel_data()
    {
        QTest::addColumn<BookFields>("book");
        QTest::addColumn<QString>("label");
        QTest::addColumn<bool>("offered");
        const auto book = [](auto change) {
            BookFields fields;
            change(fields);
            return fields;
        };
        // Indexes start at 0, so 5 of 5 chapters lies one past the last: the book is read to its
        // end.
        const BookFields read = book([](BookFields& book) { book.totalChapterNum = book.durChapterIndex = 5; });
        QTest::newRow("being read") << book([](BookFields& book) { book.totalChapterNum = 5; }) << "book_markFinished" << true;
        QTest::newRow("read to its end") << read << "book_markReading" << true;
        QTest::newRow("complete") << book([](BookFields& book) { book.canUpdate = 0; }) << "book_markReading" << true;
        // A book without chapters has no end that could have been reached, so it isn't taken for a
        // finished one.
        QTest::newRow("without chapters") << BookFields() << "book_markFinished" << true;
        QTest::newRow("pinned") << book([](BookFields& book) { book.order = 1; }) << "common_unpin" << true;
        QTest::newRow("not pinned") << BookFields() << "common_pin" << true;
        QTest::newRow("on the shelf") << book([](BookFields& book) { book.shelf = true; }) << "shelf_shiftIn" << false;
        QTest::newRow("not on the shelf") << BookFields() << "shelf_shiftIn" << true;
    }
    void bookPanel()
    {
        QFETCH(BookFields, book);
        QFETCH(QString, label);
        const bool offered = offers(BookPanel::actions(std::make_shared<Book>(book)), label);
        QTEST(offered, "offered");
    }

    void bookActions()
    {
        BookFields fields;
        fields.bookUrl = QStringLiteral("https:") + "//a.b/1";
        fields.name = QStringLiteral("三体");
        const auto book = std::make_shared<Book>(fields);
        // Every step asks for the actions again, because what is offered depends on the book's
        // state at that moment. The book itself is shared, so the effects show in this pointer.
        run(BookPanel::actions(book), QStringLiteral("shelf_shiftIn"));
        // The action may finish after run() returns. Waiting for its effect keeps the next list
        // from being built on the old state.
        QTRY_VERIFY(book->shelf);
        run(BookPanel::actions(book), QStringLiteral("common_pin"));
        QTRY_VERIFY(book->order >= 1);
        // Deleting is offered only once the book has left the shelf, as the check after
        // shelf_shiftOut shows.
        QVERIFY(!offers(BookPanel::actions(book), QStringLiteral("common_delete")));
        run(BookPanel::actions(book), QStringLiteral("shelf_shiftOut"));
        QTRY_VERIFY(!book->shelf);
        QVERIFY(offers(BookPanel::actions(book), QStringLiteral("common_delete")));
        // What is advertised isn't a book.
        book->goods = std::make_shared<TaobaokeGoods>();
        // That goods are set is enough, though nothing was filled in; the book's other fields no
        // longer matter.
        QVERIFY(BookPanel::actions(book).isEmpty());
    }

private:
    ViewWindow m_window;
};

// The class stands in a .cpp file, so its moc output has to be included below, after the class is
// complete.
QTEST_MAIN(SmallViewsTest)
#include "small_views_test.moc"
