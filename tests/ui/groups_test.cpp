// The sheet of groups, to choose some of them or to pick one, and the panel that narrows a list.
#include "settings/trans.h"
#include "support/actions.h"
#include "support/fake_screen.h"
#include "ui/groups/common_group_logic.h"
#include "ui/lists/list_filter.h"
#include "ui/navigation/navigator.h"
#include "ui/theme/algorithm_theme_data.h"
#include "ui/theme/theme.h"
#include "view_window.h"

using namespace reader;

// Runs the sheet against a store made of three members: m_groups is what it lists, m_calls records
// the changes that went through, and m_fails makes them throw. The changes never touch m_groups,
// so a renamed or removed tile shows what the logic made of the call.
class GroupsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Fixes the language, because the tests find tiles and buttons by their Chinese labels.
        Trans::setLocale({QStringLiteral("zh"), QStringLiteral("CN")});
        Theme::setApplication(
            AlgorithmThemeData(PksAlgorithm::chroma, Brightness::light, QStringLiteral("system"), Color::fromArgb(0xFF674F55)));
        Navigator::shared().open(QStringLiteral("/"));
        QVERIFY(m_window.load("NavigatorView { width: 400; height: 600; focus: true }"));
        m_window.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&m_window));
    }
    void init()
    {
        // Set anew before each test. One name contains a comma and has to survive choosing and
        // deleting as a single group.
        m_groups = {"优质", "女频,言情", "Web novels", "失效"};
        m_calls.clear();
        m_fails = false;
    }
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route&) { return false; });
        settle(m_window);
    }

    void choosing()
    {
        // Shared, so that the test can ask whether the answer is there and still await it at the
        // end.
        const auto chosen = share<std::optional<QStringList>>(CommonGroupLogic::choose(adapter(), {"", "失效"}));
        settle(m_window);
        auto& logic = *Logic::find<CommonGroupLogic>();
        picture("choose");
        m_window.click(tile("优质"));
        // What the filter hides stays chosen, and isn't deleted.
        logic.filter("女");
        // The one group that matches, and 未分组, which the filter leaves in place. The list comes
        // with a delay, hence the wait.
        QTRY_COMPARE(logic.groups()->count(), 2);
        settle(m_window);
        // Takes away one of the two chosen at the start. The others keep the order in which they
        // were chosen.
        m_window.click(tile("未分组"));
        QCOMPARE(logic.chosen(), QStringList({"失效", "优质"}));

        // Both chosen groups are hidden by the filter, so there is nothing to delete and the
        // choice stays as it is.
        run(logic.actions(), "common_delete");
        QCOMPARE(logic.chosen(), QStringList({"失效", "优质"}));

        // A failure leaves them as they were, and so does a second thought.
        FakeScreen& screen = FakeScreen::install();
        screen.answer = 1;
        m_fails = true;
        m_window.click(tile("女频,言情"));
        run(logic.actions(), "common_delete");
        QTRY_COMPARE(screen.toasts.size(), 1);
        QCOMPARE(logic.chosen(), QStringList({"失效", "优质", "女频,言情"}));
        m_fails = false;
        QTRY_VERIFY(tile("女频,言情"));
        settle(m_window);
        // This click takes the choice back, as the failed deletion had kept it.
        m_window.click(tile("女频,言情"));
        logic.filter({});
        // The four groups and 未分组.
        QTRY_COMPARE(logic.groups()->count(), 5);
        settle(m_window);
        m_window.click(tile("优质"));
        run(logic.actions(), "common_delete");
        // With 优质 no longer chosen, only 失效 is left to delete. The failed attempt isn't in the
        // list, since it threw before it was recorded.
        QTRY_COMPARE(m_calls, QStringList("remove 失效"));
        QCOMPARE(logic.groups()->count(), 4);
        run(logic.actions(), "source_select");
        run(logic.actions(), "common_commit");
        QTRY_VERIFY(chosen.isDone());
        // Selecting all gives the order of the list, not that of the clicks.
        QCOMPARE(await(value(chosen)), QStringList({"", "优质", "女频,言情", "Web novels"}));
    }

    void picking()
    {
        FakeScreen& screen = FakeScreen::install();
        const auto picked = share<std::optional<QString>>(CommonGroupLogic::pick(adapter()));
        settle(m_window);
        const QQuickItem* first = tile("优质");
        // Holding a tile turns it into an editor; the text typed next replaces the old name as a
        // whole.
        m_window.hold(first, [&] { return first->property("editing").toBool(); });
        type("精品");
        picture("rename");
        QTest::keyClick(&m_window, Qt::Key_Return);
        QTRY_COMPARE(m_calls, QStringList("rename 优质 精品"));
        QVERIFY(tile("精品"));

        // A blank name is refused; a new group is there to be picked, and nothing is stored.
        auto& logic = *Logic::find<CommonGroupLogic>();
        for (const QString name : {"  ", "新书"}) {
            run(logic.actions(), "common_add");
            type(name);
            QTest::keyClick(&m_window, Qt::Key_Return);
        }
        QCOMPARE(screen.toasts, QStringList("! 名称不能为空"));
        QTRY_VERIFY(tile("新书"));
        settle(m_window);
        picture("added");
        m_window.click(tile("新书"));
        QTRY_VERIFY(picked.isDone());
        QCOMPARE(await(value(picked)), "新书");
        // The rename is the only change the store has seen; adding a group and picking it called
        // nothing.
        QCOMPARE(m_calls.size(), 1);
    }

    void narrowing()
    {
        ListFilter filter({{"source_status", {}, {{"source_enabled", "enabled == 1"}, {"source_disabled", "enabled == 0"}}},
            {"source_sort", {}, {{"source_sortName", "sort:name"}, {"source_sortUrl", "sort:url"}}}});
        QQuickItem* panel
            = m_window.load("FilterPanel { width: 400; property var answers: []; onClosed: again => answers.push(again) }",
                {{"filter", QVariant::fromValue(&filter)}});
        picture("filter");
        // Within a group of choices one replaces the other, and a second press takes it back: 已启用
        // displaces 已禁用, 名称 goes on and off, then 链接 is set. That leaves one value from each
        // group.
        const auto press = [&](const QString& text) { m_window.click(ViewWindow::find(panel, "text", text)); };
        press("已禁用");
        press("已启用");
        press("名称");
        press("名称");
        press("链接");
        QCOMPARE(filter.values(), QStringList({"enabled == 1", "sort:url"}));
        // Cancelling keeps the values and reports false; confirming and resetting both report
        // true, and resetting empties the filter besides.
        press("取消");
        QCOMPARE(filter.values().size(), 2);
        press("确定");
        press("重置");
        QVERIFY(!filter.isActive());
        QCOMPARE(panel->property("answers").value<QJSValue>().toVariant().toList(), QVariantList({false, true, true}));
    }

