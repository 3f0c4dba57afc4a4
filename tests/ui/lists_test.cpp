// A page with a list that is searched, managed and swiped, and a form, as screens make them.
#include "base/reload.h"
#include "settings/trans.h"
#include "support/actions.h"
#include "support/fake_screen.h"
#include "ui/forms/form_logic.h"
#include "ui/lists/list_editor.h"
#include "ui/lists/paged_load.h"
#include "ui/navigation/navigator.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/theme.h"
#include "view_window.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>

using namespace reader;

namespace {

// The id is the key by which lists recognise a record; enabled has a default, so an id and a name
// are enough to make one.
struct Rule {
    qint64 id;
    QString name;
    bool enabled = true;
};

// Ids run from 0 to count - 1 and each name carries its id, so rules(3) gives "rule 0" to "rule
// 2". The tests rely on row, id and name agreeing until they reorder the list.
QList<Rule> rules(int count)
{
    QList<Rule> rules;
    for (int i = 0; i < count; ++i)
        rules.append({i, QStringLiteral("rule %1").arg(i)});
    return rules;
}

}

// Serves the list pages built below: their QML binds to the editor, the reload and the menu, while
// the tests reach into the public fields to steer a load or read what was removed.
class RulesLogic : public Logic {
    Q_OBJECT
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    ListEditor* editor() { return &m_editor; }
    Actions menu()
    {
        return {{"mine_replaceRule_add", "add", [] { }}};
    }
    Reload* reload() { return &m_reload; }
    // Notes the id and leaves the list as it is. That is how a test can see a swiped row come
    // back.
    Q_INVOKABLE void remove(int id) { removed.append(id); }

    QList<int> removed;
    // Read when the load resumes after its pause, not when it is started, so a test can set it
    // right up to then.
    bool isBroken = false;
    // Must stand before m_editor, whose initialiser takes it by reference: members are made in the
    // order of declaration and destroyed in reverse. The id is published as ruleId because id has
    // a meaning of its own in QML and can't be a property of the delegate.
    RecordList<Rule, &Rule::id> list {{"name", &Rule::name}, {"ruleId", &Rule::id}, {"enabled", &Rule::enabled}};

private:
    // The pause makes the load end after the call that began it has returned, as a real query
    // would. The error thrown then turns up as the failure of m_reload.
    PageTask<> load()
    {
        co_await sleepFor(std::chrono::milliseconds(1));
        if (isBroken)
            throw Error(QStringLiteral("the table is damaged"));
        list.setRecords(rules(30));
    }

    Reload m_reload {this, &RulesLogic::load, QStringLiteral("loading rules")};
    ListEditor m_editor {list, [this] {
                             // Worked out anew from the selection. With everything selected,
                             // export goes in front and delete slips from first place to second,
                             // which is the change of buttons that managing() watches the focus
                             // through.
                             Actions actions {{"common_delete", "delete", [] { }, list.selectedCount() > 0}};
                             if (list.areAllSelected())
                                 actions.prepend({"common_export", "outbound", [] { }});
                             return actions;
                         }};
};

// A form with one field whose save stays open until the test resolves it, so that typing and
// second presses can happen in the middle of saving.
class NameLogic : public FormLogic {
    Q_OBJECT
    Q_PROPERTY(QString name MEMBER name NOTIFY stateChanged)

public:
    QString name = QStringLiteral("old");
    QStringList saved;
    // Resolved once, it stays so: form() resolves it for its first save, and the later one passes
    // through without waiting.
    Deferred<> written;

protected:
    Task<bool> save() override
    {
        // Taken before the wait. With "a" in the field and "b" typed during the save, "a" is what
        // gets saved although name is "ab" by then.
        const QString text = name;
        co_await written;
        saved.append(text);
        co_return true;
    }
    // The tests look for this very text among the questions asked on the screen.
    QString leaveQuestion() const override { return QStringLiteral("Save it?"); }
};

