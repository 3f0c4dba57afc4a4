/*
 * Runs scripts through JsEngine and compares what comes back with the expected JSON: values,
 * bindings, the guard on `while` loops, channels to C++, timers, limits and threads. A test with a
 * `_data` partner runs once for each row of its table and gets the row's columns through QFETCH.
 * Most tests build an engine of their own, so that variables, channels and the last error of one
 * don't reach another; the shared engine is used just for timers and from a second thread.
 * initTestCase() has to come first, since setup() throws until the preset scripts are loaded.
 */
#include "base/task.h"
#include "script/js_engine.h"
#include "support/work_timer.h"

#include <QTest>
#include <QThread>

using namespace reader;
using namespace std::chrono_literals;

class JsEngineTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase();
    void values_data();
    void values();
    void bindings();
    void bindingStatements();
    void redeclarations();
    void loopGuard_data();
    void loopGuard();
    void channels();
    void javaMethods();
    void timersAndJobs();
    void closuresOfSuspendedFunctions_data();
    void closuresOfSuspendedFunctions();
    void hostileScripts_data();
    void hostileScripts();
    void anotherThread();
    void literals_data();
    void literals();
    void channelArguments();
    void detectsCharsets();
    void presetFunctions();
};

namespace {

// Serves twice in hostileScripts(): as the expected message and as the mark of the rows that run
// under the short limit. Its 300 has to agree with the `300ms` given to eval() there.
const QString kLate = "the script ran longer than 300 ms";

Json parsed(const char* text) { return parseJson(QByteArray(text)).value(); }

}

// The order is the test: setup() must fail before the preset scripts are loaded, and a second load
// must fail after the first. The one load in between serves the later tests that call setup().
void JsEngineTest::initTestCase()
{
    QVERIFY_THROWS_EXCEPTION(Error, JsEngine().setup());
    JsEngine::loadPresetJs();
    QVERIFY_THROWS_EXCEPTION(Error, JsEngine::loadPresetJs());
}

// The expected value is JSON text and not a Json, so that the order of keys and the way a number
// is written are compared too.
void JsEngineTest::values_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<QString>("json");

    QTest::newRow("nothing") << "var a = 1;" << "null";
    QTest::newRow("undefined") << "undefined" << "null";
    QTest::newRow("integer") << "6 * 7" << "42";
    QTest::newRow("beyond 32 bits") << "1700000000000" << "1700000000000";
    // 2 ** 53 - 1 is the largest safe integer of a script, so it and its negative come out as
    // integers. 1e21 stays a floating-point number, and -0 loses its sign.
    QTest::newRow("safe integers only") << "[2 ** 53 - 1, -(2 ** 53) + 1, 1e21, 0.5, -0]"
                                        << "[9007199254740991,-9007199254740991,1e+21,0.5,0]";
    // JSON has no type for it, so the digits of 2 to the power of 70 come out as a text.
    QTest::newRow("big integer") << "2n ** 70n" << R"("1180591620717411303424")";
    // Keys keep the order in which they were set, not the alphabetical one. `__proto__: null` in a
    // literal sets the prototype and makes no key, so it is absent from the result.
    QTest::newRow("key order") << "({b: 1, a: [true, null, undefined], __proto__: null, c: {d: '三'}})"
                               << R"({"b":1,"a":[true,null,null],"c":{"d":"三"}})";
    // A surrogate without its partner has no UTF-8 form and becomes U+FFFD. '힣' is U+D7A3, close
    // below the surrogates that begin at U+D800, and must stay as it is, like the whole pair.
    QTest::newRow("half a pair") << "['\\ud83d', '😀'.slice(1) + '힣', '😀']" << R"(["�","�힣","😀"])";
    QTest::newRow("function") << "(function f() { return 1 })" << R"("function f() { return 1 }")";
    QTest::newRow("date") << "[new Date(0)]" << R"(["1970-01-01T00:00:00.000Z"])";
    // A failing script gives null and throws nothing into C++; the message is left in lastError(),
    // as channels() shows.
    QTest::newRow("exception") << "throw new Error('x')" << "null";
    QTest::newRow("syntax error") << "a b" << "null";
    QTest::newRow("regular expression") << "'a1b22'.match(/\\d+/g)" << R"(["1","22"])";
    // Assigning to an undeclared name would be a ReferenceError in strict code.
    QTest::newRow("sloppy mode") << "undeclared = 5; undeclared" << "5";
}

