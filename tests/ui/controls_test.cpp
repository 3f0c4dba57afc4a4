/*
 * Loads small QML snippets into one shared window, acts on them with mouse, keys, touch, wheel or
 * accessibility actions, and compares the properties, reports, pixels and accessible names that
 * result. `load` hands back the root item of a snippet, `ViewWindow::find` picks items below it by
 * the value of a property, and controls that report changes do so into a `log` that `logOf` reads.
 * The window and its theme live from `initTestCase` to `cleanupTestCase`, so a test that widens
 * the window sets it back to 400 by 600. Item pointers belong to the snippet loaded last and are
 * not used after the next `load`. Where a control works over time, the tests use the QTRY macros;
 * where nothing is to happen, they wait for a fixed time and then look.
 */
#include "settings/prefs_read_layout.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/theme.h"
#include "ui/window/hot_key_recorder.h"
#include "ui/window/lifted_finger.h"
#include "view_window.h"

#include <QAccessible>
#include <QKeyEvent>
#include <QPointingDevice>
#include <QSignalSpy>
#include <QStringListModel>

using namespace reader;

namespace {
// Notes each report of a control in its `log`.
const QByteArray logs = "property var log: []; function note(x) { log = log.concat([x]) }";

// The log is a JavaScript array in a `var` property, so it arrives as a QJSValue and has to be
// turned into a list. Comparing the whole list checks number, order and values of the reports at
// once. An item without a `log` gives an empty list, just like one that has reported nothing.
QVariantList logOf(const QQuickItem* item) { return item->property("log").value<QJSValue>().toVariant().toList(); }

// What a screen reader finds below it, by names.
QStringList toldBelow(QAccessibleInterface* told)
{
    // Walks depth first and puts a child before what lies below it; `told` itself is left out. A
    // row "a" holding a button "more" gives "a", "more". Children with empty names add empty
    // strings, so an empty result means that there are no children.
    QStringList names;
    for (int i = 0; i < told->childCount(); ++i) {
        QAccessibleInterface* child = told->child(i);
        names << child->text(QAccessible::Name);
        names << toldBelow(child);
    }
    return names;
}
}

// Qt Test runs the private slots in the order in which they stand here. A slot whose name ends in
// `_data` fills the table for the slot of the same name, which then runs once per row.
class ControlsTest : public QObject {
    Q_OBJECT

private slots:
    // Runs once before the tests. The theme set here holds for the whole run, so `focusStandsOut`
    // measures its pixels under fixed colours and light brightness.
    void initTestCase()
    {
        m_window = std::make_unique<ViewWindow>();
        Theme::setApplication(
            AlgorithmThemeData(PksAlgorithm::chroma, Brightness::light, QStringLiteral("system"), Color::fromArgb(0xFF674F55)));
    }
    // Destroys the window while the test run is still going on, not first with the test object.
    void cleanupTestCase() { m_window.reset(); }

    void aRowWithoutActionIsInert()
    {
        const QQuickItem* row = m_window->load("ListCell { title: 'a'; trailingText: 'b'; width: 300 }");
        QVERIFY(row);
        QVERIFY(!row->property("pressable").toBool());
        // The arrow is there in both cases and differs just in visibility; `find` must therefore
        // return an item here, as its result is used unchecked.
        QVERIFY(!ViewWindow::find(m_window->contentItem(), "name", "chevron_right")->isVisible());
        // The handler is what makes the row pressable. It writes into `title`, so the click can be
        // read from the row itself.
        row = m_window->load("ListCell { title: 'a'; trailingText: 'b'; width: 300; onTap: title = 'tapped' }");
        QVERIFY(ViewWindow::find(m_window->contentItem(), "name", "chevron_right")->isVisible());
        m_window->click(row);
        QCOMPARE(row->property("title").toString(), QStringLiteral("tapped"));
    }

    // Wherever the row is pressed, also on the switch itself.
    void aSwitchReportsOnce()
    {
        // The handler notes the new state but leaves `value` alone, so the switch stays at true.
        const QQuickItem* row
            = m_window->load("SwitchCell { " + logs + " width: 300; value: true; onChanged: now => note(now) }");
        QVERIFY(row);
        m_window->click(row);
        // As `value` is still true, the second press reports false again. A press handled by both
        // the row and the switch would add two entries and make the list too long.
        QCOMPARE(logOf(row), QVariantList {QVariant(false)});
        m_window->click(ViewWindow::find(m_window->contentItem(), "size", 18));
        QCOMPARE(logOf(row), (QVariantList {QVariant(false), QVariant(false)}));
    }

    void choicesTellScreenReadersTheirState()
    {
        // Here the handler writes the state back, so each press starts from the result of the one
        // before.
        QQuickItem* row = m_window->load("SwitchCell { width: 300; value: true; onChanged: now => value = now }");
        QVERIFY(row);
        // The interface is fetched once and asked again after each change, so its state has to
        // follow the item.
        QAccessibleInterface* told = QAccessible::queryAccessibleInterface(row);
        QCOMPARE(told->role(), QAccessible::CheckBox);
        QVERIFY(told->state().checked);
        // From true, three clicks give false, true, false. The loop ends unchecked, which the
        // toggle action below starts from.
        for (const bool isOn : {false, true, false}) {
            m_window->click(row);
            QCOMPARE(bool(told->state().checked), isOn);
        }
        // The action of a screen reader must go the way of a click: `value` changes here through
        // `onChanged`, and both the told state and the property end at true.
        told->actionInterface()->doAction(QAccessibleActionInterface::toggleAction());
        QVERIFY(told->state().checked);
        QVERIFY(row->property("value").toBool());
    }

