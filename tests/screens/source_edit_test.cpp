// A source breaks: the debugger shows where, and the editor mends it.
#include "books/source_edits.h"
#include "screens/source/rss_edit_logic.h"
#include "screens/source/source_debug_logic.h"
#include "screens/source/source_edit_logic.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"
#include "support/book_site.h"
#include "support/fake_screen.h"
#include "support/program.h"
#include "support/settle.h"
#include "ui/navigation/navigator.h"
#include "ui/window/reader_app.h"

#include <QApplication>
#include <QQuickItem>
#include <QSignalSpy>
#include <QTest>

using namespace reader;

class SourceEditTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        startProgram();
        m_app = std::make_unique<ReaderApp>();
        m_app->window().resize(375, 667);
        m_app->window().show();
        QVERIFY(QTest::qWaitForWindowExposed(&m_app->window()));
        m_screen = &FakeScreen::install();
    }
    void cleanupTestCase() { m_app.reset(); }
    void cleanup()
    {
        Navigator::shared().closeUntil([](const Route&) { return false; });
        settle(m_app->window());
        m_screen->toasts.clear();
        m_screen->questions.clear();
    }

    void mendingARule()
    {
        BookSite site("测试书站");
        BookSourceFields broken = site.source();
        broken.weight = 0;
        broken.ruleToc.chapterList = "dd";
        await(SourceEdits::save(broken, std::nullopt));
        QVERIFY(debugged("toc", "小说").contains("失败"));
        QCOMPARE(stored(broken.bookSourceUrl)->weight, -3);

        auto& editor = open<SourceEditLogic>("/source/edit", QVariant::fromValue(stored(broken.bookSourceUrl)));
        picture("editor");
        change(editor, "source_editor_toc_list", "li");
        editor.saveOnly();
        // What is typed while it is written is still to be saved.
        change(editor, "source_editor_base_group", "后来");
        QTRY_VERIFY(!editor.isSaving());
        QVERIFY(editor.isModified());
        QCOMPARE(stored(broken.bookSourceUrl)->bookSourceGroup, broken.bookSourceGroup);
        m_screen->answer = 0;
        editor.route()->back();
        QCOMPARE(m_screen->questions.size(), 1);
        QTRY_VERIFY(!Logic::find<SourceEditLogic>());

        const QString log = debugged("mended", "小说");
        QVERIFY2(log.contains("成功") && !log.contains("失败"), qPrintable(log));
        QVERIFY(stored(broken.bookSourceUrl)->weight > 0);
        QCOMPARE(stored(broken.bookSourceUrl)->bookSourceGroup, broken.bookSourceGroup);
    }

private:
    static BookSourcePtr stored(const QString& url) { return await(Dbm::bookSource().get(url)); }

    template <typename L> L& open(const QString& route, const QVariant& argument = {})
    {
        Navigator::shared().open(route, argument);
        settle(m_app->window());
        return *Logic::find<L>();
    }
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
        auto& logic = open<SourceDebugLogic>("/source/debug", QVariant::fromValue(await(Dbm::bookSource().gets()).first()));
        QString log;
        const auto follow = connect(&logic, &SourceDebugLogic::logged, this, [&](const QString& lines) { log += lines; });
        logic.debugSource(keyword);
        logic.debugSource("二");
        while (!log.contains("调试书源[结束]"))
            QTest::qWait(10);
        picture(name);
        disconnect(follow);
        Navigator::shared().close();
        settle(m_app->window());
        return log;
    }
    void picture(const QString& name)
    {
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
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    SourceEditTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "source_edit_test.moc"
