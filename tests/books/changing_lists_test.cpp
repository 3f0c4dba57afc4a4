// What a book has keeps its place when its list of chapters changes, or another source is chosen.
#include "script/js_engine.h"
#include "store/library.h"
#include "support/changing_lists.h"
#include "support/fake_screen.h"

#include <QTest>

using namespace reader;

class ChangingListsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        openLibrary();
        JsEngine::loadPresetJs();
    }
    void init()
    {
        emptyLibrary();
        FakeScreen::install();
    }

    // The shelf looks for new chapters, and the book is opened again later.
    void fromTheShelf_data()
    {
        QTest::addColumn<int>("row");
        for (int i = 0; i < changingLists().size(); ++i)
            QTest::newRow(changingLists()[i].name) << i;
    }
    void fromTheShelf()
    {
        QFETCH(int, row);
        ChangingListRun run(changingLists()[row]);
        const QStringList faults = run.faults([](const BookPtr& book) {
            const BookPtr copy = await(Dbm::book().get(book->bookUrl));
            copy->lastCheckTime = 0;
            await(BookOnRead::api_upgradeChapters(copy));
            const BookPtr opened = await(Dbm::book().get(book->bookUrl));
            await(BookOnRead::api_getChapters(opened));
            await(BookOnRead::findPlace(opened));
        });
        QVERIFY2(faults.isEmpty(), qPrintable('\n' + faults.join('\n')));
    }

    void anotherSource_data()
    {
        QTest::addColumn<int>("row");
        for (int i = 0; i < otherSources().size(); ++i)
            QTest::newRow(otherSources()[i].name) << i;
    }
    void anotherSource()
    {
        QFETCH(int, row);
        const AnotherSource& change = otherSources()[row];
        FakeScreen& screen = FakeScreen::install();
        ChangingSite left, other;
        left.show(change.left);
        other.show(change.now);
        const BookPtr book = left.newBook();
        await(BookOnRead::api_getChapters(book));
        const ListedChapters before = asListed(change.left), now = asListed(change.now);
        await(Dbm::book().read(book, idsOf(before).indexOf(listedChapters(change.at).first().id), 0));
        screen.result
            = QVariant::fromValue(std::make_shared<Book>(BookFields {.bookUrl = other.bookUrl(), .origin = other.sourceUrl()}));
        const BookPtr next = await(BookOnRead::changeSource(book));
        QVERIFY(next);
        QTRY_COMPARE(next->chapters.size(), now.size());
        QTRY_VERIFY(!next->chaptersTask);
        const QStringList places = idsOf(listedChapters(QString(change.expected).replace(" or ", " ")));
        QTRY_VERIFY2(places.contains(StoredBook(next->bookUrl, now).reader), qPrintable(StoredBook(next->bookUrl, now).reader));
    }
};

QTEST_GUILESS_MAIN(ChangingListsTest)
#include "changing_lists_test.moc"
