/*
 * Evaluates scripts with bound variables and returns JSON, on top of an interpreter that is
 * replaced once scripts have spent it. A call first goes through context(), which rebuilds the
 * interpreter and repeats the setup if need be, then opens a Run and leaves the code to
 * Runtime::run. Failures come back as null, with the reason in lastError. The preset sources must
 * be loaded before setup, and each thread has its own shared engine.
 */
#include "script/js_engine.h"

#include "base/charset.h"
#include "base/fault_notes.h"
#include "base/task.h"
#include "script/js_host.h"
#include "script/js_value.h"
#include "script/loop_guard.h"

#include <QDateTime>
#include <QDebug>
#include <QElapsedTimer>
#include <QFile>
#include <QThread>

#include <atomic>

namespace reader {

namespace {

struct PresetScripts {
    QString utils;
    QString chardet;
    QString story;
    QString bigInt;
    QString happy;
};
// Kept as text, because every fresh context evaluates the sources again. It is filled only once,
// so the references that the getters hand out stay valid.
std::optional<PresetScripts> presetScripts;

const PresetScripts& presets()
{
    if (!presetScripts)
        throw Error(QStringLiteral("the preset scripts aren't loaded"));
    return *presetScripts;
}

QString readAsset(const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(name + ": " + file.errorString());
    return QString::fromUtf8(file.readAll());
}

}

void JsEngine::loadPresetJs()
{
    if (presetScripts)
        throw Error(QStringLiteral("the preset scripts are loaded already"));
    // Assigned only after all the files were read: a missing one throws and leaves the presets
    // unloaded, so that loading can be tried again.
    presetScripts = PresetScripts {
        .utils = readAsset(QStringLiteral(":/script/utils.js")),
        .chardet = readAsset(QStringLiteral(":/script/chardet.js")),
        .story = readAsset(QStringLiteral(":/assets/story.js")),
        .bigInt = readAsset(QStringLiteral(":/script/big_integer.js")),
        .happy = readAsset(QStringLiteral(":/assets/happy.js")),
    };
}

const QString& JsEngine::utilsJS() { return presets().utils; }
const QString& JsEngine::chardetJs() { return presets().chardet; }
const QString& JsEngine::storyJS() { return presets().story; }
const QString& JsEngine::bigIntJs() { return presets().bigInt; }
const QString& JsEngine::happyJS() { return presets().happy; }

// What an engine keeps when its interpreter is replaced: limits, host, setup flags and last error
// outlive the context, while the setters are made anew.
struct JsEngine::Runtime {
    explicit Runtime(const JsLimits& limits) : limits(limits) { start(); }

    void start()
    {
        // The setters hold values of the old context, so they go first. The old context itself
        // ends only at the assignment below, after the host has moved to the new one.
        setters.clear();
        auto fresh = std::make_unique<JsContext>(limits);
        host.attach(*fresh);
        context = std::move(fresh);
        // The loop guard's, declared here so that strict code may set them.
        context->setGlobal("__whileLoopCount", JS_NewInt32(context->get(), 0));
        context->setGlobal("__whileLoopStartTime", JS_NewInt32(context->get(), 0));
    }

    // A function that assigns a global variable as a statement of the script would: a `let` of an earlier script is met too.
    const JsValue& setter(const QString& name)
    {
        auto entry = setters.find(name);
        if (entry == setters.end()) {
            // For the name `book` this is (function(value){book=value}). The code isn't strict, so
            // the assignment creates the global variable if there is none. The function is kept,
            // and later calls with this name compile nothing.
            const QString code = "(function(value){" + name + "=value})";
            entry = setters.emplace(name, context->evaluate(code, code)).first;
        }
        return entry->second;
    }

    // Null can be a script's proper result as well as a failure; lastError is empty in the first
    // case. With limitWhile the guarded code is tried first, and evaluate falls back to the plain
    // code if that doesn't compile.
    Json run(const QString& code, bool limitWhile)
    {
        try {
            const auto result = context->toJson(context->evaluate(limitWhile ? guardLoops(code) : code, code));
            // Cancellation is passed on to the caller and isn't noted as an error of the script,
            // unlike the other exceptions, which end as null below.
            limits.cancel.throwIfCancelled();
            lastError = result ? QString() : context->takeError();
            if (!result)
                FaultNotes::add(lastError);
            return result.value_or(Json());
        } catch (const CancelledError&) {
            throw;
        } catch (...) {
            lastError = currentErrorText();
            FaultNotes::add(lastError);
            qWarning().noquote() << "evaluate error: " + lastError;
            return Json();
        }
    }

