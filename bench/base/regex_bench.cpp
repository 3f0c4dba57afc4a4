// Our patterns beside those of the script engine, over the same novel.
#include "base/regex.h"

#include <benchmark/benchmark.h>
#include <quickjs.h>

using namespace reader;

namespace {

// The headings of a plain-text book.
const QString kHeading
    = u"^[ 　\\t]{0,4}(?:序章|楔子|终章|后记|尾声|番外|第\\s{0,4}[\\d〇零一二两三四五六七八九十百千万]+?\\s{0,4}(?:章|节(?!课)|卷|集)).{0,30}$"_qs;

// Ten million characters.
const QString& novel()
{
    static const QString text = [] {
        const QString line
            = u"　　他抬起头来，看了看窗外的天色，心里想着明天还要赶路，便早早地睡下了。第二天一早，他就出发了。\n"_qs;
        QString text;
        // A chapter is a heading and 40 lines of 49 characters, nearly 2,000 in all, so this makes
        // about 5,000 chapters. The last one is always whole.
        for (int chapter = 1; text.size() < 10'000'000; ++chapter)
            text += u"第%1章 新的开始\n"_qs.arg(chapter) + line.repeated(40);
        return text;
    }();
    return text;
}

void headings(benchmark::State& state)
{
    const Regex regex(kHeading, Regex::Multiline);
    qsizetype count = 0;
    // No other line begins like a heading, so the count should equal the chapters, and the
    // script's count beside it shows whether both engines find the same.
    for (auto _ : state)
        count = regex.matchAll(novel()).size();
    state.counters["matches"] = double(count);
}

void headingsInScript(benchmark::State& state)
{
    JSRuntime* runtime = JS_NewRuntime();
    JSContext* context = JS_NewContext(runtime);
    const auto text = [context](const QString& text) {
        const QByteArray utf8 = text.toUtf8();
        return JS_NewStringLen(context, utf8.constData(), size_t(utf8.size()));
    };
    // With the g flag exec() goes on from where the last match ended, and returns null after the
    // last one. This ends only because the pattern can't match an empty text, which wouldn't move
    // it forward.
    const char code[] = "(p, s) => { const re = new RegExp(p, 'gm'); let n = 0; while (re.exec(s)) ++n; return n }";
    const JSValue function = JS_Eval(context, code, sizeof code - 1, "", JS_EVAL_TYPE_GLOBAL);
    JSValue arguments[] = {text(kHeading), text(novel())};
    int count = 0;
    for (auto _ : state)
        JS_ToInt32(context, &count, JS_Call(context, function, JS_UNDEFINED, 2, arguments));
    state.counters["matches"] = count;
    // JS_Call leaves its arguments to the caller. Values go before their context, and the context
    // before the runtime.
    JS_FreeValue(context, arguments[0]);
    JS_FreeValue(context, arguments[1]);
    JS_FreeValue(context, function);
    JS_FreeContext(context);
    JS_FreeRuntime(runtime);
}

void runawayPattern(benchmark::State& state)
{
    const Regex regex(u"(a+)+$"_qs);
    // The a's can be split among the nested repeats in countless ways, and the final mark makes
    // every one fail.
    const QString subject = QString(10000, u'a') + u'!';
    bool limitReached = false;
    for (auto _ : state)
        regex.match(subject, 0, &limitReached);
    state.counters["ended"] = limitReached;
}

}

BENCHMARK(headings)->Unit(benchmark::kMillisecond);
BENCHMARK(headingsInScript)->Unit(benchmark::kMillisecond);
BENCHMARK(runawayPattern)->Unit(benchmark::kMillisecond);