    // Roles are stored as int so that they fit a plain table column. A `ListCell` without `onTap`
    // counts as mere text, and a `CheckmarkCell` that is not told to be chosen is an unchecked
    // radio button.
    void screenReadersAreToldWhatAControlIs_data()
    {
        QTest::addColumn<QByteArray>("view");
        QTest::addColumn<int>("role");
        QTest::addColumn<bool>("isChecked");
        QTest::newRow("choice") << QByteArray("ChoiceChip { text: 'a'; chosen: true }") << int(QAccessible::RadioButton) << true;
        QTest::newRow("other choice") << QByteArray("CheckmarkCell { title: 'a' }") << int(QAccessible::RadioButton) << false;
        QTest::newRow("entry") << QByteArray("AppButton { text: 'a'; role: Accessible.MenuItem }") << int(QAccessible::MenuItem)
                               << false;
        QTest::newRow("tab") << QByteArray("AppButton { text: 'a'; role: Accessible.PageTab }") << int(QAccessible::PageTab)
                             << false;
        QTest::newRow("inert row") << QByteArray("ListCell { title: 'a' }") << int(QAccessible::StaticText) << false;
        QTest::newRow("text") << QByteArray("AppText { text: 'a' }") << int(QAccessible::StaticText) << false;
    }
    void screenReadersAreToldWhatAControlIs()
    {
        QFETCH(QByteArray, view);
        QFETCH(bool, isChecked);
        // A failed `load` gives a null object and so a null interface; the check below covers
        // both.
        QAccessibleInterface* told = QAccessible::queryAccessibleInterface(m_window->load(view));
        QVERIFY(told);
        // QTEST compares with the column of that name directly, which is why `role` is not fetched
        // above.
        QTEST(int(told->role()), "role");
        QCOMPARE(told->text(QAccessible::Name), QStringLiteral("a"));
        QCOMPARE(bool(told->state().checked), isChecked);
        // What a button shows, its name says.
        QCOMPARE(toldBelow(told), QStringList());
    }

    void typedTextIsTold()
    {
        QVERIFY(m_window->load("TextBox { label: 'a'; text: 'typed'; width: 300 }"));
        // Goes through the window, as a screen reader does, and expects the field itself as its
        // first child rather than some wrapper around it.
        QAccessibleInterface* field = QAccessible::queryAccessibleInterface(m_window.get())->child(0);
        QCOMPARE(field->role(), QAccessible::EditableText);
        QVERIFY(field->textInterface());
        // The end offset is exclusive: 0 to 5 takes in the five letters of "typed".
        QCOMPARE(field->textInterface()->text(0, 5), QStringLiteral("typed"));
    }