void JsEngineTest::values()
{
    QFETCH(QString, code);
    QFETCH(QString, json);
    // One engine runs the code twice, so a row must give the same value again when its variables
    // exist already. Without bindings, eval() and evaluate() must agree.
    JsEngine engine;
    QCOMPARE(toText(engine.evaluate(code)), json);
    QCOMPARE(toText(engine.eval(code)), json);
}

void JsEngineTest::bindings()
{
    JsEngine engine;
    // Holds what could end or change a quoted text: a backquote, `${`, a backslash, line ends and
    // quotes. The `while` in it must not be taken for a loop either.
    const Json page = Json("`${1}\\ \r\n\u2028 while(true){ \"'");
    // Here `__proto__` is a key like others and has to come back as data, not set the prototype of
    // the object.
    const Json map = parsed(R"({"__proto__":{"x":[1,2.5,1700000000000,null]},"z":"","a":true})");
    // A null binding reaches the script as undefined, and so `missing === undefined` gives the
    // `true` in the expected array.
    const Json values = engine.eval(
        "[result, map, missing === undefined, page]", {{"result", page}, {"map", map}, {"missing", Json()}, {"page", Json(3)}});
    QCOMPARE(values, Json::array({page, map, true, 3}));

    // They stay, and the code that follows them can't be strict.
    QCOMPARE(engine.evaluate("page + 1"), Json(4));
    QCOMPARE(engine.eval("'use strict'; loose = 1; loose"), Json(1));

    // What earlier scripts declared under the same names doesn't hide them.
    engine.eval("let title = 'old'; const author = 'old'; var name = 'old'");
    const JsBindings fresh = {{"title", Json("a")}, {"author", Json("b")}, {"name", Json("c")}};
    QCOMPARE(engine.eval("title + author + name", fresh), Json("abc"));
    // The script's own declaration wins over the binding of that name: "a" + "d" + "c".
    QCOMPARE(engine.eval("const author = 'd'; title + author + name", fresh), Json("adc"));
    // A `var` starts with the bound value, so author is "b" + "e" and the whole is "a" + "be" +
    // "c".
    QCOMPARE(engine.eval("var author = author + 'e', kept = 1; title + author + name", fresh), Json("abec"));
}

void JsEngineTest::bindingStatements()
{
    // Null is written as undefined, a text as a backquoted literal with its backquote, `${` and
    // backslash escaped, and other values as JSON. The statements assign without declaring.
    QCOMPARE(JsEngine::bindings2Js({{"a", Json()}, {"b", Json("x`${y}\\")}, {"c", Json(1.5)}, {"d", parsed(R"({"k":[1]})")}}),
        QString("a = undefined;\n\nb = `x\\`\\${y}\\\\`;\n\nc = 1.5;\n\nd = {\"k\":[1]};\n"));
    // A script reads a raw "\r\n" inside backquotes as "\n", so the text comes back whole only if
    // the carriage return is escaped. The last characters are a dollar, a backslash and a brace,
    // which must not turn into `${`.
    const QString text = "`$`${a}\\`\r\n$\\{";
    QCOMPARE(JsEngine().evaluate(JsEngine::backquoteEscape(text)), Json(text));
}

