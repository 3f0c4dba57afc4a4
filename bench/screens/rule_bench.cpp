// The page of the replace rules over 5,000 of them: opening it, each letter of a search, and scrolling to its end.
// `longest ms` is the longest step on the interface thread.
#include "screens/rules/replace_rule_logic.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"
#include "support/stepped_window.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

using namespace reader;

namespace {

const QString page = QStringLiteral("/mine/replaceRule");

SteppedWindow& ruleWindow()
{
    SteppedWindow& window = SteppedWindow::shared();
    // The rules stay in the store, so the first benchmark that runs fills it and the others find
    // them there. This happens before the page is opened by open().
    if (await(Dbm::replaceRule().count()) < 5000) {
        QList<ReplaceRule> rules(5000);
        for (int i = 0; i < rules.size(); ++i) {
            rules[i].name = u"去广告%1"_qs.arg(i);
            rules[i].group = u"网站%1"_qs.arg(i % 50);
            // 7919 has no factor in common with 10,000, so the 5,000 numbers are all different but
            // in no order: 0, 7919, 5838 and so on. The largest product, 4999 * 7919, is about
            // 39.6 million and fits an int.
            rules[i].pattern = u"请记住本站域名%1[\\s\\S]{0,40}最新章节"_qs.arg(i * 7919 % 10'000);
        }
        await(Dbm::replaceRule().upsertAll(rules));
    }
    return window;
}

// Looked up on each call and not kept, since openingTheRules closes the page and opens it again,
// and the logic found then need not be the one from before.
ReplaceRuleList& rules() { return *Logic::find<ReplaceRuleLogic>()->rules(); }

// Gives the longest step.
double until(SteppedWindow& window, const std::function<bool()>& done, const std::function<void()>& begin)
{
    // begin runs within a step, so its own cost counts, and done is first asked after it. One more
    // step follows once done is true, to take in the work that the result still causes.
    double longest = window.step(begin);
    while (!done())
        longest = std::max(longest, window.step());
    return std::max(longest, window.step());
}

void open(SteppedWindow& window)
{
    // Leaves a page that is open as it is, so that the benchmarks can follow each other or run
    // alone.
    if (Navigator::shared().current() != page)
        Navigator::shared().open(page);
    // Waits for the full list. A search that was left behind would keep it shorter than 5,000, and
    // this would not end.
    while (rules().rules().size() < 5000)
        window.step();
    window.settle();
}

void openingTheRules(benchmark::State& state)
{
    SteppedWindow& window = ruleWindow();
    open(window);
    double longest = 0;
    for (auto _ : state) {
        Navigator::shared().close();
        window.rest();
        // The page is closed when the round begins, so until must run the opening before it asks
        // for the rules, whose logic is looked up by then.
        longest = std::max(
            longest, until(window, [] { return rules().rules().size() == 5000; }, [] { Navigator::shared().open(page); }));
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(openingTheRules)->Unit(benchmark::kMillisecond)->Iterations(10);

void searchingTheRules(benchmark::State& state)
{
    SteppedWindow& window = ruleWindow();
    open(window);
    // Three letters typed and taken back again. The 12 iterations go through them twice and end on
    // the empty word, which leaves the whole list for the benchmark that scrolls.
    const QString words[] {"1", "12", "123", "12", "1", ""};
    double longest = 0;
    int i = 0;
    for (auto _ : state) {
        const QString word = words[i++ % 6];
        window.rest();
        longest = std::max(longest, until(window, [] { return !rules().reload()->isRunning(); }, [&] { rules().search(word); }));
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(searchingTheRules)->Unit(benchmark::kMillisecond)->Iterations(12);

void scrollingTheRules(benchmark::State& state)
{
    SteppedWindow& window = ruleWindow();
    open(window);
    // The item that is named "records" only holds the list; the one that scrolls is in its
    // property "view".
    auto* list = window.find(QStringLiteral("records"))->property("view").value<QQuickItem*>();
    double longest = 0;
    for (auto _ : state) {
        // The furthest that contentY can go, read anew in each round. If the rows are 280,000
        // pixels high and the list 800, it is 279,200, and each of the 100 moves goes 2,792
        // further, past more than a whole screen of rows. The first move of a later round jumps
        // from the end back to the top and counts, too.
        const double end = list->property("contentHeight").toDouble() - list->height();
        for (int i = 0; i <= 100; ++i)
            longest = std::max(longest, window.step([&] { list->setProperty("contentY", end * i / 100); }));
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(scrollingTheRules)->Unit(benchmark::kMillisecond)->Iterations(2);

}