// Hands out three rules a page.
class PagesLogic : public Logic {
    Q_OBJECT
    Q_PROPERTY(reader::RecordModel* list READ list CONSTANT)
    Q_PROPERTY(reader::PagedLoad* pages READ pages CONSTANT)

public:
    RecordModel* list() { return &m_rules; }
    PagedLoad* pages() { return &m_pages; }

private:
    // Replaces the whole list with a longer one instead of appending: page 1 gives ids 0 to 2,
    // page 2 ids 0 to 5. It returns true for every page, so the data never puts an end to the
    // loading; the view has to stop asking.
    PageTask<bool> load(int page)
    {
        co_await sleepFor(std::chrono::milliseconds(1));
        m_rules.setRecords(rules(3 * page));
        co_return true;
    }

    RecordList<Rule, &Rule::id> m_rules {{"name", &Rule::name}};
    PagedLoad m_pages {this, &PagesLogic::load, QStringLiteral("loading pages")};
};

// The tests share one window and the one Navigator. Each page test opens its page over the root
// with open() and closes it or has it dismissed, since a page left behind would be found by the
// searches of the next test.
class ListsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // The tests find buttons by their English texts, such as "Tap to retry", "Delete" and
        // "Submit", so the locale must not depend on the machine.
        Trans::setLocale({QStringLiteral("en"), QStringLiteral("US")});
        Theme::setApplication(
            AlgorithmThemeData(PksAlgorithm::chroma, Brightness::light, QStringLiteral("system"), Color::fromArgb(0xFF674F55)));
        // The root route has to be there before pages are opened over it; closing a page then
        // leads back to it.
        Navigator::shared().open(QStringLiteral("/"));
        QVERIFY(m_window.load("NavigatorView { width: 400; height: 600; focus: true }"));
        // Keys and focus go to the active window, so the tests that type would fail in one that
        // isn't.
        m_window.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&m_window));
    }

    // What a search hides stays selected, but nothing is done to it.
    void selectionOutlivesAFilter()
    {
        RulesLogic logic;
        // Checks the signals and indexes of the model at each change and fails the test by itself
        // if they don't fit together.
        const QAbstractItemModelTester tester(&logic.list, QAbstractItemModelTester::FailureReportingMode::QtTest);
        const QList<Rule> all = rules(5000);
        logic.list.setRecords(all);
        logic.list.toggle(4000);
        logic.list.toggle(3);
        // Key 4000 falls outside the ten rows left, so the selection reads as key 3 alone.
        logic.list.setRecords(all.mid(0, 10));
        QCOMPARE(logic.list.selectedKeys(), QList<qint64>({3}));
        QCOMPARE(logic.list.selectedCount(), 1);
        run(logic.editor()->actions(), "source_select");
        QCOMPARE(logic.list.selectedCount(), 10);
        // Deselecting touches just the ten rows on show. Key 3 loses its mark here, while 4000,
        // being hidden, keeps its own and appears again with the full list.
        run(logic.editor()->actions(), "source_deselect");
        QCOMPARE(logic.list.selectedCount(), 0);
        logic.list.setRecords(all);
        QCOMPARE(logic.list.selectedKeys(), QList<qint64>({4000}));
        // Two with one key, as no table has them.
        logic.list.setRecords({{1, "a"}, {1, "b"}, {2, "c"}});
        // Matching old rows with new ones by key is ambiguous here. What counts is that no row
        // gets lost or doubled: three go in and three must come out.
        logic.list.setRecords({{2, "c"}, {1, "a"}, {1, "b"}});
        QCOMPARE(logic.list.count(), 3);
    }

    // Views pay for each move: a list in another order comes as another one.
    void anotherOrder()
    {
        RulesLogic logic;
        const QAbstractItemModelTester tester(&logic.list, QAbstractItemModelTester::FailureReportingMode::QtTest);
        QList<Rule> all = rules(3000);
        logic.list.setRecords(all);
        const QSignalSpy resets(&logic.list, &QAbstractItemModel::modelReset);
        const QSignalSpy moves(&logic.list, &QAbstractItemModel::rowsMoved);
        // Rule has no comparison of its own, so the order is compared by ids.
        const auto ids = [](const QList<Rule>& rules) {
            QList<qint64> ids;
            std::ranges::transform(rules, std::back_inserter(ids), &Rule::id);
            return ids;
        };
        // Turning 3000 rows round would take thousands of moves; a single reset is expected
        // instead, with no move at all.
        std::ranges::reverse(all);
        logic.list.setRecords(all);
        QCOMPARE(ids(logic.list.records()), ids(all));
        QCOMPARE(resets.size(), 1);
        QCOMPARE(moves.size(), 0);

        // A small change must go the other way, row by row. In the reversed list, row 2000 holds
        // id 999, which goes to row 5; three rows vanish at 100 and two come in at 50. That is one
        // move besides removals and insertions, and the count of resets stays at the 1 from
        // before.
        all.move(2000, 5);
        all.remove(100, 3);
        all.insert(50, {9001, "a"});
        all.insert(51, {9002, "b"});
        logic.list.setRecords(all);
        QCOMPARE(ids(logic.list.records()), ids(all));
        QCOMPARE(resets.size(), 1);
        QCOMPARE(moves.size(), 1);
    }

    // As a search goes letter by letter: no view is made anew.
    void searchingInPlace()
    {
        RulesLogic logic;
        const QAbstractItemModelTester tester(&logic.list, QAbstractItemModelTester::FailureReportingMode::QtTest);
        const QList<Rule> all = rules(5000);
        // With true as the second argument the list is to be changed in place however much
        // differs; the tests below expect no reset from it.
        logic.list.setRecords(all, true);
        const QSignalSpy resets(&logic.list, &QAbstractItemModel::modelReset);
        const QSignalSpy counts(&logic.list, &RecordModel::countChanged);
        // Pairs of first row and size. They cover a part of the former hits (1200 to 1239), a
        // partial overlap (1230 to 1270 shares ten rows), no overlap at all (3000 to 3040), growth
        // on both sides, and the return to the full list.
        for (const auto& [first, size] : {std::pair(1000, 900), {1200, 40}, {1230, 41}, {3000, 41}, {1100, 800}, {0, 5000}}) {
            logic.list.setRecords(all.mid(first, size), true);
            QCOMPARE(logic.list.count(), size);
            QCOMPARE(logic.list.records().first().id, all[first].id);
            QCOMPARE(logic.list.records().last().id, all[first + size - 1].id);
        }
        QCOMPARE(resets.size(), 0);
        // Six steps but five signals: from 41 rows to another 41 the records change and the count
        // doesn't.
        QCOMPARE(counts.size(), 5);
    }

    // Takes one page through a failed load, a retry, swiping by mouse and finger, and then
    // selecting by click and key. The steps build on each other: the removed ids add up, and the
    // pixel positions suit the 400 wide window set up at the start.
    void managing()
    {
        // The page takes over the logic when it is opened. The reference stays good until the
        // route is closed at the end, and must not be used after that.
        auto owned = std::make_unique<RulesLogic>();
        RulesLogic& logic = *owned;
        logic.isBroken = true;
        // Started before there is a page, so the page opens on a load that is under way or has
        // failed already.
        logic.reload()->now();
        QQuickItem* page = open(std::move(owned), R"(ListPage {
            id: page
            required property var logic
            editor: logic.editor
            load: logic.reload
            menu: logic.menu
            searchHint: "search"
            delegate: SwipeRow {
                id: row
                required property string name
                required property int ruleId
                required property int index
                required property bool selected
                actions: [{label: "common_delete", symbol: "delete", danger: true, run: () => page.logic.remove(ruleId)}]
                onDismissed: page.logic.remove(ruleId)
                RecordCell { editor: page.editor; index: row.index; selected: row.selected; title: row.name }
            }
        })");
        QVERIFY(page);
        // A failed load can be tried again.
        QTRY_VERIFY(!logic.reload()->failure().isEmpty());
        picture("failed");
        // Has to be cleared before the click, or the retry would run into the same error.
        logic.isBroken = false;
        m_window.click(ViewWindow::find(page, "text", "Tap to retry"));
        QTRY_COMPARE(logic.list.count(), 30);
        picture("list");
        // The first stage shows the button.
        drag({300, 100}, -60);
        picture("swiped");
        QVERIFY(logic.removed.isEmpty());
        // The drag has uncovered the button at the right edge, and this click lands on it. Until
        // then nothing had been removed, so the drag alone must not run the action.
        QTest::mouseClick(&m_window, Qt::LeftButton, {}, QPoint(360, 100));
        QCOMPARE(logic.removed, QList<int>({0}));
        // The second one goes without it, and the row is back when it wasn't removed.
        swipe({375, 170}, -340);
        QTRY_COMPARE(logic.removed, QList<int>({0, 1}));
        // While the editor is active a click marks a row instead of opening it. The wait before
        // the clicks gives the swiped row time to return, so that they meet rows at rest.
        logic.editor()->setActive(true);
        QTest::qWait(400);
        QTest::mouseClick(&m_window, Qt::LeftButton, {}, QPoint(100, 100));
        QTest::mouseClick(&m_window, Qt::LeftButton, {}, QPoint(100, 230));
        picture("managing");
        QCOMPARE(logic.list.selectedKeys(), QList<qint64>({0, 2}));
        // Others come to stand in the rows, and the marks go with theirs.
        const QList<Rule> all = logic.list.records();
        QList<Rule> turned = all;
        // Row n now holds rule 7 - n. The marked rows 0 and 2 hold rules 7 and 5, which must look
        // unmarked, while rules 0 and 2 carry their marks to rows 7 and 5.
        std::reverse(turned.begin(), turned.begin() + 8);
        logic.list.setRecords(turned, true);
        for (const auto& [title, selected] : {std::pair("rule 7", false), {"rule 5", false}, {"rule 2", true}, {"rule 0", true}})
            QCOMPARE(ViewWindow::find(page, "title", title)->property("selected").toBool(), selected);
        logic.list.setRecords(all, true);
        // The buttons change, and the one with the focus keeps it.
        ViewWindow::find(page, "label", "Delete")->forceActiveFocus();
        // Selecting all 30 brings in the export button ahead of the focused one. If the buttons
        // were simply made again, the focus would be lost with the old ones.
        QTest::keyClick(&m_window, Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(logic.list.selectedCount(), 30);
        QVERIFY(ViewWindow::find(page, "label", "Export"));
        QCOMPARE(m_window.activeFocusItem()->property("label"), QVariant("Delete"));
        // Escape ends the managing and leaves the page open; closing that is left to the next
        // call.
        QTest::keyClick(&m_window, Qt::Key_Escape);
        QVERIFY(!logic.editor()->isActive());
        Navigator::shared().close();
    }

    // Whoever went through the list by keyboard sees the first hits of the next search all the same.
    void searchingAfterAWalk()
    {
        auto owned = std::make_unique<RulesLogic>();
        RulesLogic& logic = *owned;
        const QList<Rule> all = rules(500);
        logic.list.setRecords(all);
        QQuickItem* window = open(std::move(owned), R"(ListPage {
            id: page
            required property var logic
            editor: logic.editor
            searchHint: "search"
            delegate: RecordCell { required property string name; editor: page.editor; title: name }
        })");
        // The page of another test may still be leaving.
        QTRY_COMPARE(ViewWindow::count(window, "objectName", "records"), 1);
        settle(m_window);
        QQuickItem* grid = ViewWindow::find(window, "objectName", "records");
        // The resting position is measured and not taken to be 0, since a header or margin may
        // shift it.
        const qreal top = grid->property("contentY").toReal();
        grid->forceActiveFocus();
        // Walking moves the current row down, and a view likes to keep its current row in sight;
        // that could drag the new hits away from their top.
        for (int i = 0; i < 8; ++i)
            QTest::keyClick(&m_window, Qt::Key_Down);
        QTest::keyClick(&m_window, Qt::Key_F, Qt::ControlModifier);
        QTest::keyClick(&m_window, Qt::Key_1);
        // The logic has no search behind the field, so the test hands in the hits itself, rules
        // 100 to 149, as a search would.
        logic.list.setRecords(all.mid(100, 50));
        QTest::qWait(100);
        QCOMPARE(grid->property("contentY").toReal(), top);
        Navigator::shared().close();
    }

    // Whatever the order in which the list has made its cells.
    void tabGoesAlongTheRows()
    {
        auto owned = std::make_unique<RulesLogic>();
        owned->list.setRecords(rules(500));
        QQuickItem* window = open(std::move(owned), R"(ListPage {
            id: page
            required property var logic
            editor: logic.editor
            delegate: RecordCell { required property string name; editor: page.editor; title: name }
        })");
        QTRY_COMPARE(ViewWindow::count(window, "objectName", "records"), 1);
        settle(m_window);
        QQuickItem* grid = ViewWindow::find(window, "objectName", "records");
        const auto rule = [&] { return m_window.activeFocusItem()->property("title").toString(); };
        // The rows are visited in jumps forward and back, so cells are made and reused in an order
        // unlike that of the rows.
        for (const int row : {40, 12, 300, 290, 4}) {
            // Rows are 62 pixels high: row 40 begins at 2480. A change of the cell height has to
            // be followed here and further down.
            grid->setProperty("contentY", 62 * row);
            settle(m_window);
            grid->forceActiveFocus();
            QStringList passed, expected;
            for (int i = 0; i < 14; ++i) {
                QTest::keyClick(&m_window, i < 12 ? Qt::Key_Tab : Qt::Key_Backtab);
                QTest::qWait(20);
                passed += rule();
                // Which cell comes first may be off by one from the row scrolled to, so the
                // expectation starts from the title really met, and the check after it bounds the
                // difference.
                const int begun = passed.first().section(' ', 1).toInt();
                QVERIFY2(std::abs(begun - row) < 2, qPrintable(passed.first()));
                // Twelve steps forward, then two back. Begun at 40, the titles run from 40 to 51;
                // at i = 12 the sum gives 40 + 10 and at i = 13 it gives 40 + 9, the way back from
                // 51.
                expected += QStringLiteral("rule %1").arg(begun + (i < 12 ? i : 22 - i));
            }
            QCOMPARE(passed, expected);
        }

        // The focus stays with its row, in sight, when a window of another width has other columns.
        const QSize size = m_window.size();
        // Wide enough for several columns, so a row number and a cell's height on the page no
        // longer go together.
        m_window.resize(1500, size.height());
        settle(m_window);
        grid->setProperty("contentY", 62 * 40);
        settle(m_window);
        grid->forceActiveFocus();
        for (int i = 0; i < 30; ++i)
            QTest::keyClick(&m_window, Qt::Key_Tab);
        // Kept as a title and not as an item, because the cell may be another object after the
        // columns have changed.
        const QString focused = rule();
        QVERIFY(!focused.isEmpty());
        m_window.resize(size);
        QTRY_COMPARE(rule(), focused);
        settle(m_window);
        // The place is measured in the grid's own coordinates: from 0 up to its height means that
        // the focused cell begins within the visible part.
        const qreal place = m_window.activeFocusItem()->mapToItem(grid, QPointF()).y();
        QVERIFY(place >= 0 && place < grid->height());
        // The focus must also work on from there: one more Tab leads to the rule with the next
        // number.
        QTest::keyClick(&m_window, Qt::Key_Tab);
        QCOMPARE(rule().section(' ', 1).toInt(), focused.section(' ', 1).toInt() + 1);
        Navigator::shared().close();
    }

    // One page may be shorter than the window; then nobody could scroll for the next.
    void shortPages()
    {
        auto owned = std::make_unique<PagesLogic>();
        PagesLogic& logic = *owned;
        open(std::move(owned), R"(PagedView {
            required property var logic
            anchors.fill: parent
            area: grid.view
            count: grid.count
            pages: logic.pages
            AdaptiveGrid {
                id: grid
                anchors.fill: parent
                gradual: true
                model: logic.list
                delegate: Item { }
            }
            Component.onCompleted: pages.refresh()
        })");
        // Nine rules are three pages, which no one scrolled for: the view must have asked for the
        // second and third by itself.
        QTRY_VERIFY(logic.list()->count() >= 9);
        // Time for loads that shouldn't happen. Each takes about a millisecond, so a view that
        // kept on asking would pass 30 rules, or ten pages, well within it.
        QTest::qWait(200);
        // Not more than can soon be seen.
        QVERIFY(logic.list()->count() < 30);
        Navigator::shared().close();
    }

    void form()
    {
        // Takes the place of real dialogs: it gathers the questions asked and replies with answer.
        // For the question on leaving, 0 discards, 1 cancels and 2 saves.
        FakeScreen& screen = FakeScreen::install();
        auto owned = std::make_unique<NameLogic>();
        NameLogic& logic = *owned;
        QVERIFY(open(std::move(owned), R"(FormPage {
            id: page
            required property var logic
            editor: logic
            title: "Form"
            FormField {
                label: "Name"
                value: page.logic.name
                check: text => text ? "" : "form_nameIsRequired"
                onEdited: text => { page.logic.name = text; page.logic.touch(); }
            }
            FormField { label: "Rule"; note: "Several lines"; multiline: true }
        })"));
        picture("form");
        QQuickItem* field = ViewWindow::find(m_window.contentItem(), "label", "Name");
        QQuickItem* commit = ViewWindow::find(m_window.contentItem(), "text", "Submit");
        QVERIFY(!logic.isModified());
        // The field is emptied by keys, so its check fails and the press on "Submit" must not
        // start a save.
        m_window.click(field);
        QTest::keyClick(&m_window, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(&m_window, Qt::Key_Delete);
        m_window.click(commit);
        QVERIFY(!logic.isSaving());
        picture("form_wrong");
        QTest::keyClick(&m_window, 'a');
        // Two presses save once, and what is typed meanwhile isn't taken for saved.
        logic.saveOnly();
        logic.saveOnly();
        QTest::keyClick(&m_window, 'b');
        logic.written.resolve();
        QTRY_COMPARE(logic.saved, QStringList("a"));
        QTRY_VERIFY(!logic.isSaving());
        QVERIFY(logic.isModified());

        // Dismissed or cancelled, the question leaves the page as it is, and so does a wrong field when it is to be saved.
        const auto result = logic.route()->result();
        logic.route()->back();
        QCOMPARE(screen.questions, QStringList("Save it?"));
        screen.answer = 1;
        m_window.click(ViewWindow::find(m_window.contentItem(), "text", "Cancel"));
        QCOMPARE(screen.questions.size(), 2);
        // The answer is now to save, but the name is empty again. The save is refused and the page
        // stays open.
        screen.answer = 2;
        QTest::keyClick(&m_window, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(&m_window, Qt::Key_Delete);
        logic.route()->back();
        QVERIFY(!result.isDone());
        // With "c" the field is valid, and the same answer saves it and lets the page go.
        QTest::keyClick(&m_window, 'c');
        logic.route()->back();
        QTRY_VERIFY(result.isDone());
        QCOMPARE(logic.saved, QStringList({"a", "c"}));
    }

    void closingTheWindowOverAForm()
    {
        FakeScreen& screen = FakeScreen::install();
        int closed = 0;
        // Counts the calls over the whole test. The 1 expected at the end therefore also proves
        // that none of the earlier attempts ran it.
        const auto close = [&] { ++closed; };
        QVERIFY(!FormLogic::holdsBack(close));
        auto owned = std::make_unique<NameLogic>();
        NameLogic& logic = *owned;
        QVERIFY(open(std::move(owned), "PageFrame { required property var logic }"));
        // A form that is open but untouched has nothing to lose and doesn't hold the window back.
        QVERIFY(!FormLogic::holdsBack(close));
        logic.touch();
        // Cancelled: the closing is held back and the form stays.
        screen.answer = 1;
        QVERIFY(FormLogic::holdsBack(close));
        QVERIFY(logic.route()->isOpen());
        // Discarded: this call still holds the window back, and the callback closes it once the
        // form is gone, perhaps a little later. Nothing has been saved by then.
        screen.answer = 0;
        QVERIFY(FormLogic::holdsBack(close));
        QTRY_COMPARE(closed, 1);
        QVERIFY(!FormLogic::holdsBack(close));
        QCOMPARE(logic.saved, QStringList());
    }

private:
    // Compiles the view with its imports put in front and shows it as a page that owns the logic.
    // It returns the content item of the window, not the page, so searches in it can also meet a
    // former page that is still leaving.
    QQuickItem* open(std::unique_ptr<Logic> logic, const QByteArray& view)
    {
        m_component = std::make_unique<QQmlComponent>(m_window.engine());
        m_component->setData("import QtQuick\nimport Reader.Ui\n" + view, QUrl(QStringLiteral("qrc:/View.qml")));
        if (m_component->isError())
            qWarning().noquote() << m_component->errorString();
        // The overlay gets a bare pointer to the component, so the fixture has to hold on to it
        // while the page is in use.
        Overlay overlay {{}, {}, m_component.get(), std::move(logic)};
        Navigator::shared().show(Route::Page, std::move(overlay));
        return m_window.contentItem();
    }
    void drag(QPoint from, int way)
    {
        QTest::mousePress(&m_window, Qt::LeftButton, {}, from);
        // Moves in steps of ten pixels, as a single jump might not be taken for a drag: -60 gives
        // seven events, from 0 to -60. The sign of way sets the direction.
        for (int x = 0; std::abs(x) <= std::abs(way); x += way < 0 ? -10 : 10)
            QTest::mouseMove(&m_window, from + QPoint(x, 0), 5);
        QTest::mouseRelease(&m_window, Qt::LeftButton, {}, from + QPoint(way, 0));
        settle(m_window);
        // Lets the row slide to its resting place before anything is clicked or compared.
        QTest::qWait(350);
    }
    // The same by finger.
    void swipe(QPoint from, int way)
    {
        QTest::touchEvent(&m_window, m_finger).press(0, from);
        for (int x = 0; std::abs(x) <= std::abs(way); x += way < 0 ? -10 : 10) {
            // Each of these temporary sequences sends its event when it is destroyed at the end of
            // the statement. The two pixels in height keep the path from being perfectly level, as
            // with a real finger.
            QTest::touchEvent(&m_window, m_finger).move(0, from + QPoint(x, 2));
            QTest::qWait(5);
        }
        QTest::touchEvent(&m_window, m_finger).release(0, from + QPoint(way, 2));
        settle(m_window);
        QTest::qWait(350);
    }
    // Saves a picture if READER_PICTURES names a folder. Without it the call still waits for the
    // window to settle, so taking one out can change the timing of a test.
    void picture(const QString& name)
    {
        settle(m_window);
        const QString folder = qEnvironmentVariable("READER_PICTURES");
        if (!folder.isEmpty())
            m_window.grabWindow().save(folder + u'/' + name + QStringLiteral(".png"));
    }

    QPointingDevice* m_finger = QTest::createTouchDevice();
    std::unique_ptr<QQmlComponent> m_component;
    // Declared last and so destroyed first, while the component that its pages were made from
    // still exists.
    ViewWindow m_window;
};

int main(int argc, char** argv)
{
    // Must be set before Qt Quick starts up, hence a main of its own. Drawing in software spares
    // the tests a graphics card, and the test object comes after the application because it holds
    // a window.
    qputenv("QT_QUICK_BACKEND", "software");
    QGuiApplication application(argc, argv);
    ListsTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "lists_test.moc"