void JsEngineTest::redeclarations()
{
    JsEngine engine;
    // Plain JavaScript refuses a second `let`, `const` or `class` of the same name in the global
    // scope. Here the same code has to give 1 + 2 each time.
    const QString code = "let a = 1; const b = 2; class C {} var d = a + b; d";
    for (int i = 0; i < 3; ++i)
        QCOMPARE(engine.evaluate(code), Json(3));
    // The code doesn't run twice, and a variable may take the name of an earlier `let`.
    engine.evaluate("var count = 0;");
    QCOMPARE(engine.evaluate("count++; let a = 5; a"), Json(5));
    QCOMPARE(engine.evaluate("count++; var a = 6; a"), Json(6));
    QCOMPARE(engine.evaluate("function a() { return 7 } count++; a()"), Json(7));
    // Three scripts raised the count by one each. If a script were run again after its names had
    // clashed, the count would be higher.
    QCOMPARE(engine.evaluate("count"), Json(3));
}

// The rows show the guard's rule: a `while` loop ends after 9999 rounds and the script goes on
// behind it. The others are forms of code whose meaning the guard must leave alone.
void JsEngineTest::loopGuard_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<Json>("value");

    QTest::newRow("endless") << "var n = 0; while (true) { n++ } n" << Json(9999);
    // Each loop has a count of its own: 9999 + 9999 = 19998.
    QTest::newRow("one by one") << "var n = 0; while (true) { n++ } while (1) { n++ } n" << Json(19998);
    QTest::newRow("just allowed") << "var n = 0; while (n < 9999) { n++ } n" << Json(9999);
    // A condition with a call in it isn't guarded, so the loop makes all its 20000 rounds.
    QTest::newRow("calls in the condition") << "var n = 0; while (Boolean(n < 20000)) { n++ } n" << Json(20000);
    // The loop is the whole branch of the `if`, without braces. It must remain one statement, or
    // the `else` would lose its `if`; with a = 0 that branch sets n to 7.
    QTest::newRow("one statement") << "var n = 0, a = 0; if (a) while (n < 5) { n++ } else n = 7; n" << Json(7);
    // `continue out` needs the label directly on the outer loop, so nothing may come between the
    // two. The inner `for` is left in its first round, which makes 9999 rounds of the outer loop.
    QTest::newRow("label") << "var n = 0; out: while (true) { for (;;) { n++; continue out } } n" << Json(9999);
    // The closing bracket stands on the line after the comment; anything put right behind `few`
    // would be part of the comment.
    QTest::newRow("comment") << "var n = 0; while (n < 3 // few\n) { n++ } n" << Json(3);
    QTest::newRow("strict") << "'use strict'; var n = 0; while (true) { n++ } n" << Json(9999);
    // The block after the condition belongs to no loop and runs once: n reaches 3 and is then
    // doubled to 6.
    QTest::newRow("do") << "var n = 0; do { n++ } while (n < 3)\n{ n = n * 2 } n" << Json(6);
    QTest::newRow("texts stay") << R"(var n = 0; while (true) { n++ } n + "while(a){" + 'while(b){' + `while(c){
}`)" << Json("9999while(a){while(b){while(c){\n}");
    // Quotes in an escaped text, in a pattern and in comments must not hide the loop that follows.
    // The text a'b loses its quote and has length 2, n / 2 is 1, and 9999 rounds make 10000.
    QTest::newRow("quotes elsewhere") << "var n = 'a\\'b'.replace(/['\"/]/, '').length; // don't\n /* ` */ n = n / 2;"
                                         "while (true) { n++ } n + '/'"
                                      << Json("10000/");
    QTest::newRow("another word") << "function meanwhile (x) { return x } meanwhile(4)" << Json(4);
}

void JsEngineTest::loopGuard()
{
    QFETCH(QString, code);
    QFETCH(Json, value);
    JsEngine engine;
    QCOMPARE(engine.evaluate(code), value);
    // With false as the second argument the guard is off, and the loop passes 9999.
    QCOMPARE(JsEngine().evaluate("var n = 0; while (n < 20000) { n++ } n", false), Json(20000));
}

