// A list page of 1 MB with 5,000 hits, six fields each. cheerio/bench.mjs does the same selections on the same page.
#include "rules/analyze_rule.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

constexpr int kHits = 5000;
const QString kList = u"class.item"_qs;
// Each rule is applied to one hit, not to the page, which makes 5,000 * 6 = 30,000 calls of
// getString in a round.
const QStringList kFields = {u"class.name@text"_qs, u"class.name@href"_qs, u"class.author@text"_qs, u"tag.img@src"_qs,
    u"class.intro@text"_qs, u"class.last@text"_qs};

const QString& listPage()
{
    // Built on the first call and kept, so the benchmarks read the very same text.
    static const QString page = [] {
        QString text = u"<!doctype html><html><head><title>Books</title></head><body><ul id=\"list\">"_qs;
        for (int i = 0; i < kHits; ++i) {
            // QString::arg replaces every %1 at once, so one number fills all its places in the
            // row.
            text += u"<li class=\"item\"><img src=\"/cover/%1.jpg\"><a class=\"name\" href=\"/book/%1.html\">Book %1</a>"
                    "<span class=\"author\">Author %1</span><p class=\"intro\">Introduction of book %1</p>"
                    "<a class=\"last\" href=\"/book/%1/9.html\">Chapter 9</a></li>\n"_qs.arg(i);
        }
        return text + u"</ul></body></html>"_qs;
    }();
    return page;
}

void readListPage(benchmark::State& state)
{
    // Taken before the loop, so that building the text isn't timed.
    const QString& page = listPage();
    qsizetype characters = 0;
    for (auto _ : state) {
        // A new analyzer in each round, so that setting the content is part of what is measured.
        AnalyzeRule analyzer;
        analyzer.setContent(page);
        // Starts from zero in each round: the counter shows one round's sum, however many rounds
        // the library chooses to run.
        characters = 0;
        for (const RuleValue& item : analyzer.getElements(kList)) {
            for (const QString& field : kFields)
                characters += analyzer.getString(field, item).size();
        }
    }
    // The script prints the same numbers.
    state.counters["page"] = double(page.size());
    state.counters["characters"] = double(characters);
}
BENCHMARK(readListPage)->Unit(benchmark::kMillisecond);

void parseListPage(benchmark::State& state)
{
    // Parsing alone. Set against readListPage, it shows how much of that time goes into the
    // selections.
    for (auto _ : state)
        benchmark::DoNotOptimize(parseHtml(listPage()));
}
BENCHMARK(parseListPage)->Unit(benchmark::kMillisecond);

}
