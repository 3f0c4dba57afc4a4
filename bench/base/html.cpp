/*
 * Times parsing, reading texts from the parsed tree and unescaping. Input is made before each
 * timed loop, so building it doesn't count, and DoNotOptimize keeps the compiler from dropping
 * results that nobody reads.
 */
#include "base/html.h"

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

// A result page of 5,000 hits, about 1 MB.
QString listPage()
{
    QString page = u"<!DOCTYPE html><html><head><meta charset=utf-8><title>搜索</title></head><body><div id=list><ul>"_qs;
    for (int i = 0; i < 5000; ++i)
        page += u"<li class=\"book item\"><a href=\"/book/%1.html\" title=\"第%1部\"><img src=\"/cover/%1.jpg\"></a>"
                "<h3>书名&nbsp;%1</h3><span class=author>作者%1</span><p>这是第 %1 本书的简介，说的是很久以前的事。</p>"
                "<a href=\"/chapter/%1.html\">最新章节 %1</a>\n"_qs.arg(i);
    return page + u"</ul></div></body></html>"_qs;
}

void parsePage(benchmark::State& state)
{
    const auto page = listPage();
    for (auto _ : state)
        benchmark::DoNotOptimize(parseHtml(page));
    // Counted as UTF-8, where a Chinese character takes three bytes, though the page is held as
    // UTF-16 with two.
    state.SetBytesProcessed(int64_t(state.iterations()) * page.toUtf8().size());
}
BENCHMARK(parsePage)->Unit(benchmark::kMillisecond);

void readTexts(benchmark::State& state)
{
    const auto root = parseHtml(listPage());
    // The walk to each li is timed along with its text().
    for (auto _ : state)
        for (auto node = root; node; node = node.next(root))
            if (node.tag() == u"li")
                benchmark::DoNotOptimize(node.text());
}
BENCHMARK(readTexts)->Unit(benchmark::kMillisecond);

void unescapeChapter(benchmark::State& state)
{
    // Six entities and one tag, 500 times over.
    const auto text = u"&nbsp;&nbsp;&nbsp;&nbsp;他说：&ldquo;走吧。&rdquo;<br/>"_qs.repeated(500);
    for (auto _ : state)
        benchmark::DoNotOptimize(unescapeHtml(text));
}
BENCHMARK(unescapeChapter)->Unit(benchmark::kMicrosecond);

}