void JsEngineTest::channels()
{
    JsEngine engine;
    engine.onMessage("echo", [](const Json& arguments) { return arguments; });
    // The first function registered for a channel stays; this one is never called, as the echo
    // below shows.
    engine.onMessage("echo", [](const Json&) { return Json("second"); });
    engine.onMessage("fail", [](const Json&) -> Json { throw Error("no such rule"); });
    // Runs a script while the calling one still waits in sendMessage(). 21 * 2 comes back as 42,
    // and the outer script adds 1.
    engine.onMessage("nested", [&](const Json&) { return engine.eval("result * 2", {{"result", Json(21)}}); });

    QCOMPARE(engine.evaluate(R"(sendMessage('echo', '[1, {"b": "三", "a": 1.5}]'))"), parsed(R"([1,{"b":"三","a":1.5}])"));
    QCOMPARE(engine.evaluate("try { sendMessage('fail', '[]') } catch (e) { e.message }"), Json("no such rule"));
    // Uncaught, the error of the handler ends the script with null and is kept with its kind in
    // lastError(). The next script that succeeds clears it.
    QCOMPARE(engine.evaluate("sendMessage('fail', '[]')"), Json());
    QCOMPARE(engine.lastError(), "InternalError: no such rule");
    QCOMPARE(engine.evaluate("sendMessage('nested', '[]') + 1"), Json(43));
    QCOMPARE(engine.lastError(), "");
    // An expected message must be announced before the call that logs it, and the test fails if it
    // doesn't come.
    QTest::ignoreMessage(QtInfoMsg, "No channel none registered");
    QCOMPARE(engine.evaluate("sendMessage('none', '[]') === null"), Json(true));
    QTest::ignoreMessage(QtInfoMsg, "a 1 {k: [true]} null");
    engine.evaluate("console.log('a', 1, {k: [true]}, null)");
}

void JsEngineTest::javaMethods()
{
    JsEngine engine;
    // The time differs from run to run, so a pattern is expected instead of a fixed text.
    QTest::ignoreMessage(QtInfoMsg, QRegularExpression("^setup utils.min.js \\d+ms, loaded: true, run java func: true$"));
    engine.setup();
    std::map<QString, QString> store;
    // The arguments arrive as texts, so 17 is stored as "17". The put returns what it stored, and
    // "17" + "17" joins to "1717" instead of adding up to 34.
    engine.onMessage("java_put", [&](const Json& arguments) {
        const QStringList texts = jsChannelGetArgList(arguments);
        return Json(store[texts.value(0)] = texts.value(1));
    });
    engine.onMessage(
        "java_get", [&](const Json& arguments) { return Json(store[jsChannelGetFirstArg(arguments).value_or(QString())]); });
    QCOMPARE(engine.evaluate("java.put('k', 17) + java.get('k')"), Json("1717"));
    QCOMPARE(engine.evaluate("java.encodeURI('三?a=1')"), Json("%E4%B8%89?a=1"));
    QCOMPARE(engine.evaluate("[Buffer.from([228, 184, 137]).toString(), Buffer.from('三')]"), parsed(R"(["三",[228,184,137]])"));
    // Seven characters without the closing `=` are read too: they hold the three bytes of the
    // character and the two letters.
    QCOMPARE(engine.evaluate("['5LiJ', '5LiJYQ==', '5LiJYWI'].map(text => Buffer.from(text, 'base64').toString())"),
        parsed(R"(["三","三a","三ab"])"));
    QCOMPARE(engine.evaluate("['', '三', '三a', '三ab'].map(text => Buffer.from(text).toString('base64'))"),
        parsed(R"(["","5LiJ","5LiJYQ==","5LiJYWI="])"));
    QCOMPARE(engine.evaluate("Buffer.from('e4b889', 'hex').toString('hex')"), Json("e4b889"));
}