private:
    // The lambdas are no coroutines themselves. They start static ones that take copies of names
    // and lists, so a running call doesn't depend on the adapter.
    CommonGroupAdapter adapter()
    {
        return {[this](QString keyword) -> Task<QStringList> { return found(m_groups, keyword); },
            [this](QStringList names) { return change(this, "remove " + names.join(' ')); },
            [this](QString name, QString newName) { return change(this, "rename " + name + ' ' + newName); }};
    }
    static Task<QStringList> found(QStringList groups, QString keyword)
    {
        co_await sleepFor(std::chrono::milliseconds(1));
        co_return groups.filter(keyword);
    }
    static Task<> change(GroupsTest* test, QString call)
    {
        // m_fails is read only after this wait, so a test must leave it set until the failure has
        // shown, as choosing() does by waiting for the toast.
        co_await sleepFor(std::chrono::milliseconds(1));
        if (test->m_fails)
            throw Error(QStringLiteral("the disk is full"));
        test->m_calls.append(call);
    }
    // An answer without a value becomes an empty T, so the comparison fails plainly.
    template <typename T> static Task<T> value(Deferred<std::optional<T>> result) { co_return (co_await result).value_or(T()); }

    QQuickItem* tile(const QString& label) { return ViewWindow::find(m_window.contentItem(), "label", label); }
    // Sends the text as an input method does, since these characters have no key to click. The
    // editor must have the focus already.
    void type(const QString& text)
    {
        QInputMethodEvent event;
        event.setCommitString(text);
        QCoreApplication::sendEvent(m_window.activeFocusItem(), &event);
    }
    // Settles the window even when no picture is wanted, so the tests also rely on it as a wait.
    // Pictures are saved only if the variable names a folder.
    void picture(const QString& name)
    {
        settle(m_window);
        const QString folder = qEnvironmentVariable("READER_PICTURES");
        if (!folder.isEmpty())
            m_window.grabWindow().save(folder + u'/' + name + QStringLiteral(".png"));
    }

    QStringList m_groups;
    QStringList m_calls;
    bool m_fails = false;
    ViewWindow m_window;
};

int main(int argc, char** argv)
{
    // Has to be set before the first window is drawn, hence a main() of its own. The test object
    // comes after the application because it contains a window.
    qputenv("QT_QUICK_BACKEND", "software");
    QGuiApplication application(argc, argv);
    GroupsTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "groups_test.moc"
