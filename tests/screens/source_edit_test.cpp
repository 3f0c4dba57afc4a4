// A source breaks: the debugger shows where, and the editor mends it.
#include "books/import/source_edits.h"
#include "rules/source_http.h"
#include "screens/source/rss_edit_logic.h"
#include "screens/source/source_debug_logic.h"
#include "screens/source/source_edit_logic.h"
#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "store/search_book_dbm.h"
#include "support/book_site.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/settle.h"
#include "ui/navigation/navigator.h"
#include "ui/view_window.h"
#include "ui/window/last_tasks.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QQuickItem>
#include <QSignalSpy>
#include <QTest>

using namespace reader;

// Breaks and mends sources in the real window: a local BookSite serves the pages, SourceEdits
// stores the source, and the editor or the debugger is opened on what was stored. Some edits are
// typed with key events, others go straight to the form, and results are read back from the store
// or the debugger's log. The window and the fake screen are made once, and sources stay stored
// from test to test. mendingARule has to come first, as its helper debugs the first source in the
// store, and endingDuringASearch last, as it ends searching for good.
class SourceEditTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        startProgram();
        m_app = std::make_unique<ReaderApp>();
        m_app->window().resize(375, 667);
        m_app->window().show();
        // Clicks and keys are sent to this window, so it has to be on the screen before the first
        // test.
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
        m_screen = &FakeScreen::install();
    }
    void cleanupTestCase() { m_app.reset(); }
    void cleanup()
    {
        // Pages are closed first and given time to go, then the lists are cleared, so that what
        // closing itself has said doesn't reach the next test.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        settle(m_app->window());
        m_screen->toasts.clear();
        m_screen->questions.clear();
    }

    void mendingARule()
    {
        BookSite site("测试书站");
        BookSourceFields broken = site.source();
        // Starts from 0 so that the cost of a failure can be read off: the broken list rule fails
        // the run, and the weight is -3 afterwards.
        broken.weight = 0;
        broken.ruleToc.chapterList = "dd";
        await(SourceEdits::save(broken, std::nullopt));
        QVERIFY(debugged("toc", "小说").contains("失败"));
        QCOMPARE(stored(broken.bookSourceUrl)->weight, -3);

        auto& editor = open<SourceEditLogic>("/source/edit", QVariant::fromValue(stored(broken.bookSourceUrl)));
        picture("editor");
        // What is typed and taken back is gone.
        click("text", "目录");
        click("label", "章节列表");
        // The field holds "dd". After x it is "ddx", three backspaces empty it, "lix" is typed and
        // the last backspace leaves "li", the rule that works. Qt's codes for letter keys are
        // those of the capitals, hence toupper.
        for (const char key : {'x', '\b', '\b', '\b', 'l', 'i', 'x', '\b'})
            QTest::keyClick(&m_app->window(), key == '\b' ? Qt::Key_Backspace : Qt::Key(std::toupper(key)));
        picture("toc tab");
        QVERIFY(editor.isModified());
        editor.saveOnly();
        // What is typed while it is written is still to be saved.
        change(editor, "source_editor_base_group", "后来");
        QTRY_VERIFY(!editor.isSaving());
        QVERIFY(editor.isModified());
        QCOMPARE(stored(broken.bookSourceUrl)->bookSourceGroup, broken.bookSourceGroup);
        // The edit left over makes the editor ask before it closes. With this answer it closes
        // without saving, and the stored group is still the old one at the end.
        m_screen->answer = 0;
        editor.route()->back();
        QCOMPARE(m_screen->questions.size(), 1);
        QTRY_VERIFY(!Logic::find<SourceEditLogic>());

        const QString log = debugged("mended", "小说");
        QVERIFY2(log.contains("成功") && !log.contains("失败"), qPrintable(log));
        QVERIFY(stored(broken.bookSourceUrl)->weight > 0);
        QCOMPARE(stored(broken.bookSourceUrl)->bookSourceGroup, broken.bookSourceGroup);
    }

    // Each ends in a message or a line in the log, and nothing stored is lost.
    void oddInput()
    {
        BookSite site("站");
        const auto saved = await(SourceEdits::save(site.source(), std::nullopt));
        BookSourceFields other = site.source();
        other.bookSourceUrl = "http://other.cn";
        await(SourceEdits::save(other, std::nullopt));
        auto& editor = open<SourceEditLogic>("/source/edit", QVariant::fromValue(stored(saved.bookSourceUrl)));
        // Tries one bad value and expects a single message and an unchanged source in the store.
        // take() empties the messages, so each call sees only its own.
        const auto refused = [&](const QString& label, const QString& value, const QString& message) {
            change(editor, label, value);
            editor.saveOnly();
            QTRY_VERIFY(!editor.isSaving());
            QCOMPARE(m_screen->take(m_screen->toasts), QStringList("! " + message));
            QCOMPARE(stored(saved.bookSourceUrl)->toJson(), saved.toJson());
        };
        // A slash at the end doesn't count: a lone one is an empty address, and the second address
        // is the same as that of the other source. Blanks alone are no name either, and this is
        // said before the repeated address that is still in the form.
        refused("source_editor_base_url", "/", "请填写书源链接");
        refused("source_editor_base_url", "http://other.cn/", "书源链接重复，请修改！");
        refused("source_editor_base_name", "  ", "请填写书源名称");
        // Its own address with a slash added is no duplicate, and the source is still found under
        // the old address after saving.
        change(editor, "source_editor_base_url", saved.bookSourceUrl + '/');
        change(editor, "source_editor_base_name", QString(10'000, u'长'));
        change(editor, "source_editor_base_header", "@js: nonsense(");
        // Blanks alone are stored as an empty group.
        change(editor, "source_editor_base_group", "  ");
        picture("long");
        editor.saveOnly();
        QTRY_COMPARE(stored(saved.bookSourceUrl)->bookSourceName.size(), 10'000);
        QCOMPARE(stored(saved.bookSourceUrl)->bookSourceGroup, QString());
        Navigator::shared().close();

        // Scripts without end, broken patterns and a site that never stops sending.
        site.site().on("/endless", TestSite::Answer(QByteArray(100'000, 'x')).with(TestSite::Ending::endless));
        // Starts from the sound source each time, spoils one thing and saves it over the stored
        // version, so the cases don't add up. The log must then hold the given line, by default
        // the word for failure.
        const auto fails
            = [&](const char* what, const std::function<void(BookSourceFields&)>& spoil, const QString& line = "失败") {
                  BookSourceFields spoilt = site.source();
                  spoil(spoilt);
                  await(SourceEdits::save(spoilt, *stored(saved.bookSourceUrl)));
                  auto& logic = open<SourceDebugLogic>("/source/debug", QVariant::fromValue(stored(saved.bookSourceUrl)));
                  QString log;
                  connect(&logic, &SourceDebugLogic::logged, this, [&](const QString& lines) { log += lines; });
                  logic.debugSource("小说");
                  // Long enough for the limits on scripts and requests to run out, which is what
                  // ends the loop and the endless page.
                  QTRY_VERIFY_WITH_TIMEOUT(!logic.isDebugging(), 60'000);
                  // Lets the last lines reach the log before it is searched.
                  settle(m_app->window());
                  QVERIFY2(log.contains(line), what);
                  Navigator::shared().close();
              };
        fails("loop", [](BookSourceFields& source) { source.ruleToc.chapterList = "<js>while (true) {}</js>"; });
        fails("pattern", [](BookSourceFields& source) { source.ruleSearch.bookList = "a[b&&c"; });
        fails("endless", [](BookSourceFields& source) { source.searchUrl = "/endless"; });
        // These don't end the run.
        fails(
            "script", [](BookSourceFields& source) { source.ruleToc.chapterName = "@js:nothing()"; }, "'nothing' is not defined");
        fails(
            "replacement", [](BookSourceFields& source) { source.ruleSearch.name = "a@text##([a-z"; },
            "规则[错误]: [站], ([a-z: ");
        fails("header", [](BookSourceFields& source) { source.header = "nonsense"; }, "the header is no JSON object");
    }

    // Its author mends it, and tries again.
    void leavingAnEndlessScript()
    {
        BookSite site("站");
        BookSourceFields source = site.source();
        source.ruleToc.chapterName = "@js:for(;;);";
        await(SourceEdits::save(source, std::nullopt));
        open<SourceDebugLogic>("/source/debug", QVariant::fromValue(stored(source.bookSourceUrl))).debugSource("小说");
        // The book's page has been fetched, so the next step is the table of contents, where the
        // loop is. The half second lets it get there before the page is closed.
        QTRY_COMPARE(site.site().count("/book"), 1);
        QTest::qWait(500);
        Navigator::shared().close();
        await(SourceEdits::save(site.source(), source));
        auto& again = open<SourceDebugLogic>("/source/debug", QVariant::fromValue(stored(source.bookSourceUrl)));
        again.debugSource("小说");
        // The script left behind must not hold up the new run for long.
        QTRY_VERIFY_WITH_TIMEOUT(!again.isDebugging(), 15'000);
        // One chapter was fetched in both runs together: the first didn't get past the table of
        // contents, the second went through.
        QCOMPARE(site.site().count("/chapter"), 1);
    }

    void searchesAnew()
    {
        const BookSite site("站");
        auto source = await(SourceEdits::save(site.source(), std::nullopt));
        const auto names = [&] {
            QStringList names;
            for (const auto& hit : await(SourceHttp::search(stored(source.bookSourceUrl), "小说")))
                names += hit.name;
            return names;
        };
        QVERIFY(names().contains("小说"));
        // Waits until the hits are stored. Otherwise the second search couldn't show that old hits
        // are dropped when the rules change.
        QTRY_VERIFY(!await(Dbm::searchBook().gets(source.bookSourceUrl, "小说")).isEmpty());
        const auto old = source;
        source.ruleSearch.name = "@js:'新的'+'名字'";
        // The version before the edit goes along, so that saving can tell what has changed.
        await(SourceEdits::save(source, old));
        QCOMPARE(names().value(0), "新的名字");
    }

    void importedMeanwhile()
    {
        const BookSite site("站");
        const auto saved = await(SourceEdits::save(site.source(), std::nullopt));
        auto& editor = open<SourceEditLogic>("/source/edit", QVariant::fromValue(stored(saved.bookSourceUrl)));
        // Replaces the stored source behind the open editor, with another content rule and another
        // weight.
        BookSourceFields imported = saved;
        imported.ruleContent.content = ".other@text";
        imported.weight = 2;
        await(Dbm::bookSource().upsertAll({imported}));
        change(editor, "source_editor_base_name", "mine");
        editor.saveOnly();
        QTRY_COMPARE(stored(saved.bookSourceUrl)->bookSourceName, "mine");
        // The form wins for the rule, which goes back to what the editor was opened with, while
        // the weight of 2 is kept from the import.
        QCOMPARE(stored(saved.bookSourceUrl)->ruleContent.content, saved.ruleContent.content);
        QCOMPARE(stored(saved.bookSourceUrl)->weight, 2);
        // Deleted while it is open in the editor: saving puts it back.
        await(Dbm::bookSource().remove(saved.bookSourceUrl));
        change(editor, "source_editor_base_name", "again");
        editor.saveOnly();
        QTRY_VERIFY(stored(saved.bookSourceUrl));
        QCOMPARE(stored(saved.bookSourceUrl)->bookSourceName, "again");

        RssSourceFields feed;
        feed.sourceUrl = "http://imported.cn";
        feed.ruleTitle = "a";
        await(Dbm::rssSource().add(feed));
        auto& feedEditor = open<RssEditLogic>("/rssSource/edit", QVariant::fromValue(std::make_shared<RssSource>(feed)));
        RssSourceFields other = feed;
        // The import sets both fields to "b", where the form has an empty sortUrl and a ruleTitle
        // of "a".
        other.sortUrl = other.ruleTitle = "b";
        other.customOrder = 5;
        await(Dbm::rssSource().upsertAll({other}));
        change(feedEditor, "rssSource_editor_base_sourceName", "mine");
        feedEditor.saveOnly();
        QTRY_VERIFY(!feedEditor.isModified());
        const auto kept = await(Dbm::rssSource().getAllOf({feed.sourceUrl})).value(0);
        // "mine" is the new name, then comes the empty sortUrl and then "a". The form's values are
        // back, but the order of 5 from the import stays.
        QCOMPARE(kept.sourceName + kept.sortUrl + kept.ruleTitle, "minea");
        QCOMPARE(kept.customOrder, 5);
        // feeds() expects to find a single feed in the store, so this one has to go.
        await(Dbm::rssSource().remove(feed.sourceUrl));
    }

    // Patterns tell blanks apart, and files from elsewhere have other line ends: neither counts as an edit, or gets lost in one.
    void blanksAndLineEnds()
    {
        const BookSite site("站");
        BookSourceFields source = site.source();
        // A no-break space and a line end, and below a Windows line end. Text fields tend to turn
        // these into plain ones, so merely opening the source could look like an edit.
        source.loginUrl = QStringLiteral("a\u00a0b\nc");
        source.searchUrl = "/a\r\n/b";
        await(SourceEdits::save(source, std::nullopt));
        auto& editor = open<SourceEditLogic>("/source/edit", QVariant::fromValue(stored(source.bookSourceUrl)));
        QVERIFY(!editor.isModified());
        click("label", "登录链接");
        // With Ctrl, End goes to the end of the whole text and not of the line, so the d lands
        // after the c.
        QTest::keyClick(&m_app->window(), Qt::Key_End, Qt::ControlModifier);
        QTest::keyClick(&m_app->window(), Qt::Key_D);
        editor.saveOnly();
        QTRY_COMPARE(stored(source.bookSourceUrl)->loginUrl, source.loginUrl + 'd');
        // This field wasn't touched, so its Windows line end must come back unchanged.
        QCOMPARE(stored(source.bookSourceUrl)->searchUrl, source.searchUrl);
    }

    void feeds()
    {
        RssSourceFields feed;
        feed.sourceUrl = "http://f.cn/";
        feed.sourceName = "订阅";
        feed.type = 1;
        // The feed isn't in the store yet; the editor works on the object it is given.
        auto& editor = open<RssEditLogic>("/rssSource/edit", QVariant::fromValue(std::make_shared<RssSource>(feed)));
        picture("feed");
        QVERIFY(!editor.isModified());
        // Field 3 of the first tab is the type. The form holds numbers as text, so 1 comes back as
        // "1".
        QCOMPARE(editor.value(0, 3), QVariant("1"));
        change(editor, "rssSource_editor_other_articleStyle", "2");
        // No number, so it is stored as 0, while the "2" above becomes 2.
        change(editor, "rssSource_editor_base_type", "x");
        // Saved twice, it is there once.
        for (const QString name : {"一", "二"}) {
            change(editor, "rssSource_editor_base_sourceName", name);
            editor.saveOnly();
            QTRY_VERIFY(!editor.isModified());
        }
        const auto feeds = await(Dbm::rssSource().gets());
        QCOMPARE(feeds.size(), 1);
        QCOMPARE(feeds.first()->sourceName, "二");
        QCOMPARE(QList<qint64>({feeds.first()->articleStyle, feeds.first()->type}), QList<qint64>({2, 0}));
    }

    // The last: no search counts after it.
    void endingDuringASearch()
    {
        BookSite site("站");
        // Held back for five seconds, so the search is still waiting when the program's last tasks
        // run.
        site.site().on("/search", TestSite::Answer("x").after(std::chrono::seconds(5)));
        const auto source = std::make_shared<BookSource>(site.source());
        await(Dbm::crashSource().add("http://crashed.before"));
        const auto search = share<QList<SearchBook>>(SourceHttp::search(source, "a"));
        // One mark is left from an earlier crash, the other belongs to the running search. Such a
        // mark tells the next start which source was in use.
        QTRY_COMPARE(await(Dbm::crashSource().gets()).size(), 2);
        await(LastTasks::run());
        // Begun after the last tasks, so it must not leave a new mark. The wait gives it the time
        // to do so wrongly.
        const auto another = share<QList<SearchBook>>(SourceHttp::search(source->copyWith(), "b"));
        QTest::qWait(200);
        const auto left = await(Dbm::crashSource().gets());
        QCOMPARE(left.size(), 1);
        // The mark of the earlier crash isn't this run's to clear.
        QCOMPARE(left.first().url, "http://crashed.before");
    }

private:
    // Reads the store on each call, so the QTRY macros see a save as soon as it is written. For an
    // address that isn't stored the result is null.
    static BookSourcePtr stored(const QString& url) { return await(Dbm::bookSource().get(url)); }

    // The page needs a moment to be built before its logic and its items are looked up.
    template <typename L> L& open(const QString& route, const QVariant& argument = {})
    {
        Navigator::shared().open(route, argument);
        settle(m_app->window());
        return *Logic::find<L>();
    }
    // Finds a field by its label through all tabs, so tests don't depend on its place. The first
    // match is changed. A label that isn't there ends the whole run, since going on would test
    // nothing.
    static void change(SourceFormLogic& editor, const QString& label, const QVariant& value)
    {
        const QVariantList tabs = editor.tabs();
        for (int tab = 0; tab < tabs.size(); ++tab) {
            const QVariantList fields = tabs[tab].toMap()["fields"].toList();
            for (int field = 0; field < fields.size(); ++field) {
                if (fields[field].toMap()["label"] == label)
                    return editor.change(tab, field, value);
            }
        }
        qFatal("there is no field %s", qPrintable(label));
    }
    QString debugged(const QString& name, const QString& keyword)
    {
        // Takes the first stored source, so callers must see to it that theirs is the one.
        auto& logic = open<SourceDebugLogic>("/source/debug", QVariant::fromValue(await(Dbm::bookSource().gets()).first()));
        QString log;
        const auto follow = connect(&logic, &SourceDebugLogic::logged, this, [&](const QString& lines) { log += lines; });
        logic.debugSource(keyword);
        // Asked again straight after the first. The caller's checks expect the outcome of a single
        // run, such as a weight of -3.
        logic.debugSource("二");
        // The wait keeps the event loop going, which is what brings in the lines until the closing
        // one.
        while (!log.contains("调试书源[结束]"))
            QTest::qWait(10);
        picture(name);
        // The connection writes to a local variable, so it must end before this function does.
        disconnect(follow);
        Navigator::shared().close();
        settle(m_app->window());
        return log;
    }
    void click(const char* property, const QString& value)
    {
        // The item is found by a property and clicked at its centre, so the layout has to be at
        // rest first. If it is missing, the check ends this helper and marks the test as failed.
        settle(m_app->window());
        const QQuickItem* item = ViewWindow::find(m_app->window().contentItem(), property, value);
        QVERIFY2(item, qPrintable(value));
        QTest::mouseClick(&m_app->window(), Qt::LeftButton, {}, ViewWindow::centre(item));
        settle(m_app->window());
    }
    void picture(const QString& name)
    {
        // Settles even when no picture is wanted, so a run behaves the same with and without a
        // folder in READER_PICTURES.
        settle(m_app->window());
        const QString folder = qEnvironmentVariable("READER_PICTURES");
        if (!folder.isEmpty())
            m_app->window().grabWindow().save(folder + u'/' + name + QStringLiteral(".png"));
    }

    FakeScreen* m_screen = nullptr;
    std::unique_ptr<ReaderApp> m_app;
};

int main(int argc, char** argv)
{
    // Drawn by the processor, so the test needs no graphics card. Qt Quick reads this when it sets
    // up its drawing, so it must be set before there is a window.
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    SourceEditTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "source_edit_test.moc"