void JsEngineTest::timersAndJobs()
{
    JsEngine engine;
    QCOMPARE(engine.runTimers(), std::nullopt);
    // The promise's job needs no runTimers(), but the timeout of 0 ms waits for it. The cleared
    // timer has no delay, so it would show up in the log at once if it were still there.
    engine.evaluate("var log = []; Promise.resolve().then(() => log.push('job')); setTimeout((x) => log.push(x), 0, 'now');"
                    "setTimeout(() => log.push('later'), 60000); clearTimeout(setTimeout(() => log.push('never')));");
    QCOMPARE(engine.evaluate("log"), parsed(R"(["job"])"));
    // Runs what is due and returns the time until the next timer. A little of the 60 s has passed
    // since it was set; the lower bound leaves room for a slow machine.
    const auto next = engine.runTimers();
    QVERIFY(next && *next > 50s && *next <= 60s);
    QCOMPARE(engine.evaluate("log"), parsed(R"(["job","now"])"));

    // The interface thread's own engine needs nobody to run them.
    JsEngine::shared().evaluate("var done = false; setTimeout(() => { done = true }, 5)");
    QTRY_COMPARE(JsEngine::shared().evaluate("done"), Json(true));
}

// Each row starts 100 calls that stop halfway, after or before a closure over `own` was put into
// `read`. `own` also leads back to its suspended call, so the call is part of a ring that counting
// references alone can't free.
void JsEngineTest::closuresOfSuspendedFunctions_data()
{
    QTest::addColumn<QString>("begin");
    QTest::newRow("async")
        << "async function f(n) { let own = {n}; read.push(() => own.n); await new Promise(r => { own.r = r }) }"
           "for (let n = 0; n < 100; n++) f(n);";
    // The second next() hands the generator to itself: `own.self` becomes `it`, which closes the
    // ring.
    QTest::newRow("generator") << "function* f(n) { let own = {n}; own.self = yield; read.push(() => own.n); yield }"
                                  "for (let n = 0; n < 100; n++) { let it = f(n); it.next(); it.next(it) }";
    QTest::newRow("async generator") << "async function* f(n) { let own = {n}; own.self = yield; read.push(() => own.n); yield }"
                                        "for (let n = 0; n < 100; n++) { let it = f(n); it.next(); it.next(it) }";
}

// Nobody goes on with them, but what they began with is still read.
void JsEngineTest::closuresOfSuspendedFunctions()
{
    QFETCH(QString, begin);
    JsEngine engine;
    engine.evaluate("var read = [];" + begin);
    // Rings, so that the collector runs, and what takes the place of freed objects.
    engine.evaluate("for (let i = 0; i < 100000; i++) { let ring = {n: 'x'}; ring.ring = ring }");
    // The closures give 0 to 99, and these add up to 4950. A variable freed with its suspended
    // call would change the sum or crash.
    QCOMPARE(engine.evaluate("read.reduce((sum, own) => sum + own(), 0)"), Json(4950));
}

