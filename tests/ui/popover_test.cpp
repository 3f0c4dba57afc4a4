/*
 * Checks where a popover is put beside its anchor and how an open one answers to clicks, keys and
 * drags. The placement cases are pure arithmetic; the others share one window, whose scene is
 * loaded once. For these, openMenu() first goes back to a single route and an empty `chosen`, then
 * opens the popover. The tests send input to the window and read the outcome from the route count
 * of the shared Navigator and from `chosen`, which the QML handlers write.
 */
#include "ui/dialogs/popover_placement.h"
#include "ui/navigation/navigator.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/theme.h"
#include "view_window.h"

#include <QAccessible>

using namespace reader;

class PopoverTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        Navigator::shared().open(QStringLiteral("/page"));
        m_view = m_window.load(R"(Item {
            property string chosen
            function open() { anchor.clicked() }
            function openPanel() { Navigator.openPopover(panel, anchor) }
            width: 400; height: 600
            NavigatorView { anchors.fill: parent; focus: true }
            PopoverButton { id: anchor; label: "Sort"; symbol: "sort"; popover: menu; x: 100; y: 100 }
            Component {
                id: menu
                PopoverMenu {
                    items: ["a", "b", "c"]
                    value: "b"
                    onSelected: item => {
                        Navigator.openDialog("Ui/ConfirmDialog.qml", {message: item});
                        chosen = item;
                    }
                }
            }
            Component {
                id: panel
                PopoverMenuPanel { items: [1, 2, 3]; onSelected: item => chosen = "no " + item }
            }
        })");
        // A failure here or below ends the run before any test method, so the others use m_view
        // without checking it. The window must be active for the key clicks to arrive.
        QVERIFY(m_view);
        m_window.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&m_window));
    }

    // The expected numbers keep 10 pixels free at the window's edges. In the first row the
    // anchor's centre is 200, so a frame 100 wide starts at 150, and the arrow is at 200 - 150 - 8
    // = 42.
    void placement_data()
    {
        QTest::addColumn<QRectF>("anchor");
        QTest::addColumn<QSizeF>("frame");
        QTest::addColumn<bool>("above");
        QTest::addColumn<double>("left");
        QTest::addColumn<double>("maximumHeight");
        QTest::addColumn<double>("arrow");
        // In a window of 400 × 600.
        QTest::newRow("below, in the middle") << QRectF(180, 100, 40, 40) << QSizeF(100, 200) << false << 150. << 200. << 42.;
        QTest::newRow("no room below") << QRectF(180, 500, 40, 40) << QSizeF(100, 200) << true << 150. << 200. << 42.;
        // Below the anchor there are 600 - 390 - 10 = 200 pixels, exactly the height of the frame.
        QTest::newRow("it just fits below") << QRectF(180, 350, 40, 40) << QSizeF(100, 200) << false << 150. << 200. << 42.;
        // Neither side holds 900 pixels, so the roomier one is taken: 350 - 10 = 340 above against
        // 200 below, and the height is cut to that.
        QTest::newRow("too high for both") << QRectF(180, 350, 40, 40) << QSizeF(100, 900) << true << 150. << 340. << 42.;
        // Centred, it would start at 10 - 50 = -40 and is moved to 10. The arrow would then be at
        // -8, and is held at 15 to stay on the frame.
        QTest::newRow("at the left edge") << QRectF(0, 100, 20, 40) << QSizeF(100, 200) << false << 10. << 200. << 15.;
        // The left side stops at 400 - 100 - 10 = 290, and the arrow at 72 instead of 385 - 290 -
        // 8 = 87.
        QTest::newRow("at the right edge") << QRectF(380, 100, 10, 40) << QSizeF(100, 200) << false << 290. << 200. << 72.;
        QTest::newRow("wider than the window") << QRectF(180, 100, 40, 40) << QSizeF(900, 200) << false << 10. << 200. << 182.;
    }
    void placement()
    {
        QFETCH(QRectF, anchor);
        QFETCH(QSizeF, frame);
        const PopoverPlacement placement({400, 600}, anchor, frame);
        QTEST(placement.above, "above");
        QTEST(placement.left, "left");
        QTEST(placement.maximumHeight, "maximumHeight");
        QTEST(placement.arrow, "arrow");
        QCOMPARE(placement.scaleY, placement.above ? 1 : 0);
    }

    // A choice is told after the popover has closed, so that what it opens stays open.
    void choosing()
    {
        // "b" is already the menu's value, so this also shows that choosing the current entry is
        // told.
        openMenu();
        m_window.click(entry("b"));
        QCOMPARE(m_view->property("chosen").toString(), QStringLiteral("b"));
        settle(m_window);
        // The page and the dialog remain; the popover itself is gone.
        QCOMPARE(Navigator::shared().routes().size(), 2);
        QCOMPARE(Navigator::shared().top()->kind(), Route::Dialog);
    }
    void choosingInAPanel()
    {
        // Set before the panel opens, so that a QML warning while it is being built fails the test
        // as well.
        QTest::failOnWarning(QRegularExpression("qrc:"));
        openMenu("openPanel");
        m_window.click(entry("2"));
        QCOMPARE(m_view->property("chosen").toString(), QStringLiteral("no 2"));
    }
    void choosingByKeyboard()
    {
        openMenu();
        QTest::keyClick(&m_window, Qt::Key_Down);
        // The keys start from the menu's value "b", which is why one step down gives "c" and not
        // "b".
        QTest::keyClick(&m_window, Qt::Key_Return);
        QCOMPARE(m_view->property("chosen").toString(), QStringLiteral("c"));
    }

    // The button may lie in a part of the screen with other colours.
    void likeItsButton()
    {
        QQuickItem* button = ViewWindow::find(m_view, "symbol", "sort");
        // Must happen before openMenu(), since the menu is compared with the colours its button
        // has by then.
        Theme::of(button)->setData(AlgorithmThemeData(PksAlgorithm::chroma, Brightness::dark, {}, Color::fromArgb(0xFF336699)));
        openMenu();
        QQuickItem* menu = ViewWindow::find(m_window.contentItem(), "label", "Sort");
        QCOMPARE(Theme::of(menu)->primary(), Theme::of(button)->primary());
        // Without this, the comparison above would also hold if both simply had the application's
        // colour.
        QVERIFY(Theme::of(menu)->primary() != Theme::application().primary);
        QCOMPARE(QAccessible::queryAccessibleInterface(menu)->text(QAccessible::Name), QStringLiteral("Sort"));
    }

    // The limit is 10 pixels on each axis by itself: (10, -10) is about 14 pixels away and still a
    // tap, while (11, 0) is a drag.
    void closing_data()
    {
        QTest::addColumn<QPoint>("way");
        QTest::addColumn<int>("time");
        QTest::addColumn<bool>("closes");
        QTest::newRow("a tap") << QPoint(0, 0) << 0 << true;
        QTest::newRow("a tap that trembles") << QPoint(10, -10) << 0 << true;
        QTest::newRow("a drag") << QPoint(11, 0) << 0 << false;
        QTest::newRow("a long press") << QPoint(0, 0) << 520 << false;
    }
    // Wherever it falls inside, also between the choices.
    void closing()
    {
        QFETCH(QPoint, way);
        QFETCH(int, time);
        openMenu();
        // Two pixels below the first entry, so the press hits none of them.
        const QPoint gap = entry("a")->mapToScene({30, entry("a")->height() + 2}).toPoint();
        QTest::mousePress(&m_window, Qt::LeftButton, {}, gap);
        QTest::mouseMove(&m_window, gap + way);
        QTest::mouseRelease(&m_window, Qt::LeftButton, {}, gap + way, time);
        QTest::qWait(5);
        // One route left means that the popover has closed. Whether it closes or not, nothing may
        // be chosen.
        QTEST(Navigator::shared().routes().size() == 1, "closes");
        QCOMPARE(m_view->property("chosen").toString(), QString());
    }
    void closingFromOutside()
    {
        openMenu();
        QTest::mouseClick(&m_window, Qt::LeftButton, {}, {390, 590});
        QCOMPARE(Navigator::shared().routes().size(), 1);
        openMenu();
        QTest::keyClick(&m_window, Qt::Key_Escape);
        QCOMPARE(Navigator::shared().routes().size(), 1);
    }

private:
    // Calls the named function of the scene: "open" goes through the button, "openPanel" straight
    // to the Navigator. The final check makes every caller start with exactly the page and one
    // popover.
    void openMenu(const char* function = "open")
    {
        // The condition never holds, so nothing that an earlier test left open above the first
        // route stops the closing.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        m_view->setProperty("chosen", QString());
        settle(m_window);
        QMetaObject::invokeMethod(m_view, function);
        settle(m_window);
        QCOMPARE(Navigator::shared().routes().size(), 2);
    }
    QQuickItem* entry(const char* text) { return ViewWindow::find(m_window.contentItem(), "text", text); }

    ViewWindow m_window;
    QQuickItem* m_view = nullptr;
};

QTEST_MAIN(PopoverTest)
#include "popover_test.moc"
