// The list of chapters changes while somebody reads.
#include "reader/reading_screen.h"
#include "support/changing_lists.h"

using namespace reader;

class ChangingListsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { m_screen = std::make_unique<ReadingScreen>(QSize(500, 400)); }
    void cleanupTestCase() { m_screen.reset(); }

    void inTheReader_data()
    {
        QTest::addColumn<int>("row");
        for (int i = 0; i < changingLists().size(); ++i)
            QTest::newRow(changingLists()[i].name) << i;
    }
    void inTheReader()
    {
        QFETCH(int, row);
        const ChangingList& list = changingLists()[row];
        ChangingListRun run(list);
        const QStringList faults = run.faults([&](const BookPtr& book) {
            Reader3rdLogic* logic = m_screen->open(await(Dbm::book().get(book->bookUrl)));
            QTRY_VERIFY(!logic->book()->chapters.isEmpty() && logic->curPage().state != ReaderPageState::loading);
            // Without the title, which may be another one now.
            const auto text = [&] { return ReadingScreen::textOf(logic->curPage()).section("这是", 1); };
            const QString words = text();
            logic->book()->lastCheckTime = 0;
            await(BookOnRead::api_upgradeChapters(logic->book()));
            settle(m_screen->window());
            // What is in view stays there.
            if (list.person.place.isEmpty())
                QTRY_COMPARE(text(), words);
            m_screen->leave();
        });
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }

    // Whoever wants the missing chapter again gets it from where it is now.
    void movedChapters()
    {
        ChangingSite site;
        site.show("1-12");
        Reader3rdLogic* logic = m_screen->open(site.newBook());
        QTRY_VERIFY(logic->hasChapters() && !logic->book()->chaptersTask);
        site.move("1-12", "1-12@n*");
        await(Dbm::book().update(site.bookUrl(), {store::set<&BookFields::lastCheckTime>(0)}));
        await(logic->action.toChapterAt(9, 0));
        QTRY_COMPARE(logic->curPage().state, ReaderPageState::error);
        logic->action.refreshCurrentPage();
        // Before the reader looks for new chapters by itself.
        QTRY_VERIFY_WITH_TIMEOUT(ReadingScreen::textOf(logic->curPage()).contains(ChangingSite::textOf("10")), 7'000);
        m_screen->leave();
    }

private:
    std::unique_ptr<ReadingScreen> m_screen;
};

QTEST_MAIN(ChangingListsTest)
#include "changing_lists_test.moc"