// Rows with kLate must be stopped by the clock, also inside built-in functions that run no script
// code of their own. The others must hit another limit, and their error text says which.
void JsEngineTest::hostileScripts_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<QString>("error");

    QTest::newRow("loop") << "for (;;) {}" << kLate;
    // Stopping must not be caught, nor may `finally` start another endless loop.
    QTest::newRow("caught loop") << "for (;;) { try { for (;;) {} } catch (e) {} finally { for (;;) {} } }" << kLate;
    QTest::newRow("pattern") << "/(a+)+b/.test('a'.repeat(50))" << kLate;
    QTest::newRow("caught patterns") << "for (;;) { try { /(a+)+b/.test('a'.repeat(50)) } catch (e) {} }" << kLate;
    // No single attempt takes long: up to 3000 characters are tried from each of 3000000 places.
    // The clock has to be watched across attempts.
    QTest::newRow("short patterns") << "('a'.repeat(3000000)).replace(/a{1,3000}b/g, '')" << kLate;
    // The time goes into compiling the pattern; it is matched against nothing.
    QTest::newRow("reading a pattern")
        << "new RegExp(('(?:' + 'a|'.repeat(1000) + ')*').repeat(400) + '(?:' + '|'.repeat(4000000) + ')')" << kLate;
    QTest::newRow("names in a pattern") << "new RegExp('\\\\k<a>'.repeat(1000000) + '(?<a>x)')" << kLate;
    QTest::newRow("length") << "[].lastIndexOf.call({length: 2 ** 53 - 1}, 1)" << kLate;
    QTest::newRow("length without the property") << "[].includes.call({length: 2 ** 53 - 1}, 1)" << kLate;
    // The two marks belong to different combining classes, so a run of a million of them has to be
    // sorted before it is normal.
    QTest::newRow("marks") << "for (;;) ('a' + '\\u0316\\u0301'.repeat(500000)).normalize()" << kLate;
    QTest::newRow("long texts") << "Array(20000).fill('a'.repeat(5000000)).sort()" << kLate;
    // Each job queues the next, so the queue never empties. The time limit has to cover jobs as
    // well as the script itself.
    QTest::newRow("jobs") << "(function again() { Promise.resolve().then(again) })()" << kLate;
    QTest::newRow("asynchronous") << "(async () => { for (;;) {} })()" << kLate;
    QTest::newRow("memory") << "var fill = []; for (;;) fill.push('x'.repeat(1000) + fill.length)"
                            << "InternalError: out of memory";
    QTest::newRow("small pieces") << "var fill; for (;;) fill = {fill}" << "InternalError: out of memory";
    // Each catch lets go of the big text, so there is memory again and the loop could go on for
    // ever. Running out has to end the script in spite of the `catch`.
    QTest::newRow("memory, caught") << "for (;;) { try { for (var fill = 'x';; fill += fill); } catch (e) {} }"
                                    << "InternalError: out of memory";
    QTest::newRow("power") << "for (var power = 3n;; power **= 9n);" << "InternalError: out of memory";
    QTest::newRow("recursion") << "(function f() { f() })()" << "InternalError: stack overflow";
    QTest::newRow("brackets") << QString(100000, '[') << "SyntaxError: stack overflow";
    // Building the array needs no recursion; writing it as JSON does.
    QTest::newRow("levels") << "var a = []; for (let i = 0; i < 40000; i++) a = [a]; JSON.stringify(a)"
                            << "InternalError: stack overflow";
    QTest::newRow("no object yet")
        << "class A extends Object { constructor() { (() => { for (const i in eval('this')); })() } } new A"
        << "ReferenceError: this is not initialized";
    QTest::newRow("timers") << "for (;;) setTimeout(() => 1, 1e9)" << "RangeError: setTimeout: too many timers";
    QTest::newRow("deep JSON") << "JSON.parse('['.repeat(10000) + ']'.repeat(10000))" << "RangeError: value nested too deep";
    // The script itself succeeds. The error comes when its result is turned into Json.
    QTest::newRow("ring") << "var ring = {}; ring.ring = [ring]; ring" << "TypeError: value holds itself";
    // In the engine this is one text and 60 small arrays, but written out it would be 2 to the
    // power of 60 copies of a million characters. The size must be counted while converting.
    QTest::newRow("shared parts") << "var a = 'x'.repeat(1000000); for (var i = 0; i < 60; i++) a = [a, a]; a"
                                  << "RangeError: value too large";
}

void JsEngineTest::hostileScripts()
{
    QFETCH(QString, code);
    QFETCH(QString, error);
    // 32u << 20 is 33554432 bytes. The general time limit is long, so that rows about memory or
    // the stack aren't cut short by the clock on a slow machine.
    JsEngine engine({.memory = 32u << 20, .time = 120s});
    engine.setup();
    engine.onMessage("hello", [](const Json&) { return Json("hello"); });
    const WorkTimer timer;
    // The limit given here applies to this one call. kLate rows get 300 ms, the others as much as
    // the engine has.
    QCOMPARE(engine.eval(code, {}, error == kLate ? 300ms : 120s), Json());
    QVERIFY(timer.elapsed() < 10000);
    QCOMPARE(engine.lastError(), error);
    // The next script finds the engine in order.
    QCOMPARE(engine.evaluate("'x'.repeat(10000000).length + java.encodeURI('a') + sendMessage('hello', '[]')"),
        Json("10000000ahello"));
}