    JsLimits limits;
    std::unique_ptr<JsContext> context;
    // Host and setters hold values of the context, and so end before it.
    JsHost host;
    std::map<QString, JsValue> setters;

    std::optional<JsSetup> setup;
    QString lastError;
};

JsEngine::JsEngine(JsLimits limits) : m_runtime(std::make_unique<Runtime>(limits)) { }

JsEngine::~JsEngine() = default;

JsContext& JsEngine::context()
{
    // A context counts as spent only outside any run, so a call that a host function makes in the
    // middle of a script never replaces the interpreter beneath it.
    if (m_runtime->context->isSpent()) {
        m_runtime->start();
        if (m_runtime->setup)
            setup(*m_runtime->setup);
    }
    return *m_runtime->context;
}

void JsEngine::setup(JsSetup flags)
{
    // Throws when the presets aren't loaded, before the flags are stored; context() then has no
    // setup to repeat.
    const PresetScripts& scripts = presets();
    m_runtime->setup = flags;

    QElapsedTimer timer;
    timer.start();
    evaluate(QStringLiteral("var window = global = globalThis;"));
    // Null means that the script failed or gave no value. In that case bigInt takes the place of
    // the global BigInt, and the script is evaluated a second time.
    if (evaluate(scripts.utils).is_null()) {
        evaluate(scripts.bigInt);
        evaluate(QStringLiteral("global.BigInt = bigInt;"));
        evaluate(scripts.utils);
    }
    evaluate(QStringLiteral("global.java = new Java();"));
    // A trial call into the host. Its outcome only goes to the log: a string shows that the call
    // came through.
    const Json test = evaluate(QStringLiteral("java.encodeURI('https://www.example.com/搜索?q=三国演义')"));
    const qint64 elapsed = timer.elapsed();
    const Json isLoaded = evaluate(QStringLiteral("typeof Buffer == 'undefined' ? 'false' : 'true'"));
    qInfo().noquote() << QStringLiteral("setup utils.min.js %1ms, loaded: %2, run java func: %3")
                             .arg(QString::number(elapsed), valueText(isLoaded), valueText(Json(test.is_string())));

    const auto load = [&](const char* name, const QString& code, bool limitWhile) {
        timer.restart();
        evaluate(code, limitWhile);
        qInfo().noquote() << QStringLiteral("setup %1: %2ms").arg(name).arg(timer.elapsed());
    };
    if (flags.withChardet) {
        onMessage(QStringLiteral("detectEncoding"), [](const Json& numbers) {
            QByteArray bytes;
            // The bytes arrive as a list of numbers; the cast restores the byte, so 228 becomes
            // 0xE4.
            for (const Json& number : numbers)
                bytes += char(number.get<int>());
            return Json(charset::detect(bytes));
        });
        load("chardet.min.js", scripts.chardet, true);
    }
    // With both flags set, only this one is loaded.
    if (flags.withHappy) {
        evaluate(QStringLiteral("global.window = global.window || global;"));
        load("happy.min.js", scripts.happy, false);
    } else if (flags.withStory) {
        load("story.min.js", scripts.story, false);
    }
}

std::shared_ptr<JsEngine> JsEngine::withPresets(JsLimits limits, JsSetup flags)
{
    auto engine = std::make_shared<JsEngine>(limits);
    // Without loaded presets the engine is handed out bare, as setup would throw.
    if (presetScripts)
        engine->setup(flags);
    return engine;
}

Json JsEngine::evaluate(const QString& code, bool limitWhile)
{
    // context() is evaluated before the run opens, so a replacement happens first and the run
    // counts its depth in the interpreter that will be used.
    const JsContext::Run run(context());
    return m_runtime->run(code, limitWhile);
}

// Each binding is assigned as a global variable before the code runs, and stays there for later
// scripts. One that can't be converted ends the call with null, and the code isn't run.
Json JsEngine::eval(const QString& code, const JsBindings& bindings, std::chrono::milliseconds time)
{
    JsContext& context = this->context();
    const JsContext::Run run(context, time);
    QStringList hidden;
    for (const auto& [name, value] : bindings) {
        std::vector<JsValue> arguments;
        arguments.emplace_back(context.get(), value.is_null() ? JS_UNDEFINED : toScript(context.get(), value));
        if (arguments.front().isException()) {
            m_runtime->lastError = context.takeError();
            return Json();
        }
        // A `const` of an earlier script hides the global variable of its name.
        if (context.call(m_runtime->setter(name), arguments).isException()) {
            // Clears the error of the failed assignment, so that it isn't taken for one of the
            // code.
            context.takeError();
            context.setGlobal(name.toUtf8(), arguments.front().release());
            // For a hidden `book` the code becomes with({book:globalThis.book}){...}, where the
            // name means the new value and not the earlier constant.
            hidden += name + ":globalThis." + name;
        }
    }
    // The code follows something in any case: a "use strict" at its head is no directive any more. In a `with` it can still
    // declare the name as its own variable.
    return m_runtime->run(hidden.isEmpty() ? ";\n" + code : "with({" + hidden.join(',') + "}){" + code + "\n}", true);
}

QString JsEngine::lastError() const { return m_runtime->lastError; }

QString JsEngine::detectEncoding(const QByteArray& bytes)
{
    Json numbers = Json::array();
    // At most the first 4096 bytes are sent. The cast keeps the numbers from 0 to 255: without it,
    // 0xE4 could arrive as -28 where char is signed.
    for (const char byte : bytes.first(std::min<qsizetype>(bytes.size(), 4096)))
        numbers.push_back(static_cast<unsigned char>(byte));
    return textOf(eval(QStringLiteral("detectEncoding(Buffer.from(buffer))"), {{"buffer", numbers}}))
        .value_or(QString())
        .toLower();
}

void JsEngine::print(const QString& text)
{
    constexpr qsizetype kLongestLine = 2000;
    constexpr int kMostLines = 1000; // in a minute
    static std::atomic<qint64> minute = 0;
    static std::atomic<int> lines = 0;
    const qint64 now = QDateTime::currentSecsSinceEpoch() / 60;
    // The count is shared by all threads. The exchange lets just one caller see the old minute and
    // reset it; from the 1001st line on, the rest of that minute is dropped.
    if (minute.exchange(now) != now)
        lines = 0;
    if (++lines <= kMostLines)
        qInfo().noquote() << text.left(kLongestLine);
}

void JsEngine::onMessage(const QString& channel, Channel function) { m_runtime->host.onMessage(channel, std::move(function)); }

std::optional<std::chrono::milliseconds> JsEngine::runTimers()
{
    // Called for its effect: a spent interpreter is replaced before its timers are run.
    context();
    return m_runtime->host.runTimers();
}

namespace {

// One for each thread, as a QuickJS runtime mustn't be used by two threads at once.
thread_local std::shared_ptr<JsEngine> sharedEngine;

// Also true while there is no application object; after that, only on the thread the object lives
// in.
bool hasEventLoop() { return !qApp || qApp->thread() == QThread::currentThread(); }

}

JsEngine& JsEngine::shared()
{
    if (sharedEngine)
        return *sharedEngine;
    // The home screen sets up that of the interface thread.
    setShared(hasEventLoop() ? std::make_shared<JsEngine>() : withPresets({}, {.withChardet = true, .withStory = true}));
    return *sharedEngine;
}

void JsEngine::setShared(std::shared_ptr<JsEngine> engine)
{
    sharedEngine = std::move(engine);
    if (hasEventLoop()) {
        // The timer asks for shared() when it fires and holds no pointer to this engine. If
        // another engine has been set meanwhile, that one's timers are run. Threads without an
        // event loop get no such wake-up here.
        sharedEngine->m_runtime->host.onTimer([](std::chrono::milliseconds delay) {
            if (qApp)
                QTimer::singleShot(int(delay.count()), Qt::PreciseTimer, qApp, [] { shared().runTimers(); });
        });
    }
}

}
