// The visited pages and a feed, scrolled down over thousands of rows. `longest ms` is the longest step on the interface thread.
#include "screens/rss/rss_sort_logic.h"
#include "screens/sites/history_logic.h"
#include "store/dbm.h"
#include "store/history_dbm.h"
#include "support/stepped_window.h"
#include "support/test_site.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

// Both benchmarks have to offer at least this many rows, since scroll doesn't end before the list
// has them.
constexpr int rowCount = 3000;

// Goes on to the end whenever more has come, until there are enough rows. Gives the longest step.
double scroll(SteppedWindow& window, QQuickItem* list, const std::function<int()>& count)
{
    double longest = 0;
    while (count() < rowCount) {
        // A ListView can move its origin while it estimates the height of its rows, so the end is
        // counted from originY. With an origin of 0, a content height of 3,000 and a height of 800
        // the end is 2,200; from 2,000 the next place is then 2,200, not 2,400.
        const double end = list->property("originY").toDouble() + list->property("contentHeight").toDouble() - list->height();
        const double place = std::min(list->property("contentY").toDouble() + 400, end);
        // At the end the place stays the same, but the steps go on and give the loading time to
        // bring more rows, which move the end further down.
        longest = std::max(longest, window.step([&] { list->setProperty("contentY", place); }));
    }
    return longest;
}

QQuickItem* findList(QQuickItem* root, const QAbstractItemModel* model)
{
    // A list is known by its model, and by contentY, which sets what scrolls apart from other
    // items that carry the same model. The children are searched in depth, and the result is null
    // if none fits.
    if (root->property("model").value<QObject*>() == model && root->property("contentY").isValid())
        return root;
    for (QQuickItem* child : root->childItems()) {
        if (QQuickItem* found = findList(child, model))
            return found;
    }
    return nullptr;
}

void scrollingTheVisits(benchmark::State& state)
{
    SteppedWindow& window = SteppedWindow::shared();
    // Each visit has an address of its own, so there are 3,000 rows to load. They are stored
    // before the loop and don't count.
    const auto visit = [] {
        for (int i = 0; i < rowCount; ++i)
            await(Dbm::history().add(
                Site::repeatable(u"第%1章 夜雨_山海夜话"_qs.arg(i), u"https://books.example/12/%1.html?from=list"_qs.arg(i))));
    };
    visit();
    double longest = 0;
    for (auto _ : state) {
        Navigator::shared().open(QStringLiteral("/mine/history"));
        auto* logic = Logic::find<HistoryLogic>();
        // The logic is there once the page is open, but its first rows come later. These steps are
        // part of the opening and count.
        while (logic->sites()->count() == 0)
            longest = std::max(longest, window.step());
        window.settle();
        // Starts from the window's content item, the root of all that is shown, because the list
        // is found by its model and not by a name.
        QQuickItem* list = findList(window.find(QString())->window()->contentItem(), logic->sites());
        longest = std::max(longest, scroll(window, list, [&] { return logic->sites()->count(); }));
        Navigator::shared().close();
        window.rest();
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(scrollingTheVisits)->Unit(benchmark::kMillisecond)->Iterations(2);

void scrollingAFeed(benchmark::State& state)
{
    SteppedWindow& window = SteppedWindow::shared();
    TestSite site;
    site.on("/feed", [](const TestSite::Request& request) {
        // Reads the number after the equals sign: "page=3" gives 3, and with it the items 150 to
        // 199. No two pages share an item and there is no last page, so the feed can fill the
        // 3,000 rows with 60 pages.
        const int page = request.query.mid(request.query.indexOf('=') + 1).toInt();
        QByteArray items;
        for (int i = 0; i < 50; ++i) {
            const QByteArray number = QByteArray::number(page * 50 + i);
            // The markup of the description is escaped, so that the XML holds it as text and not
            // as elements of its own.
            items += "<item><title>第" + number + "条 新闻</title><link>https://news.example/" + number
                + "</link><description>&lt;p&gt;" + QByteArray("天色暗了下来，山路上只剩下他一个人。").repeated(20)
                + "&lt;/p&gt;</description></item>";
        }
        return TestSite::Answer("<rss><channel>" + items + "</channel></rss>", "application/rss+xml");
    });
    const auto feed = std::make_shared<RssSource>();
    feed->sourceUrl = site.url();
    // {{page}} stands where the number of the page goes, which the site above reads back from the
    // query.
    feed->sortUrl = u"新闻::/feed?page={{page}}"_qs;
    feed->sourceName = u"新闻"_qs;
    feed->articleStyle = 1;
    double longest = 0;
    for (auto _ : state) {
        Navigator::shared().open(QStringLiteral("/rssSort"), QVariant::fromValue(RssSourcePtr(feed)));
        auto* logic = Logic::find<RssSortLogic>();
        while (logic->categories().isEmpty())
            longest = std::max(longest, window.step());
        // The feed has one address and so one category, the first. It is taken after the loop
        // above, since first() needs a list that isn't empty.
        auto* articles = qobject_cast<RssArticleLogic*>(logic->categories().first())->articles();
        while (articles->count() == 0)
            longest = std::max(longest, window.step());
        window.settle();
        // Looked up in each round, as closing the page at the end of the last one has taken its
        // list away.
        QQuickItem* list = findList(window.find(QString())->window()->contentItem(), articles);
        longest = std::max(longest, scroll(window, list, [&] { return articles->count(); }));
        Navigator::shared().close();
        window.rest();
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(scrollingAFeed)->Unit(benchmark::kMillisecond)->Iterations(3);

}