// Recursion is limited by the stack, and each thread has its own. deep(1000) must work on the
// second thread and again on the first, with the variables kept: n goes from 1 to 2 and stays
// there.
void JsEngineTest::anotherThread()
{
    JsEngine engine;
    engine.evaluate("var n = 1; function deep(i) { return i ? deep(i - 1) : n }");
    Json value;
    QString encoding;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        value = engine.evaluate("n++; deep(1000)");
        encoding = JsEngine::shared().detectEncoding("abc");
    }));
    thread->start();
    // `value` and `encoding` are written by the other thread through references, so they may be
    // read only after it has ended.
    thread->wait();
    QCOMPARE(value, Json(2));
    QVERIFY(!encoding.isEmpty());
    QCOMPARE(engine.evaluate("deep(1000)"), Json(2));
}

// Text that isn't strict JSON is read as a JavaScript literal. What can't be read gives null, and
// nesting is fine at 500 levels but not at 10000.
void JsEngineTest::literals_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("json");

    QTest::newRow("absent") << QString() << "null";
    QTest::newRow("JSON") << R"([1, 2.0, {"b": null}])" << R"([1,2.0,{"b":null}])";
    QTest::newRow("unquoted key") << "{method: 'POST', body: \"a=1\", }" << R"({"method":"POST","body":"a=1"})";
    QTest::newRow("quotes") << "['a', `b`]" << R"(["a","b"])";
    QTest::newRow("page") << "<html><body>while(true){}</body></html>" << "null";
    // The text is evaluated, but by an engine that has no way out to C++.
    QTest::newRow("no channel") << "typeof sendMessage" << R"("undefined")";
    QTest::newRow("nested") << QString(500, '[') + "{a:1}" + QString(500, ']')
                            << QString(500, '[') + "{\"a\":1}" + QString(500, ']');
    QTest::newRow("deep") << QString(10000, '[') + QString(10000, ']') << "null";
}

void JsEngineTest::literals()
{
    QFETCH(QString, text);
    QFETCH(QString, json);
    QCOMPARE(toText(tryJsonDecode(text)), json);
}

// Values other than texts are written as the program prints them, with unquoted texts and keys
// inside lists and maps. The first argument counts only if it is a text; a number there, or no
// list at all, gives nothing.
void JsEngineTest::channelArguments()
{
    const Json arguments = parsed(R"(["a", 1, 1.5, 1700000000000, true, null, [1, "b"], {"k": 2.0}])");
    QCOMPARE(
        jsChannelGetArgList(arguments), QStringList({"a", "1", "1.5", "1700000000000", "true", "null", "[1, b]", "{k: 2.0}"}));
    QCOMPARE(jsChannelGetArgList(Json("a")), QStringList());
    QCOMPARE(jsChannelGetFirstArg(arguments), "a");
    QCOMPARE(jsChannelGetFirstArg(parsed("[1, \"a\"]")), std::nullopt);
    QCOMPARE(jsChannelGetFirstArg(Json("a")), std::nullopt);
}

void JsEngineTest::detectsCharsets()
{
    JsEngine engine;
    engine.setup({.withChardet = true});
    // Six bytes 700 times are 4200, more than the 4096 that are looked at. The characters take two
    // bytes each, so that cut splits none.
    const QByteArray gbk = QByteArray::fromHex("b5dad2bbd5c2").repeated(700);
    QCOMPARE(engine.detectEncoding(gbk), "gb18030");
    // Only the first 4,096 bytes count.
    QCOMPARE(engine.detectEncoding(QByteArray(4096, 'a') + gbk), engine.detectEncoding(QByteArray(4096, 'a')));
}

void JsEngineTest::presetFunctions()
{
    JsEngine engine;
    engine.setup({.withHappy = true, .withStory = true});
    // With both options on, only the variant for HTML is there. Setting up the same engine again
    // with the story alone then brings parseStory.
    QCOMPARE(engine.evaluate("typeof parseStoryWithHtml + typeof parseStory"), Json("functionundefined"));
    engine.setup({.withStory = true});
    QCOMPARE(engine.evaluate("typeof parseStory"), Json("function"));
}

QTEST_GUILESS_MAIN(JsEngineTest)
#include "js_engine_test.moc"
