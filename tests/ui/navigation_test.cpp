/*
 * Drives the shared Navigator through opening, covering, replacing and closing routes, and checks
 * the stack of names, the results handed back and the life of the logics. Two small logics
 * registered at the start record what reaches them, so that opening a book can be followed without
 * a real reader. Opening a book may finish later than the call, which is why those checks wait and
 * the plain navigation checks mostly don't. After each test the stack is cut down to the root, and
 * the count of page logics has to return to zero, or the next test would find leftovers.
 */
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "support/outcome.h"
#include "ui/dialogs/share_position.h"
#include "ui/navigation/app_routes_observer.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/open_reader.h"
#include "ui/navigation/routes.h"

#include <QCoroTask>
#include <QQuickItem>
#include <QTest>

using namespace reader;

namespace {

class PageLogic : public Logic {
public:
    // Counts the instances alive. It goes down in the destructor, so it shows logics that outlive
    // their page.
    static inline int living = 0;
    PageLogic() { ++living; }
    ~PageLogic() override { --living; }
    bool refuses = false;

protected:
    // The keyword becomes the tag by which Logic::find tells pages of one kind apart; without a
    // keyword the tag is empty.
    void onInit() override { setTag(parameter(QStringLiteral("keyword")).value_or(QString())); }
    // True means that the page has dealt with the going back itself and stays open.
    bool onBack() override { return refuses; }
};

// Being an OpenReader as well, it can be found by whoever opens a book and be given a new place
// instead of a second page. It writes down which way it was called.
class ReaderLogic : public Logic, public OpenReader {
public:
    BookPtr book() const override { return m_book; }
    void setBook(BookPtr book) override { m_book = std::move(book); }
    void openAt(BookPtr book, std::optional<qint64> chapter, std::optional<double> progress) override
    {
        m_book = std::move(book);
        // The word "from" marks a book opened anew, as against a jump within the open one, and -1
        // stands for a value not given: chapter 4 alone reads "from 4 at -1".
        place = QStringLiteral("from %1 at %2").arg(chapter.value_or(-1)).arg(progress.value_or(-1));
    }
    void readOn() override { isReadOn = true; }
    void toChapterAtProgress(qint64 chapter, double progress) override
    {
        place = QStringLiteral("%1 at %2").arg(chapter).arg(progress);
    }
    QString place;
    bool isReadOn = false;

protected:
    // A page opened without a book holds null instead of failing.
    void onInit() override { m_book = argument<BookPtr>().value_or(nullptr); }

private:
    BookPtr m_book;
};

// The origin serves to complete relative addresses, the ampersand and Chinese letters in the name
// test the escaping in route names, and chapter 7 is what shows up when a caller leaves the
// chapter to the book.
BookPtr book(const QString& url, qint64 type = 0)
{
    BookFields fields;
    fields.bookUrl = url;
    fields.origin = QStringLiteral("https://a.b/list/");
    fields.name = QStringLiteral("三体 & co");
    fields.type = type;
    fields.durChapterIndex = 7;
    return std::make_shared<Book>(fields);
}

// From the root upwards, with dialogs and sheets included, so a comparison covers the whole stack
// and its order.
QStringList names()
{
    QStringList names;
    for (const Route* route : Navigator::shared().routes())
        names.append(route->name());
    return names;
}

}

class NavigationTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Both have to be registered before a test opens their paths, so that these logics are the
        // ones made for them.
        routes::add<PageLogic>(QStringLiteral("/result"), QString());
        routes::add<ReaderLogic>(QStringLiteral("/read3rd"), QString());
        Navigator::shared().open(QStringLiteral("/"));
    }
    void cleanup()
    {
        // The condition is never met, so everything above the root goes. The root itself can't be
        // closed, and each test begins with it alone.
        Navigator::shared().closeUntil([](const Route&) { return false; });
        QTRY_COMPARE(PageLogic::living, 0);
    }

    void parametersSurviveTheName()
    {
        // These characters have a meaning of their own in an address. The literal %20 must come
        // back as it is and not as a space, and the empty value must not drop out.
        const RouteParameters parameters {{QStringLiteral("url"), QStringLiteral("https://a.b/?q=1&r=a b+c#é%20")},
            {QStringLiteral("empty"), QString()}, {QStringLiteral("title"), QStringLiteral("三体=1")}};
        const QString name = RouteName::make(QStringLiteral("/web"), parameters);
        QCOMPARE(RouteName::parameters(name), parameters);
        QCOMPARE(RouteName::path(name), QStringLiteral("/web"));
    }

    // Pages, dialogs and sheets hand back what they were closed with; dismissed ones nothing.
    void results()
    {
        Navigator& navigator = Navigator::shared();
        const auto page = navigator.open(QStringLiteral("/result"));
        const auto dialog = navigator.show(Route::Dialog, {});
        const auto sheet = navigator.show(Route::Sheet, {});
        // Dialogs and sheets lie above the page but don't count as the current one.
        QCOMPARE(navigator.current(), QStringLiteral("/result"));
        // Closing works from the top down: the sheet gets 5, the dialog is dismissed by back() and
        // the page gets "chosen". The fourth call finds just the root and changes nothing.
        navigator.close(5);
        navigator.back();
        navigator.close(QStringLiteral("chosen"));
        navigator.close(QStringLiteral("the first page stays"));
        QCOMPARE(names(), QStringList(QStringLiteral("/")));
        // The result is passed as a parameter, which the coroutine keeps a copy of. A captured one
        // would belong to the lambda, which is gone once the statement ends.
        QCOMPARE(await([](auto result) -> Task<QVariant> { co_return co_await result; }(sheet)), QVariant(5));
        QVERIFY(!await([](auto result) -> Task<QVariant> { co_return co_await result; }(dialog)).isValid());
        QCOMPARE(
            await([](auto result) -> Task<QVariant> { co_return co_await result; }(page)), QVariant(QStringLiteral("chosen")));
    }

    // What it shows is on its way out, and asks nothing more.
    void closedPagesAreNotOnTop()
    {
        Navigator& navigator = Navigator::shared();
        navigator.open(QStringLiteral("/result"));
        // Still read after the close below, which works because a closed route lives on while it
        // is leaving.
        const Route* page = navigator.top();
        QVERIFY(page->isTop());
        navigator.close();
        QVERIFY(!page->isTop());
        QVERIFY(navigator.top()->isTop());
    }

    // Several pages of a kind are open at once; each logic ends with its page.
    void logics()
    {
        Navigator& navigator = Navigator::shared();
        navigator.open(QStringLiteral("/result"), {}, {{QStringLiteral("keyword"), QStringLiteral("a")}});
        navigator.open(QStringLiteral("/result"), {}, {{QStringLiteral("keyword"), QStringLiteral("b")}});
        auto* first = Logic::find<PageLogic>(QStringLiteral("a"));
        // Without a tag the search gives the logic opened last. It refuses to go back, so all
        // three routes remain.
        auto* second = Logic::find<PageLogic>();
        QVERIFY(first && second && first != second);
        second->refuses = true;
        navigator.back();
        QCOMPARE(navigator.routes().size(), 3);
        // Closes the page of this logic although another lies over it; the upper one stays.
        first->close();
        QCOMPARE(names(), (QStringList {QStringLiteral("/"), QStringLiteral("/result?keyword=b")}));
        QVERIFY(!Logic::find<PageLogic>(QStringLiteral("a")));
    }

    void booksOpenByType()
    {
        // No book, no page: the root remains alone.
        GetNavigationExt::gotoRead(nullptr);
        QCOMPARE(Navigator::shared().routes().size(), 1);
        GetNavigationExt::gotoRead(book(QStringLiteral("x.mp3"), 1));
        QTRY_COMPARE(Navigator::shared().current(), QStringLiteral("/speech"));
        GetNavigationExt::gotoRead(book(QStringLiteral("x.mp3"), 1), 7);
        QTRY_COMPARE(Navigator::shared().current(), QStringLiteral("/speech?from=read"));
        QCOMPARE(Navigator::shared().page()->argument().value<BookPtr>()->durChapterIndex, 7);
        // Type 3 leads to the web page. The address begins with a slash, so it is completed from
        // the host of the origin and the folder "list" drops out; its own & must not split the
        // route's parameters.
        GetNavigationExt::gotoRead(book(QStringLiteral("/x.zip?a=1&b=2"), 3));
        QTRY_VERIFY(GetNavigationExt::isRoute(QStringLiteral("/web")));
        const Route* web = Navigator::shared().page();
        QCOMPARE(web->parameter(QStringLiteral("url")), QStringLiteral("https://a.b/x.zip?a=1&b=2"));
        QCOMPARE(web->parameter(QStringLiteral("title")), QStringLiteral("三体 & co"));
        // The second call comes before the first has opened its page. The name expected below has
        // the chapter and progress of the first, so the second must add nothing.
        GetNavigationExt::gotoRead(book(QStringLiteral("a"), 0), 3, 0.25);
        // As a double click does.
        GetNavigationExt::gotoRead(book(QStringLiteral("a"), 0));
        QTRY_COMPARE(Navigator::shared().current(), QStringLiteral("/read3rd?index=3&progress=0.25"));
        QVERIFY(GetNavigationExt::isRoute(QStringLiteral("/read3rd")));
    }

    void openReaderIsReused()
    {
        // Covers the reader with a page and a dialog before each call, so every case also has to
        // bring the reader back to the top.
        const auto open = [](const QString& url, std::optional<qint64> index = {}, std::optional<double> progress = {}) {
            Navigator::shared().open(QStringLiteral("/result"));
            Navigator::shared().show(Route::Dialog, {});
            GetNavigationExt::gotoRead(book(url), index, progress);
        };
        GetNavigationExt::gotoRead(book(QStringLiteral("a")));
        QTRY_VERIFY(Logic::find<ReaderLogic>());
        // Used through all the steps below, which holds good because the same reader is kept and
        // none is made anew.
        auto* logic = Logic::find<ReaderLogic>();
        open(QStringLiteral("a"), 5);
        QTRY_COMPARE(logic->place, QStringLiteral("5 at 0"));
        // A chapter of -1 means the book's own, here 7, so the place becomes "7 at 0.5". In the
        // case before, the missing progress became 0.
        open(QStringLiteral("a"), -1, 0.5);
        QTRY_COMPARE(logic->place, QStringLiteral("7 at 0.5"));
        // Neither chapter nor progress: the reader is told to read on, and its place stays as it
        // was.
        open(QStringLiteral("a"));
        QTRY_COMPARE(names(), (QStringList {QStringLiteral("/"), QStringLiteral("/read3rd")}));
        QCOMPARE(logic->place, QStringLiteral("7 at 0.5"));
        QVERIFY(logic->isReadOn);
        // Another book goes into the same reader by openAt, with no place given, hence -1 twice.
        open(QStringLiteral("b"));
        QTRY_COMPARE(logic->book()->bookUrl, QStringLiteral("b"));
        QCOMPARE(logic->place, QStringLiteral("from -1 at -1"));
        open(QStringLiteral("c"), 4);
        QTRY_COMPARE(logic->place, QStringLiteral("from 4 at -1"));
        QCOMPARE(logic->book()->bookUrl, QStringLiteral("c"));
        QCOMPARE(names(), (QStringList {QStringLiteral("/"), QStringLiteral("/read3rd")}));

        Navigator::shared().open(QStringLiteral("/result"));
        // Takes the reader out from under the page above it, and its logic has to go too.
        AppRoutesObserver::removeRoute(QStringLiteral("/read3rd"));
        QCOMPARE(names(), (QStringList {QStringLiteral("/"), QStringLiteral("/result")}));
        QVERIFY(!Logic::find<OpenReader>());
    }

    // A search or a web page makes a new book, which knows nothing of the shelf.
    void knownBooksStayAsTheyAre()
    {
        const BookPtr kept = book(QStringLiteral("https://a.b/1"));
        kept->shelf = true;
        kept->customTag = QStringLiteral("mine");
        // The stored book must be in place before the lookup. Both have the same address, but just
        // this one has the tag and the shelf mark that the reader is expected to get.
        await(Dbm::book().add(kept));
        GetNavigationExt::gotoRead(book(QStringLiteral("https://a.b/1")));
        QTRY_VERIFY(Logic::find<ReaderLogic>());
        QCOMPARE(Logic::find<ReaderLogic>()->book()->customTag, QStringLiteral("mine"));
        QVERIFY(Logic::find<ReaderLogic>()->book()->shelf);
    }

    void sharePosition()
    {
        // Without a button the place is centred near the bottom: (1000 - 80) / 2 is 460, and 700
        // is 100 above the lower edge.
        QCOMPARE(getSharePosition(nullptr, {1000, 800}), QRectF(460, 700, 80, 40));
        QQuickItem button;
        // Partly outside and without a size: x is raised from -10 to 0, and width and height
        // become 1, so the rectangle isn't empty.
        button.setPosition({-10, 20});
        QCOMPARE(getSharePosition(&button, {1000, 800}), QRectF(0, 20, 1, 1));
    }

    // What lies over it stays, and whoever waits for it waits on.
    void exchangedBelowOthers()
    {
        Navigator& navigator = Navigator::shared();
        const auto result = navigator.open(QStringLiteral("/result"), {}, {{QStringLiteral("keyword"), QStringLiteral("a")}});
        navigator.open(QStringLiteral("/web"));
        // Index 1 is the page just above the root, with "/web" over it. The new page inherits the
        // pending result, so closing it with 5 completes what the first opening returned.
        navigator.exchange(navigator.routes()[1], {}, {{QStringLiteral("keyword"), QStringLiteral("b")}});
        QCOMPARE(names(), (QStringList {QStringLiteral("/"), QStringLiteral("/result?keyword=b"), QStringLiteral("/web")}));
        QVERIFY(!Logic::find<PageLogic>(QStringLiteral("a")));
        QVERIFY(!result.isDone());
        Logic::find<PageLogic>(QStringLiteral("b"))->close(5);
        QVERIFY(result.isDone());
    }

    void replacedPagesKeepTheirPlace()
    {
        Navigator::shared().open(QStringLiteral("/result"));
        Navigator::shared().show(Route::Popover, {});
        // The popover goes along with the page it lay on; the new page takes the place right above
        // the root.
        Navigator::shared().replace(QStringLiteral("/web"));
        QCOMPARE(names(), (QStringList {QStringLiteral("/"), QStringLiteral("/web")}));
    }
};

QTEST_MAIN(NavigationTest)
#include "navigation_test.moc"
