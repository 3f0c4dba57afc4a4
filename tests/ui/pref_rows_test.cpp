// Preferences in QML, and the rows that set them.
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_read_theme.h"
#include "settings/prefs_system.h"
#include "view_window.h"

#include <QColor>

using namespace reader;

class PrefRowsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { m_window = std::make_unique<ViewWindow>(); }
    // Runs before each method and each data row, so every case starts from the defaults.
    void init() { Prefs::box().clear(); }
    void cleanupTestCase() { m_window.reset(); }

    // `stored` is the JSON text put under `key`; where it is empty, nothing is written and the
    // default is expected.
    void valuesAreTyped_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QByteArray>("stored");
        QTest::addColumn<QVariant>("value");
        QTest::newRow("unset") << "drawer" << QByteArray() << QVariant(false);
        // A string where a boolean belongs is passed over, and the default, true, is given.
        QTest::newRow("of another kind") << "narrationButton" << QByteArray("\"no\"") << QVariant(true);
        QTest::newRow("clamped") << "fontSize" << QByteArray("60") << QVariant(50);
        QTest::newRow("enumeration by position") << "flip" << QByteArray("4") << QVariant("scroll");
        QTest::newRow("none") << "collation" << QByteArray("-1") << QVariant();
        // The number is 0xFF123456 in decimal, with the opacity in the highest byte.
        QTest::newRow("colour") << "darkForegroundColor" << QByteArray("4279383126") << QVariant(QColor(0x12, 0x34, 0x56));
        // Read as Prefs.discover. The stored false arrives as false and is not turned round,
        // whatever the old name suggests.
        QTest::newRow("older name") << "hideDiscovery" << QByteArray("false") << QVariant(false);
    }
    void valuesAreTyped()
    {
        QFETCH(QString, key);
        QFETCH(QByteArray, stored);
        const QByteArray name = key == "hideDiscovery" ? "discover" : key.toUtf8();
        const QQuickItem* item = m_window->load("Item { property var now: Prefs." + name + " }");
        QVERIFY(item);
        // Written after the item is loaded, so the value can only arrive if the binding is told of
        // the change.
        if (!stored.isEmpty())
            Prefs::box().write(key, *parseJson(stored));
        QTEST(item->property("now"), "value");
    }

    void whatQmlWrites()
    {
        // Besides plain values it writes a number that is too large, a list with a duplicate and a
        // mode that does not exist.
        QVERIFY(m_window->load("Item { Component.onCompleted: { Prefs.fontSize = 99; Prefs.shelfBar = 'manage'; "
                               "Prefs.collation = 'name'; Prefs.addToGroup = true; Prefs.selectedSources = ['a', 'b', 'a']; "
                               "Prefs.lightSeedColor = Qt.rgba(1, 0, 0, 1); Prefs.flip = 'no such mode'; } }"));
        QCOMPARE(PrefsReadLayoutOld::fontSize(), 50);
        QCOMPARE(PrefsSystem::shelfBar(), PksShelfBar::manage);
        QCOMPARE(PrefsOther::collation(), Collation::name);
        QCOMPARE(PrefsOther::addToGroup(), true);
        // The second 'a' is dropped and the order is kept.
        QCOMPARE(PrefsOther::selectedSources(), QStringList({"a", "b"}));
        QCOMPARE(PrefsSystem::lightSeedColor().toArgb(), 0xFFFF0000);
        // The unknown name was ignored; this is still the default, as init() had emptied the box.
        QCOMPARE(PrefsReadLayout::flip(), FlipMode::simulation);
        // For preferences that may be unset, undefined takes the value away.
        QVERIFY(m_window->load("Item { Component.onCompleted: { Prefs.collation = undefined; Prefs.addToGroup = undefined } }"));
        QCOMPARE(PrefsOther::collation(), std::nullopt);
        QCOMPARE(PrefsOther::addToGroup(), std::nullopt);
    }

    void rowsSetAndFollow()
    {
        const QQuickItem* row = m_window->load("PrefSwitch { pref: 'drawer'; width: 300 }");
        m_window->click(row);
        QVERIFY(PrefsOther::drawer());
        QVERIFY(row->property("value").toBool());
        PrefsOther::drawer.set(false);
        QVERIFY(!row->property("value").toBool());
        // The row was switched off from C++ in between, so this click must switch it on. It would
        // switch it off if the first click had cut the row loose from its preference.
        m_window->click(row);
        QVERIFY(PrefsOther::drawer());

        QQuickItem* stepper = m_window->load("PrefStepper { pref: 'fontWeight'; width: 300 }");
        // Keeps the button down until the stepper shows 8, so one press has to take as many steps
        // as are needed.
        m_window->hold(ViewWindow::find(stepper, "symbol", "add"), [&] { return ViewWindow::find(stepper, "current", 8); });
        QCOMPARE(PrefsReadLayoutOld::fontWeight(), 8);
    }

    // Each step of a drag writes the preference, which answers with what it has kept.
    void aDragKeepsItsGrip()
    {
        const QQuickItem* row = m_window->load("PrefSlider { pref: 'chapterMaxLen'; step: 5000; width: 300 }");
        const QQuickItem* slider = row->property("slider").value<QQuickItem*>();
        // A point at the given part of the slider's width, halfway down, in the window's
        // coordinates.
        const auto at = [&](double part) { return slider->mapToScene({slider->width() * part, slider->height() / 2}).toPoint(); };
        QTest::mousePress(m_window.get(), Qt::LeftButton, {}, at(0.1));
        QSet<qint64> seen;
        for (int step = 1; step <= 20; ++step) {
            QTest::mouseMove(m_window.get(), at(0.05 * step), 5);
            // Noted after every move, so the set holds each distinct value the preference went
            // through.
            seen.insert(PrefsReadControl::chapterMaxLen());
        }
        // Still held, although the preference answered at each step.
        QVERIFY(slider->property("pressed").toBool());
        // In steps of 5000 there are only eleven values from 0 to 50000. More than seven of them
        // show that the preference followed the whole drag and did not just jump to its end.
        QVERIFY(seen.size() > 7);
        QVERIFY(std::ranges::all_of(seen, [](qint64 length) { return length % 5000 == 0; }));
        QTest::mouseRelease(m_window.get(), Qt::LeftButton, {}, at(1));
        QCOMPARE(PrefsReadControl::chapterMaxLen(), 50000);
    }

private:
    std::unique_ptr<ViewWindow> m_window;
};

QTEST_MAIN(PrefRowsTest)
#include "pref_rows_test.moc"
