/*
 * Works the reader's menu, contents list, slider, tap zones and narration buttons with clicks and
 * keys, and compares the state of the logic afterwards. One imported book of 40 chapters is shared
 * by the tests, and each finds it in the chapter where the one before left it. Those that turn
 * chapters later on therefore compare with the index at their start. After each test the panels
 * are closed. Tests of what is decided at opening leave the book and open it again, which replaces
 * m_reader.
 */
#include "reader/screen_reader.h"
#include "reading_screen.h"
#include "settings/trans.h"
#include "ui/view_window.h"

#include <QAccessible>

using namespace reader;

class MenuTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_screen = std::make_unique<ReadingScreen>(QSize(400, 600));
        PrefsReadLayout::flip.set(FlipMode::direct);
        const QString path = FsEntities::cachePath() + "/menu.txt";
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        for (int i = 1; i <= 40; ++i)
            file.write(
                "第" + QByteArray::number(i) + "章 说书人\n" + QByteArray("　　夜已经很深了，雨还没有停。\n").repeated(10));
        // Closing writes out what is still buffered, so the import reads the whole text.
        file.close();
        const BookPtr book = ReadingScreen::import(path);
        QVERIFY(book);
        // Indexes count from 0, so this is the chapter headed 21. It leaves chapters on both sides
        // to turn to.
        book->durChapterIndex = 20;
        m_reader = m_screen->open(book);
        QTRY_VERIFY(m_reader->curPage().columns);
        QCOMPARE(m_reader->curPage().chIdx, 20);
        // The page still comes in.
        settle(m_screen->window());
    }
    void cleanupTestCase() { m_screen.reset(); }
    void cleanup()
    {
        m_reader->panel.home();
        // Bars that are still moving out could catch the first click of the next test.
        settle(m_screen->window());
    }

    // A tap beside the bars closes them; the page stays, and has the keyboard.
    void tapsBeside()
    {
        const QPoint middle(200, 300);
        m_screen->click(middle);
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::Menu);
        settle(m_screen->window());
        // The bar beside its buttons.
        m_screen->click({2, 20});
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::Menu);
        QTest::mouseClick(&m_screen->window(), Qt::RightButton, {}, {2, 20});
        QVERIFY(!m_reader->selection.exists());
        m_screen->click(middle);
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
        // The closing tap must not turn the page as well. The fixed 20 holds only as long as no
        // test before this one changes the chapter.
        QCOMPARE(m_reader->curPage().chIdx, 20);
        settle(m_screen->window());
        // The key turns to the next chapter only if the focus has gone back from the menu to the
        // page.
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(m_reader->curPage().chIdx, 21);
    }

    // The second click doesn't undo the first.
    void doubleClick()
    {
        m_reader->panel.show(Read3rdPanel::Menu);
        settle(m_screen->window());
        // Narration has a hidden one, too.
        const QQuickItem* beside = ViewWindow::find(m_screen->window().contentItem(), "label", Trans::tr("read_addBookmark"));
        QVERIFY(beside);
        // Searched among the neighbours of the bookmark button, so that the visible one of the two
        // is found.
        const QQuickItem* button = ViewWindow::find(beside->parentItem(), "label", Trans::tr("shelf_shiftOut"));
        QVERIFY(button);
        QTest::mouseDClick(&m_screen->window(), Qt::LeftButton, {}, ViewWindow::centre(button));
        QTRY_VERIFY(!m_reader->property("inShelf").toBool());
        // The check above passes as soon as the book is off the shelf. A second click that puts it
        // back would take effect a little later, so it is looked at again.
        QTest::qWait(300);
        QVERIFY(!m_reader->property("inShelf").toBool());
    }

    // English texts are longer than Chinese ones: narrow windows do with the symbols.
    void everyButtonInSight()
    {
        const Locale before = PrefsSystem::locale();
        const QSize size = m_screen->window().size();
        // Runs on every way out, also when a failed check returns early, so later tests get their
        // language and size back.
        const auto restore = qScopeGuard([&] {
            PrefsSystem::locale.set(before);
            m_screen->window().resize(size);
        });
        PrefsSystem::locale.set({QStringLiteral("en"), QStringLiteral("US")});
        m_reader->panel.show(Read3rdPanel::Menu);
        // The narrow width comes twice because the texts have to disappear again too, not just be
        // absent from the start.
        for (const auto& [width, withText] : {std::pair(375, false), std::pair(600, true), std::pair(375, false)}) {
            m_screen->window().resize(width, 667);
            settle(m_screen->window());
            const QQuickItem* last = ViewWindow::find(m_screen->window().contentItem(), "text", "TTS");
            QVERIFY(last);
            // The right edge of the last button has to lie within the window.
            QVERIFY(last->mapToScene({last->width(), 0}).x() <= width);
            const QQuickItem* refresh = ViewWindow::find(last->parentItem(), "text", "Refresh");
            QVERIFY(refresh);
            QCOMPARE(refresh->property("withText").toBool(), withText);
        }
    }

    void chosenChapter()
    {
        const qint64 before = m_reader->curPage().chIdx;
        m_reader->panel.show(Read3rdPanel::Toc);
        settle(m_screen->window());
        // The list is where the book is.
        const QQuickItem* row = ViewWindow::find(m_screen->window().contentItem(), "title", u"第%1章 说书人"_qs.arg(before + 3));
        QVERIFY(row);
        m_screen->click(ViewWindow::centre(row));
        QTRY_COMPARE(m_reader->curPage().chIdx, before + 2);
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::None);
    }

    // The pages turn when it is let go, not before.
    void draggedSlider()
    {
        PrefsReadControl::slidePage.set(false);
        const qint64 before = m_reader->curPage().chIdx;
        m_reader->panel.show(Read3rdPanel::Menu);
        settle(m_screen->window());
        // Recognised by its upper end, which is the number of chapters.
        const QQuickItem* slider = ViewWindow::find(m_screen->window().contentItem(), "to", 40);
        QVERIFY(slider);
        // A press alone turns nothing.
        m_screen->click(ViewWindow::centre(slider->property("handle").value<QQuickItem*>()));
        // Gives a turn that was wrongly started the time to show itself.
        QTest::qWait(100);
        QCOMPARE(m_reader->curPage().chIdx, before);
        const QPoint end = slider->mapToScene({slider->width() - 1, slider->height() / 2}).toPoint();
        // The last argument keeps the button pressed, so the state in the middle of a drag can be
        // looked at until release() ends it.
        m_screen->drag(slider->mapToScene({slider->width() / 2, slider->height() / 2}).toPoint(), end, 100, false);
        // The title already names the chapter under the handle while the page is still the old
        // one.
        QTRY_COMPARE(m_reader->slider.title(), "第40章 说书人");
        QCOMPARE(m_reader->curPage().chIdx, before);
        m_screen->release(end);
        QTRY_COMPARE(m_reader->curPage().chIdx, 39);
        QCOMPARE(m_reader->slider.value(), 40);
    }

    // The bars take their colours from the page, which has a dark side.
    void darkMode()
    {
        const bool wasDark = m_reader->theme.isDark();
        const QColor ground = m_reader->theme.data().secondaryContainer;
        m_reader->action.toggleDarkMode();
        QTRY_COMPARE(m_reader->theme.isDark(), !wasDark);
        // Compares the colour itself, as the flag could change without the bars following. The
        // second toggle has to bring back exactly the first colour.
        QVERIFY(m_reader->theme.data().secondaryContainer != ground);
        m_reader->action.toggleDarkMode();
        QTRY_COMPARE(m_reader->theme.data().secondaryContainer, ground);
    }

    // Shown once. One zone always opens the menu.
    void tapAreas()
    {
        // Taken before leaving, because m_reader is of no use afterwards.
        const BookPtr book = m_reader->book();
        m_screen->leave();
        // Without the stored value the book opens as if the zones had never been shown.
        Prefs::box().remove(PrefsReadControl::areaShown.key());
        m_reader = m_screen->open(book);
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::TapArea);
        settle(m_screen->window());
        // A click on a zone opens the list of actions, and the row is found by the action's key,
        // whatever the language.
        const auto choose = [&](const QPoint& zone, const char* action) {
            m_screen->click(zone);
            settle(m_screen->window());
            const QQuickItem* row = ViewWindow::find(m_screen->window().contentItem(), "modelData", action);
            QVERIFY(row);
            m_screen->click(ViewWindow::centre(row));
            settle(m_screen->window());
        };
        const QPoint middle(200, 300), above(200, 120);
        // Refused, since the middle is the only zone with the menu at this point. Once the zone
        // above has it, the same choice is accepted.
        choose(middle, "toc");
        QCOMPARE(PrefsReadActioin::actionCenter(), TapAreaAction::menu);
        choose(above, "menu");
        choose(middle, "toc");
        QCOMPARE(PrefsReadActioin::actionCenter(), TapAreaAction::toc);
        QVERIFY(!PrefsReadControl::areaShown());
        // Beside the zones.
        m_screen->click({200, 590});
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::None);
        QVERIFY(PrefsReadControl::areaShown());
        settle(m_screen->window());
        m_screen->click(middle);
        // The middle keeps this action after the test, so tests that open the menu by tapping
        // there have to run before.
        QTRY_COMPARE(m_reader->panel.panel(), Read3rdPanel::Toc);
    }

    // They stand in for the zones while a screen reader runs.
    void largeButtons()
    {
        // Calls the slot by name with what the accessibility bus would report, so no screen reader
        // has to run.
        const auto hear = [](bool hears) {
            const QVariantMap values {{"ScreenReaderEnabled", hears}};
            QMetaObject::invokeMethod(
                &ScreenReader::shared(), "onProperties", Q_ARG(QString, "org.a11y.Status"), Q_ARG(QVariantMap, values));
        };
        const auto restore = qScopeGuard([&] {
            hear(false);
            PrefsReadLayout::narrationButton.set(true);
            PrefsReadControl::areaShown.set();
        });
        const BookPtr book = m_reader->book();
        m_screen->leave();
        Prefs::box().remove(PrefsReadControl::areaShown.key());
        // Has to be known before the book is opened, because that is when the zones would be
        // shown.
        hear(true);
        m_reader = m_screen->open(book);
        QTRY_VERIFY(m_reader->curPage().columns);
        settle(m_screen->window());
        // In tapAreas() the same removed setting led to the panel with the zones.
        QCOMPARE(m_reader->panel.panel(), Read3rdPanel::None);
        // What has opened is said, and so is where a turn leads.
        QAccessibleInterface* pages = QAccessible::queryAccessibleInterface(m_screen->window().activeFocusItem());
        QVERIFY(pages);
        QCOMPARE(pages->text(QAccessible::Name), m_reader->bookName());
        QVERIFY(m_reader->placeText().startsWith(m_reader->chapterTitle()));

        // Presses Tab once and gives the label of the item that has the focus then.
        const auto afterTab = [this] {
            m_screen->type(Qt::Key_Tab);
            return m_screen->window().activeFocusItem()->property("label").toString();
        };
        QCOMPARE(afterTab(), Trans::tr("pref_read_action_prevPage"));
        m_reader->panel.show(Read3rdPanel::Menu);
        settle(m_screen->window());
        // While the menu is open Tab leads into it and not to the large buttons behind. Closing it
        // brings them back into the order.
        QCOMPARE(afterTab(), Trans::tr("common_back"));
        m_reader->panel.home();
        settle(m_screen->window());
        QCOMPARE(afterTab(), Trans::tr("pref_read_action_prevPage"));
        // The pages have the keyboard again.
        m_reader->action.hideNarrationButtons();
        const qint64 before = m_reader->curPage().chIdx;
        m_screen->type(Qt::Key_End);
        QTRY_COMPARE(m_reader->curPage().chIdx, before + 1);
    }

private:
    std::unique_ptr<ReadingScreen> m_screen;
    // Points to the logic of the book opened last and is set again by each test that reopens it.
    Reader3rdLogic* m_reader = nullptr;
};

QTEST_MAIN(MenuTest)
#include "menu_test.moc"