    // The view keeps their cells for others.
    void rowsThatHaveLeftAreSilent()
    {
        // The model stands on the stack while the grid in the window uses it, so the grid has to
        // be gone before this function ends; the last `load` sees to that.
        QStringListModel model({"a", "b", "c", "d", "e"});
        // `edit` is a role name of QStringListModel, so the delegate gets its text through the
        // required property. `tapped` is appended to rather than set, so a second press of the
        // same row would show as "ee".
        const QQuickItem* grid = m_window->load(R"(AdaptiveGrid {
            property string tapped
            width: 400; height: 600; gradual: true; reuseItems: true
            delegate: ListCell {
                required property string edit
                title: edit
                trailing: IconButton { label: "more"; symbol: "add" }
                onTap: GridView.view.parent.tapped += edit
            }
        })",
            {{"model", QVariant::fromValue<QObject*>(&model)}});
        QVERIFY(grid);
        const QAccessibleInterface* window = QAccessible::queryAccessibleInterface(m_window.get());
        QCOMPARE(window->childCount(), 1);
        QAccessibleInterface* list = window->child(0);
        QCOMPARE(list->role(), QAccessible::List);
        // With `gradual` the cells are not there at once, hence the repeated comparison. Each row
        // must come right before its own button, in the order of the model.
        QTRY_COMPARE(toldBelow(list), QStringList({"a", "more", "b", "more", "c", "more", "d", "more", "e", "more"}));
        // This interface is kept beyond the removal of its row, as a screen reader may do.
        QAccessibleInterface* last = list->child(4);
        QCOMPARE(last->parent(), list);
        // The press must work while the row is still there; otherwise the silence checked later
        // would prove nothing.
        last->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
        QCOMPARE(grid->property("tapped").toString(), QStringLiteral("e"));
        // Removes d and e first, then a and b, which leaves c alone. Taking the rear first keeps
        // the positions of the front rows unchanged for the second call.
        model.removeRows(3, 2);
        model.removeRows(0, 2);
        QTRY_COMPARE(toldBelow(list), QStringList({"c", "more"}));
        // The row of `last` has left the model. Pressing it must neither tap again nor tap for
        // another row, so `tapped` stays "e".
        last->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
        QCOMPARE(grid->property("tapped").toString(), QStringLiteral("e"));
        // The cells that serve again stand in another order.
        model.setStringList({"c", "f"});
        // The names must follow the rows of the model, whatever the order in which the reused
        // cells lie in the item tree.
        QTRY_COMPARE(toldBelow(list), QStringList({"c", "more", "f", "more"}));
        // Replaces the grid before `model` is destroyed.
        m_window->load("Item { }");
    }

    // The cells come bit by bit, and what has the focus is to be in sight.
    void otherCellsBeginWithTheFirstRow()
    {
        // One property switches delegate, column count, cell height and padding together, so the
        // grid has to lay itself out anew while a cell has the focus.
        QQuickItem* grid = m_window->load(R"(AdaptiveGrid {
            property bool covers: true
            width: 400; height: 600; focus: true; gradual: true; reuseItems: true; model: 60
            phoneColumns: covers ? 3 : 1
            itemHeight: covers ? itemWidth / 0.66 + 46 : 92
            padding: covers ? 16 : 8
            delegate: covers ? cover : row
            Component { id: cover; PressArea { required property int index } }
            Component { id: row; PressArea { required property int index } }
        })");
        QVERIFY(grid);
        m_window->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        grid->forceActiveFocus();
        // Moves the focus from the grid into a cell, which gives the grid something to keep in
        // sight during the switches below.
        QTest::keyClick(m_window.get(), Qt::Key_Down);
        // A fixed wait, not a repeated comparison: the place must still be right after the cells
        // have come, and a QTRY could pass before a late jump.
        QTest::qWait(300);
        // The first row stands below the padding, so the top of the content is minus the padding:
        // -16 for covers, and -8 for rows after the switch.
        QCOMPARE(grid->property("contentY").toInt(), -16);
        // The way back to covers is checked too, as the padding then grows from 8 to 16 and an
        // unchanged place would cut off half of it.
        grid->setProperty("covers", false);
        QTest::qWait(300);
        QCOMPARE(grid->property("contentY").toInt(), -8);
        grid->setProperty("covers", true);
        QTest::qWait(300);
        QCOMPARE(grid->property("contentY").toInt(), -16);
    }

    // `start` is spliced into the snippet as it is, `button` is the symbol on the button, and
    // `reports` is the full log expected. From 9 with a step of 3 one tap gives 12, though `max`
    // is 10. Held plus passes 999 without a report, while held minus reports 1 and 0 on its way
    // and 0 once more.
    void numberStepper_data()
    {
        QTest::addColumn<QByteArray>("start");
        QTest::addColumn<QString>("button");
        QTest::addColumn<bool>("held");
        QTest::addColumn<QVariantList>("reports");
        QTest::newRow("tap") << QByteArray("value: 5") << "add" << false << QVariantList {6};
        QTest::newRow("the last step may pass the bound")
            << QByteArray("value: 9; max: 10; step: 3") << "add" << false << QVariantList {12};
        QTest::newRow("at the bound") << QByteArray("value: 0") << "remove" << false << QVariantList {};
        QTest::newRow("held plus reports at its end") << QByteArray("value: 998") << "add" << true << QVariantList {1000};
        QTest::newRow("held minus reports each step") << QByteArray("value: 2") << "remove" << true << QVariantList {1, 0, 0};
    }
    void numberStepper()
    {
        QFETCH(QByteArray, start);
        QFETCH(QString, button);
        QFETCH(bool, held);
        QFETCH(QVariantList, reports);
        const QQuickItem* stepper = m_window->load("NumberStepper { " + logs + start + "; onChanged: now => note(now) }");
        QVERIFY(stepper);
        // The condition is true at once for a tap. A held button waits until `current` has reached
        // the last expected value. `held` is asked first, so `last()` is not called on the empty
        // list of the row "at the bound"; a held row needs at least one report.
        m_window->hold(ViewWindow::find(m_window->contentItem(), "symbol", button),
            [&] { return !held || stepper->property("current") == reports.last(); });
        QCOMPARE(logOf(stepper), reports);
    }

    // Checks three ways to change the value: the held button, the setting itself and a drag.
    void slideStepper()
    {
        const QQuickItem* stepper = m_window->load(
            "SlideStepper { " + logs + " width: 380; value: 3; max: 5; listenKey: 'column'; onChanged: now => note(now) }");
        QVERIFY(stepper);
        // From 3 to 5 the value passes 4, yet the log may hold just the 5.
        m_window->hold(
            ViewWindow::find(m_window->contentItem(), "symbol", "add"), [&] { return stepper->property("current") == 5; });
        QCOMPARE(logOf(stepper), QVariantList {QVariant(5)});
        // The setting is written from outside the control. The value shown must follow through
        // `listenKey`, but this is no choice of the user: the log still has one entry when it is
        // counted during the drag.
        PrefsReadLayoutOld::column.set(1);
        QCOMPARE(stepper->property("current").toInt(), 1);

        const QQuickItem* slider = ViewWindow::find(m_window->contentItem(), "stepSize", 1.0);
        // Starts at a fifth of the width and at half the height; mouse events need this place in
        // window coordinates.
        const QPoint start = slider->mapToScene({slider->width() * 0.2, slider->height() / 2}).toPoint();
        QTest::mousePress(m_window.get(), Qt::LeftButton, {}, start);
        // Eight moves of a tenth of the width lead from 20% to the right end. Moving alone must
        // not report, so the log keeps its size until the release.
        for (int step = 1; step <= 8; ++step)
            QTest::mouseMove(m_window.get(), start + QPoint(int(slider->width()) * step / 10, 0));
        QCOMPARE(logOf(stepper).size(), 1);
        // Lets go a fifth of the width beyond the right end; the value reported is held to the
        // maximum of 5.
        QTest::mouseRelease(m_window.get(), Qt::LeftButton, {}, start + QPoint(int(slider->width()), 0));
        QCOMPARE(logOf(stepper), (QVariantList {QVariant(5), QVariant(5)}));
    }

    // 719 and 720 lie on both sides of the width at which a second column begins.
    void columnsFollowTheWindow_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<int>("columns");
        QTest::newRow("300") << 300 << 1;
        QTest::newRow("719") << 719 << 1;
        QTest::newRow("720") << 720 << 2;
        QTest::newRow("1100") << 1100 << 3;
    }
    void columnsFollowTheWindow()
    {
        QFETCH(int, width);
        QFETCH(int, columns);
        // The snippet holds the same four cells twice, once as written items with `n` from 0 to 3
        // and once from a model with `n` from 10 to 13, so one loop can check both.
        m_window->resize(width, 600);
        // The items of a section and the rows of a model stand alike.
        QQuickItem* view = m_window->load("CollectionView { width: " + QByteArray::number(width)
            + "; height: 600\n"
              "CollectionSection { title: 'a'\n"
              "  Item { property int n: 0 } Item { property int n: 1 } Item { property int n: 2 } Item { property int n: 3 } }\n"
              "CollectionSection { title: 'b'; model: 4; delegate: Item { required property int index; property int n: 10 + "
              "index } } }");
        QVERIFY(view);
        // 13 is the last cell of the second section; the measuring starts once it is there.
        QTRY_VERIFY(ViewWindow::find(view, "n", 13));
        // 32 comes off the width, and 16 for each gap between columns; the rest is shared out. For
        // 720 and two columns that is (720 - 32 - 16) / 2 = 336.
        const double expected = (width - 32 - (columns - 1) * 16) / double(columns);
        for (const int first : {0, 10}) {
            for (int i = 0; i < 4; ++i) {
                const QQuickItem* cell = ViewWindow::find(view, "n", first + i);
                QVERIFY(cell);
                QVERIFY(std::abs(cell->width() - expected) <= 1);
                QCOMPARE(cell->height(), 50.0);
                // Measured from the first cell of the same section, so title lines and earlier
                // sections do not matter.
                const QPointF place = cell->mapToItem(ViewWindow::find(view, "n", first), {0, 0});
                // The remainder gives the column and the whole division below gives the row. With
                // two columns at 720, cell 3 stands at x = 352 and y = 58, that is a height of 50
                // and a gap of 8. Rounded widths can add up across columns, so x has more leeway
                // than the width.
                QVERIFY(std::abs(place.x() - i % columns * (expected + 16)) <= 3);
                QCOMPARE(place.y(), i / columns * 58.0);
            }
        }
        m_window->resize(400, 600);
    }

    void tabsFollowTheList()
    {
        // `changedAt` keeps where the list stood when the current tab last changed, which tells
        // later whether the tab changed before or after the scrolling.
        QQuickItem* view
            = m_window->load("CollectionView { tabs: true; width: 400; height: 600\n"
                             "property real changedAt; onCurrentIndexChanged: changedAt = area.contentY\n"
                             "CollectionSection { title: 'a'; model: 100; delegate: Item { property string part: 'a' } }\n"
                             "CollectionSection { title: 'b' }\n"
                             "CollectionSection { title: 'c'; model: 100; delegate: Item { property string part: 'c' } }\n"
                             "CollectionSection { title: 'd'; Item { } } }");
        QVERIFY(view);
        // Knows the list by its content height: 200 rows of 58 are well above 5000. Until the
        // layout has got that far there is no such child and the result is null, so the caller
        // repeats the search.
        const auto find = [view] {
            const auto children = view->childItems();
            const auto isLong = [](const QQuickItem* child) { return child->property("contentHeight").toDouble() > 5000; };
            const auto found = std::ranges::find_if(children, isLong);
            return found == children.end() ? nullptr : *found;
        };
        QTRY_VERIFY(find());
        QQuickItem* list = find();
        // A title line of 40, 100 rows of 58 without the last gap; then a title line and a gap of 16.
        const double b = 40 + 100 * 58 - 8;
        // `b` is 5832 and `c` is 5888: the tops of the second and third title lines, measured from
        // the start of the list.
        const double c = b + 40 + 16;
        // A section becomes current when its title is within 10 of the top. At 5821.5 the first is
        // still current, at 5822 the second; the same holds around 5878 for the third.
        for (const auto& [place, section] : {std::pair(b - 10.5, 0), {b - 10, 1}, {c - 10.5, 1}, {c - 10, 2}}) {
            list->setProperty("contentY", place);
            QCOMPARE(view->property("currentIndex").toInt(), section);
        }
        // The last section is too short to bring its title to the top. The end of the list makes
        // it current all the same.
        list->setProperty("contentY", list->property("contentHeight").toDouble() - list->height());
        QCOMPARE(view->property("currentIndex").toInt(), 3);

        // The highlight waits for the end of the way.
        m_window->click(ViewWindow::find(view, "text", "c"));
        // The way leads back from the fourth section to the third. Once the index has changed, the
        // list must already stand exactly at `c`, without further waiting.
        QTRY_COMPARE(view->property("currentIndex").toInt(), 2);
        QCOMPARE(view->property("changedAt").toDouble(), c);
        QCOMPARE(list->property("contentY").toDouble(), c);
        // Only what can be seen is there.
        settle(*m_window);
        // 600 has room for about ten rows of 58, so 15 leaves a little for cells kept ready. The
        // rows of the first section end 56 above the view, so few of them may remain.
        QVERIFY(ViewWindow::count(view, "part", "c") < 15);
        QVERIFY(ViewWindow::count(view, "part", "a") < 3);

        // Where nothing can scroll, no other section comes to the top.
        view = m_window->load("CollectionView { tabs: true; width: 400; height: 600\n"
                              "CollectionSection { title: 'a'; Item { } }\n"
                              "CollectionSection { title: 'b'; Item { } } }");
        m_window->click(ViewWindow::find(view, "text", "b"));
        // The index is to stay as it is, so the wait gives a wrong change the time to show itself.
        QTest::qWait(350);
        QCOMPARE(view->property("currentIndex").toInt(), 0);
    }

    // Down to its end; there the wheel is for what lies around it.
    void theWheelScrollsTabs()
    {
        // Both can scroll: the page down and the tab row inside it sideways. A turn over the tabs
        // could therefore move either of them.
        QQuickItem* page = m_window->load("Flickable { width: 200; height: 100; contentHeight: 500\n"
                                          "TabRow { width: 200; titles: Array.from({length: 9}, (_, i) => 'group ' + i) } }");
        QVERIFY(page);
        QQuickItem* tabs = ViewWindow::find(page, "currentIndex", 0);
        const double end = tabs->property("contentWidth").toDouble() - 200;
        // The way must be longer than one turn of 120, or the first comparison below would meet
        // the end already.
        QVERIFY(end > 200);
        // One notch downwards with the pointer over the tabs. The event has no sideways part, so
        // the row has to turn a vertical wheel into a sideways movement.
        const auto turn = [this] {
            const QPointF place(50, 20);
            QWheelEvent event(place, m_window->mapToGlobal(place), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
            QGuiApplication::sendEvent(m_window.get(), &event);
        };
        turn();
        // One notch moves the row by 120, and does so at once.
        QCOMPARE(tabs->property("contentX").toDouble(), 120);
        while (tabs->property("contentX").toDouble() < end)
            turn();
        // While the tabs still had somewhere to go, the page must not have moved.
        QCOMPARE(page->property("contentY").toDouble(), 0);
        // The tabs are at their end, so this turn belongs to the page. That one may move over
        // time, hence the repeated check.
        turn();
        QTRY_VERIFY(page->property("contentY").toDouble() > 0);
    }

    void theFocusStaysInSight()
    {
        // The empty `onTap` matters: a row without a handler is inert and no stop for the Tab key.
        QQuickItem* view = m_window->load(
            "CollectionView { width: 400; height: 600\n"
            "CollectionSection { model: 40; delegate: ListCell { required property int index; title: index; onTap: {} } } }");
        QVERIFY(view);
        // Keys and active focus need an active window, so the test waits until the system has
        // granted it.
        m_window->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        for (int i = 0; i < 40; ++i) {
            QTest::keyClick(m_window.get(), Qt::Key_Tab);
            // Lets the event loop run, so that the list can scroll and bring further cells before
            // the focus is looked at.
            QTest::qWait(1);
            const QQuickItem* focus = m_window->activeFocusItem();
            QCOMPARE(focus->property("title").toString(), QString::number(i));
            // The whole cell must lie in the view, not just a part of it.
            QVERIFY(QRectF(0, 0, 400, 600).contains(focus->mapRectToScene({0, 0, focus->width(), focus->height()})));
        }
    }

    // A press leaves it where it is: the hand hardly ever holds still.
    void theLineOneTypesInStaysInSight()
    {
        // The backslash is doubled so that QML, not C++, turns `\n` into a line break inside the
        // text.
        QQuickItem* area
            = m_window->load("ScrollArea { width: 400; height: 300\n"
                             "TextBox { newLines: true; width: 400; text: 'a line\\n'.repeat(8) } Item { height: 90; width: 1 }\n"
                             "TextBox { objectName: 'box'; newLines: true; width: 400; text: 'a line\\n'.repeat(9) } }");
        QVERIFY(area);
        m_window->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        // Presses 2 above the lower edge and moves by one pixel before letting go. Were the area
        // to scroll on the press, the text would slide away under the pointer and the small move
        // would select some of it.
        QTest::mousePress(m_window.get(), Qt::LeftButton, {}, {20, 298});
        QTest::mouseMove(m_window.get(), {21, 298});
        QTest::mouseRelease(m_window.get(), Qt::LeftButton, {}, {21, 298});
        const QQuickItem* field = m_window->activeFocusItem();
        // Makes sure that a text field has the focus; other items have no cursor rectangle.
        QVERIFY(field->property("cursorRectangle").isValid());
        QCOMPARE(field->property("selectedText").toString(), QString());
        // Typing, unlike the press, has to bring the line into view.
        QTest::keyClick(m_window.get(), Qt::Key_X);
        // The rectangle is in the coordinates of the field and is mapped to the area, whose
        // visible part runs from 0 to 300.
        const QRectF line = field->mapRectToItem(area, field->property("cursorRectangle").toRectF());
        QVERIFY2(line.top() >= 0 && line.bottom() <= 300, qPrintable(QString::number(line.bottom())));
    }

    void arrowsMoveThroughAGrid()
    {
        // 720 is the smallest width tested with two columns, so even indexes stand on the left and
        // odd ones on the right.
        m_window->resize(720, 600);
        // 101 cells fill 50 rows of two and leave cell 100 alone in the last row.
        QQuickItem* grid = m_window->load(
            "AdaptiveGrid { width: 720; height: 600; focus: true; model: 101; property int tapped: -1\n"
            "delegate: ListCell { required property int index; title: index; onTap: GridView.view.parent.tapped = index } }");
        QVERIFY(grid);
        m_window->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        grid->forceActiveFocus();
        // Returns the title of the cell that has the focus after the key, or a text that matches
        // no title if the cell is not wholly visible. One comparison so checks both the target and
        // the scrolling.
        const auto press = [&](Qt::Key key) {
            QTest::keyClick(m_window.get(), key);
            const QQuickItem* cell = m_window->activeFocusItem();
            const bool visible = QRectF(0, 0, 720, 600).contains(cell->mapRectToScene({0, 0, cell->width(), cell->height()}));
            return visible ? cell->property("title").toString() : QStringLiteral("out of sight");
        };
        // The grid itself has the focus at first, so the first arrow just enters it at cell 0.
        QCOMPARE(press(Qt::Key_Down), QStringLiteral("0"));
        QCOMPARE(press(Qt::Key_Right), QStringLiteral("1"));
        // Goes down the right column: row 1 holds 3, row 49 holds 99.
        for (int row = 1; row <= 49; ++row)
            QCOMPARE(press(Qt::Key_Down), QString::number(2 * row + 1));
        // Below 99 there is no cell, since 101 would be past the end. The focus goes to the last
        // cell instead of staying.
        QCOMPARE(press(Qt::Key_Down), QStringLiteral("100"));
        QTest::keyClick(m_window.get(), Qt::Key_Return);
        QCOMPARE(grid->property("tapped").toInt(), 100);
        QCOMPARE(press(Qt::Key_Home), QStringLiteral("0"));
        m_window->resize(400, 600);
    }

    void slidePanel()
    {
        // The aliases bring the panel's properties to the root item, which is the one the test can
        // reach.
        QQuickItem* panel = m_window->load(
            "Item { width: 400; height: 600; property alias show: panel.show; property alias shown: panel.shown\n"
            "SlidePanel { id: panel; show: true; Rectangle { implicitHeight: 50; property string part: 'bar' } } }");
        QVERIFY(panel);
        QTest::qWait(50);
        // `show` is true from the start, yet the panel stays hidden: it waits for a change of
        // `show`.
        QCOMPARE(panel->property("shown").toDouble(), 0.0);
        // Both writes happen without a turn of the event loop between them, and the panel must
        // still take them as a new wish to be shown.
        panel->setProperty("show", false);
        panel->setProperty("show", true);
        QTRY_COMPARE(panel->property("shown").toDouble(), 1.0);
        // Fully shown, the bar of 50 stands at the foot: 600 - 50 = 550.
        QCOMPARE(ViewWindow::find(panel, "part", "bar")->mapToItem(panel, {0, 0}), QPointF(0, 550));
        panel->setProperty("show", false);
        // Once hidden, the content is no longer to be found at all.
        QTRY_VERIFY(!ViewWindow::find(panel, "part", "bar"));
    }

    void twoFingers()
    {
        QQuickItem* area
            = m_window->load("TwoFingerTapDetector { property int taps: 0; width: 400; height: 600; onTwoFingerTap: ++taps }");
        QVERIFY(area);
        QPointingDevice* device = QTest::createTouchDevice();
        const auto taps = [&] { return area->property("taps").toInt(); };
        const QPoint place(50, 50);
        // Each statement sends one touch event: the sequence is sent when the temporary object
        // ends with the statement.
        QTest::touchEvent(m_window.get(), device).press(0, place);
        QCOMPARE(taps(), 0);
        // The finger that rests has to be listed as stationary, or the event would not speak of
        // two fingers. The tap counts with the second press, before any finger is lifted.
        QTest::touchEvent(m_window.get(), device).stationary(0).press(1, place * 2);
        QCOMPARE(taps(), 1);
        QTest::touchEvent(m_window.get(), device).stationary(0).release(1, place * 2);
        // The first finger never left, and another second finger counts as a new tap.
        QTest::touchEvent(m_window.get(), device).stationary(0).press(2, place * 2);
        QCOMPARE(taps(), 2);
        QTest::touchEvent(m_window.get(), device).release(0, place).release(2, place * 2);

        // A cancelled finger is gone.
        QTest::touchEvent(m_window.get(), device).press(3, place);
        // The cancel event carries no points and is sent by hand. Finger 3 is never released, so a
        // detector that still counted it would take finger 4 for the second and report a third
        // tap.
        QTouchEvent cancel(QEvent::TouchCancel, device);
        QCoreApplication::sendEvent(m_window.get(), &cancel);
        QTest::touchEvent(m_window.get(), device).press(4, place);
        QCOMPARE(taps(), 2);
        // Leaves no finger down on the window for the tests that follow.
        QTest::touchEvent(m_window.get(), device).release(4, place);
    }

    // Where nothing scrolls, no list takes the finger from what it meets.
    void swipesPressNothing()
    {
        // Has a name so that it lives to the end of the test; a temporary would be gone after this
        // line.
        const LiftedFinger lifted(*m_window);
        QQuickItem* area = m_window->load(R"(
            ScrollArea {
                id: area
                property int presses: 0
                width: 400; height: 600
                PressArea {
                    property string part: "button"
                    width: 400; height: 100
                    onClicked: ++area.presses
                }
                AppSlider { property string part: "slider"; width: 400; height: 100 }
            })");
        QVERIFY(area);
        QQuickItem* button = ViewWindow::find(area, "part", "button");
        QQuickItem* slider = ViewWindow::find(area, "part", "slider");
        QPointingDevice* device = QTest::createTouchDevice();
        // Puts a finger on the middle of the item, moves it along `way` in four equal parts and
        // lifts it at the end. The parts matter, as the controls have to decide on the direction
        // while the finger is moving.
        const auto draw = [&](const QQuickItem* item, QPoint way) {
            const QPoint from = ViewWindow::centre(item);
            QTest::touchEvent(m_window.get(), device).press(0, from);
            for (int part = 1; part <= 4; ++part)
                QTest::touchEvent(m_window.get(), device).move(0, from + way * part / 4);
            QTest::touchEvent(m_window.get(), device).release(0, from + way);
        };
        // 40 down against 3 sideways is a swipe. It must neither click the button nor set the
        // slider.
        draw(button, {3, 40});
        draw(slider, {3, 40});
        QCOMPARE(area->property("presses").toInt(), 0);
        QCOMPARE(slider->property("value").toDouble(), 0.0);
        // A press that was given up must not leave a control looking pressed.
        QVERIFY(!button->property("pressed").toBool() && !slider->property("pressed").toBool());

        // Moving by 2 and 4 is still a tap.
        draw(button, {2, 4});
        draw(slider, {100, 20});
        QCOMPARE(area->property("presses").toInt(), 1);
        // From the middle, 100 of 400 to the right leads to about 0.75. The 20 downwards do not
        // turn this into a swipe, as the sideways part is larger.
        QVERIFY(slider->property("value").toDouble() > 0.7);
        // Qt Quick looks again what is hovered when something has moved.
        draw(button, {});
        // A change of size makes Qt Quick look again; the place where the finger was lifted must
        // not count as a pointer resting there.
        button->setHeight(120);
        QTest::qWait(50);
        QVERIFY(!button->property("hovered").toBool());
    }

    // Empty `caps` mean that the key is refused. A letter needs more than Shift, while F5 is
    // content with it. Shift pressed alone is refused although its own flag is set, but upon Ctrl
    // it makes a pair. The keypad flag is no cap of its own; it turns "5" into "Num 5".
    void hotKeys_data()
    {
        constexpr int scanQ = 24;
        constexpr int scan1 = 10;
        constexpr int scanShift = 50;
        QTest::addColumn<int>("key");
        QTest::addColumn<int>("scanCode");
        QTest::addColumn<int>("modifiers");
        QTest::addColumn<QStringList>("caps");
        QTest::newRow("a letter alone") << int(Qt::Key_Q) << scanQ << 0 << QStringList();
        QTest::newRow("a modifier alone") << int(Qt::Key_Shift) << scanShift << int(Qt::ShiftModifier) << QStringList();
        QTest::newRow("letter") << int(Qt::Key_Q) << scanQ << int(Qt::ControlModifier) << QStringList {"Ctrl", "Q"};
        QTest::newRow("the key counts, not what it writes")
            << int(Qt::Key_Exclam) << scan1 << int(Qt::ShiftModifier | Qt::AltModifier) << QStringList {"Alt", "Shift", "1"};
        QTest::newRow("number pad") << int(Qt::Key_5) << 84 << int(Qt::ControlModifier | Qt::KeypadModifier)
                                    << QStringList {"Ctrl", "Num 5"};
        QTest::newRow("beside the left Shift")
            << int(Qt::Key_Less) << 94 << int(Qt::ControlModifier) << QStringList {"Ctrl", "<"};
        QTest::newRow("the last of all") << int(Qt::Key_F24) << 202 << int(Qt::ControlModifier) << QStringList {"Ctrl", "F24"};
        QTest::newRow("a capital") << int(Qt::Key_Q) << scanQ << int(Qt::ShiftModifier) << QStringList();
        QTest::newRow("F-key with Shift") << int(Qt::Key_F5) << 71 << int(Qt::ShiftModifier) << QStringList {"Shift", "F5"};
        QTest::newRow("modifier upon modifier")
            << int(Qt::Key_Shift) << scanShift << int(Qt::ControlModifier | Qt::ShiftModifier) << QStringList {"Ctrl", "Shift"};
    }
    void hotKeys()
    {
        QFETCH(int, key);
        QFETCH(int, scanCode);
        QFETCH(int, modifiers);
        QFETCH(QStringList, caps);
        QQuickItem* picker = m_window->load("HotKeyPicker { " + logs + " width: 200; onChanged: note(1) }");
        QVERIFY(picker);
        m_window->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        // The click gives the recorder the focus, without which the key below would not reach it.
        m_window->click(picker);
        // Looked up by its C++ type, as it lies somewhere inside the picker.
        auto* recorder = picker->findChild<HotKeyRecorder*>();
        QVERIFY(recorder->hasActiveFocus());
        // Built by hand because QTest::keyClick takes no scan code, and the recorder needs it to
        // tell "1" from the "!" that is written with Shift.
        QKeyEvent event(QEvent::KeyPress, key, Qt::KeyboardModifiers(modifiers), quint32(scanCode), 0, 0);
        QCoreApplication::sendEvent(m_window.get(), &event);
        QCOMPARE(recorder->caps(), caps);
        // An accepted combination is reported exactly once, a refused one not at all.
        QCOMPARE(logOf(picker).size(), caps.isEmpty() ? 0 : 1);

        // A click beside the picker, which is 200 wide, must end the recording.
        QTest::mouseClick(m_window.get(), Qt::LeftButton, {}, {300, 500});
        QVERIFY(!recorder->hasActiveFocus());
    }

    // Someone who uses the keyboard finds it on any ground.
    void focusStandsOut_data()
    {
        QTest::addColumn<QByteArray>("control");
        QTest::newRow("filled button") << QByteArray("AppButton { kind: 'filled'; text: 'a'; width: 200; height: 40 }");
        QTest::newRow("chosen") << QByteArray("ChoiceChip { chosen: true; text: 'a'; width: 200; height: 40 }");
        QTest::newRow("row") << QByteArray("ListCell { title: 'a'; width: 200; height: 40; onTap: { } }");
        // The same focus mark on light, middle, dark and strongly coloured grounds: a mark of one
        // fixed colour could vanish on one of them.
        for (const char* ground : {"white", "#808080", "black", "red"})
            QTest::newRow(ground) << QByteArray("PressArea { id: area; width: 200; height: 40; background: Rectangle { color: '")
                    + ground + "'; StateLayer { control: area } } }";
    }
    void focusStandsOut()
    {
        QFETCH(QByteArray, control);
        QQuickItem* item = m_window->load(control);
        QVERIFY(item);
        // Relative luminance with a plain power of 2.2 for the channels. The 0.05 is part of the
        // usual contrast formula: white on black gives 1.05 / 0.05 = 21, and the division below
        // never meets zero.
        const auto luminance = [](QRgb pixel) {
            const auto linear = [](int channel) { return std::pow(channel / 255.0, 2.2); };
            return 0.2126 * linear(qRed(pixel)) + 0.7152 * linear(qGreen(pixel)) + 0.0722 * linear(qBlue(pixel)) + 0.05;
        };
        const QImage before = m_window->grabWindow();
        // `visualFocus` needs a keyboard reason; focus set without one would not be marked.
        item->forceActiveFocus(Qt::TabFocusReason);
        QVERIFY(item->property("visualFocus").toBool());
        const QImage after = m_window->grabWindow();
        int changed = 0;
        for (int y = 0; y < 40; ++y) {
            for (int x = 0; x < 200; ++x) {
                const double was = luminance(before.pixel(x, y)), is = luminance(after.pixel(x, y));
                // Counts pixels whose contrast with their former self is at least 3, whether they
                // became lighter or darker. The comparison adds 1 or 0.
                changed += std::max(was, is) / std::min(was, is) >= 3;
            }
        }
        // 2 * (200 + 40) = 480 pixels, as many as a line one pixel thick around the whole control.
        QVERIFY2(changed >= 2 * (200 + 40), qPrintable(QString::number(changed)));
    }

    void coloursKeepTheirHue()
    {
        // The picked colour flows back through `last` into `color`, so the picker has to cope with
        // its own result as new input.
        QQuickItem* picker = m_window->load("AppColorPicker { id: picker; property color last; width: 320; height: 400; color: "
                                            "last; initialIndex: 2; last: '#4caf50'; onPicked: color => last = color }");
        QVERIFY(picker);
        const QQuickItem* hue = ViewWindow::find(picker, "label", "H");
        const double before = hue->property("value").toDouble();
        // The field is found by the pure colour of the present hue. Its upper left corner stands
        // for almost no saturation.
        const QPoint corner
            = ViewWindow::find(picker, "color", QColor::fromHsvF(float(before), 1, 1))->mapToScene({1, 1}).toPoint();
        QTest::mouseClick(m_window.get(), Qt::LeftButton, {}, corner);
        QVERIFY(picker->property("last").value<QColor>().hsvSaturationF() < 0.02);
        // A colour close to white says next to nothing about its hue. Worked out anew from it, the
        // hue could jump away from the 0.34 or so of the green at the start, so the picker has to
        // keep it.
        QVERIFY(std::abs(hue->property("value").toDouble() - before) < 0.01);
    }

    // Whoever has no colour yet sees the first one that he picks.
    void aFirstColourCanBeSeen()
    {
        // Here `color` is not bound to `last` and stays transparent, which is black with an alpha
        // of 0.
        QQuickItem* picker
            = m_window->load("AppColorPicker { property color last; width: 320; height: 400; color: 'transparent'; "
                             "initialIndex: 2; onPicked: color => last = color }");
        QVERIFY(picker);
        const QQuickItem* hue = ViewWindow::find(picker, "label", "H");
        // Choosing just a hue for black would give black again, and with the old alpha it would be
        // invisible. The result must be opaque and of full saturation and brightness.
        m_window->click(hue);
        const QColor pure = picker->property("last").value<QColor>();
        QCOMPARE(pure.alpha(), 255);
        QVERIFY(pure.hsvSaturationF() > 0.99F && pure.valueF() > 0.99F);
        const QQuickItem* area = ViewWindow::find(picker, "color", QColor::fromHsvF(pure.hsvHueF(), 1, 1));
        // The input is still transparent at the second pick, so the alpha has to be raised here as
        // well.
        QTest::mouseClick(m_window.get(), Qt::LeftButton, {}, area->mapToScene({100, 40}).toPoint());
        QCOMPARE(picker->property("last").value<QColor>().alpha(), 255);
    }

private:
    // Null before `initTestCase` and after `cleanupTestCase`.
    std::unique_ptr<ViewWindow> m_window;
};

// Supplies `main` with an application object, which the window needs. The moc output is included
// below because the class with Q_OBJECT is defined in this source and not in a header.
QTEST_MAIN(ControlsTest)
#include "controls_test.moc"
