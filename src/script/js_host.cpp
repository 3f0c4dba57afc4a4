/*
 * Carries calls between scripts and the program, with arguments and results as JSON. `attach`
 * leaves the host in the context as its opaque pointer, and the static callbacks get back to their
 * host through it. Messages and console lines meet in `call`, which looks up the channel.
 * `setTimeout` only stores a timer: its function runs when somebody calls `runTimers`, on that
 * caller's stack.
 */
#include "script/js_host.h"

#include "base/task.h"
#include "script/js_value.h"

#include <QDebug>

namespace reader {

namespace {

// Timers count as no memory of the script's.
constexpr std::size_t kMostTimers = 10'000;

JsHost& hostOf(JSContext* context) { return *static_cast<JsHost*>(JS_GetContextOpaque(context)); }

// No C++ exception may pass through the interpreter: the script gets it as its own.
template <typename F> JSValue guardedCall(JSContext* context, F function)
{
    // `outside` takes the interpreter's exit away while the function runs, so running out of
    // memory in there can't jump over its destructors; the jump follows after it has returned.
    return JsMemory::of(context).outside([&] {
        try {
            return function();
        } catch (...) {
            return enter<JS_ThrowInternalError>(context, "%s", currentErrorText().toUtf8().constData());
        }
    });
}

}

JsHost::JsHost()
{
    onMessage(QStringLiteral("ConsoleLog"), [](const Json& arguments) {
        JsEngine::print(jsChannelGetArgList(arguments).join(' '));
        return Json();
    });
}

void JsHost::attach(JsContext& context)
{
    // The timers hold functions of the former context and would call them in the new one.
    // `m_lastTimer` goes on counting, so an id from before matches no new timer.
    m_timers.clear();
    m_context = &context;
    JSContext* const c = context.get();
    JS_SetContextOpaque(c, this);
    // The interpreter fills missing arguments up to the declared count, 2 here, with undefined.
    // That is why the callbacks may read `arguments[0]` and `arguments[1]` without looking at the
    // count.
    context.setGlobal("sendMessage", JS_NewCFunction(c, sendMessage, "sendMessage", 2));
    context.setGlobal("setTimeout", JS_NewCFunction(c, setTimeout, "setTimeout", 2));
    context.setGlobal("clearTimeout", JS_NewCFunction(c, clearTimeout, "clearTimeout", 1));
    const JSValue console = JS_NewObject(c);
    for (const char* name : {"log", "info", "warn", "error", "debug"})
        JS_SetPropertyStr(c, console, name, JS_NewCFunction(c, log, name, 0));
    context.setGlobal("console", console);
}

void JsHost::onMessage(const QString& channel, JsEngine::Channel function)
{
    m_channels.try_emplace(channel, std::move(function));
}

Json JsHost::call(const QString& channel, const Json& arguments)
{
    const auto entry = m_channels.find(channel);
    if (entry == m_channels.end()) {
        qInfo().noquote() << "No channel " + channel + " registered";
        return Json();
    }
    return entry->second(arguments);
}

JSValue JsHost::sendMessage(JSContext* context, JSValueConst, int, JSValueConst* arguments)
{
    return guardedCall(context, [&] {
        const auto channel = scriptToUtf8(context, arguments[0]);
        const auto text = JS_IsUndefined(arguments[1]) ? std::string("null") : scriptToUtf8(context, arguments[1]);
        if (!channel || !text)
            return JS_EXCEPTION;
        const auto message = parseJson(QByteArray::fromStdString(*text));
        if (!message)
            return enter<JS_ThrowSyntaxError>(context, "sendMessage: no JSON");
        return toScript(context, hostOf(context).call(QString::fromStdString(*channel), *message));
    });
}

JSValue JsHost::log(JSContext* context, JSValueConst, int count, JSValueConst* arguments)
{
    return guardedCall(context, [&] {
        Json texts = Json::array();
        for (int i = 0; i < count; ++i) {
            // What has no JSON form is printed in its own.
            auto value = fromScript(context, arguments[i], std::size_t(1) << 20);
            if (!value) {
                // A spent interpreter must not be touched, not even for its exception. Otherwise
                // the failure is dropped and the value turned into a string: an object that holds
                // itself prints as `[object Object]`.
                if (JsMemory::of(context).isSpent())
                    return JS_EXCEPTION;
                JS_FreeValue(context, JS_GetException(context));
                const auto text = scriptToUtf8(context, arguments[i]);
                if (!text)
                    return JS_EXCEPTION;
                value = Json(*text);
            }
            texts.push_back(std::move(*value));
        }
        hostOf(context).call(QStringLiteral("ConsoleLog"), texts);
        return JS_UNDEFINED;
    });
}

JSValue JsHost::setTimeout(JSContext* context, JSValueConst, int count, JSValueConst* arguments)
{
    if (!JS_IsFunction(context, arguments[0]))
        return JS_ThrowTypeError(context, "setTimeout: not a function");
    if (hostOf(context).m_timers.size() >= kMostTimers)
        return JS_ThrowRangeError(context, "setTimeout: too many timers");
    double delay = 0;
    // A missing delay converts to NaN, which fails `delay > 0` and gives 0 ms, as a negative one
    // does. The cap comes before the cast, since infinity fits no integer.
    if (JS_ToFloat64(context, &delay, arguments[1]) < 0)
        return JS_EXCEPTION;
    // The longest delay that browsers know.
    const std::chrono::milliseconds wait(delay > 0 ? std::int64_t(std::min(delay, 2147483647.0)) : 0);
    return guardedCall(context, [&] {
        JsHost& host = hostOf(context);
        // Arguments are only borrowed for the call, so the timer takes references of its own.
        // Those from the third on go to the function.
        Timer timer {Clock::now() + wait, {context, JS_DupValue(context, arguments[0])}, {}};
        for (int i = 2; i < count; ++i)
            timer.arguments.emplace_back(context, JS_DupValue(context, arguments[i]));
        host.m_timers.emplace(++host.m_lastTimer, std::move(timer));
        if (host.m_onTimer)
            host.m_onTimer(wait);
        return JS_NewInt64(context, host.m_lastTimer);
    });
}

JSValue JsHost::clearTimeout(JSContext* context, JSValueConst, int, JSValueConst* arguments)
{
    std::int64_t id = 0;
    // A missing id converts to 0, which no timer has, since ids start at 1.
    if (JS_ToInt64(context, &id, arguments[0]) < 0)
        return JS_EXCEPTION;
    hostOf(context).m_timers.erase(id);
    return JS_UNDEFINED;
}

std::optional<std::chrono::milliseconds> JsHost::runTimers()
{
    const auto earliest = [this] {
        return std::min_element(
            m_timers.begin(), m_timers.end(), [](const auto& a, const auto& b) { return a.second.due < b.second.due; });
    };
    // Timers that these start wait for the next call.
    const auto now = Clock::now();
    for (auto next = earliest(); next != m_timers.end() && next->second.due <= now; next = earliest()) {
        // Out of the map before the call, since the function may add or clear timers, its own
        // included. For the same reason the earliest is searched anew each time.
        const Timer timer = std::move(next->second);
        m_timers.erase(next);
        const JsContext::Run run(*m_context);
        if (m_context->call(timer.function, timer.arguments).isException())
            qWarning().noquote() << "setTimeout: " + m_context->takeError();
    }
    if (m_timers.empty())
        return std::nullopt;
    // Rounded up: 0.4 ms left gives 1, where 0 would bring the caller back before the timer is
    // due.
    const auto wait = std::chrono::ceil<std::chrono::milliseconds>(earliest()->second.due - Clock::now());
    return std::max(wait, std::chrono::milliseconds(0));
}

}
