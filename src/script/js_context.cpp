/*
 * Runs scripts in QuickJS and ends them when time is up, the work is cancelled or memory is spent.
 * The outermost Run sets the deadline, which the interrupt handler checks through isOver, and on
 * its end finishes the jobs of promises. A failure waits in the context until takeError fetches
 * it.
 */
#include "script/js_context.h"

#include "script/js_value.h"

namespace reader {

// How long after its deadline a script may still take to notice.
static constexpr auto kPatience = std::chrono::seconds(1);

JsContext::JsContext(const JsLimits& limits) : m_limits(limits), m_memory(limits.memory), m_runtime(m_memory.newRuntime())
{
    JS_SetMaxStackSize(m_runtime, limits.stack);
    // QuickJS calls this now and then while a script runs. A nonzero answer aborts the script with
    // an error that its own `catch` can't stop.
    JS_SetInterruptHandler(
        m_runtime, [](JSRuntime*, void* context) { return int(static_cast<JsContext*>(context)->isOver()); }, this);
    m_context = m_memory.enter<JS_NewContext>(m_runtime);
    if (!m_context)
        throw std::bad_alloc();
}

JsContext::Run::Run(JsContext& context, std::chrono::milliseconds time) : m_context(context)
{
    if (context.m_depth++ > 0)
        return;
    // The stack may be another thread's since the last run.
    JS_UpdateStackTop(context.m_runtime);
    context.m_isOver = false;
    // The shorter limit wins: with 5 s for the context and 1 s for this run, the script has 1 s,
    // and the memory's deadline lies at 2 s.
    context.m_time = std::min(context.m_limits.time, time);
    context.m_deadline = Deadline(context.m_time, context.m_limits.countsWork);
    context.m_memory.setDeadline(Deadline(context.m_time + kPatience, context.m_limits.countsWork));
}

JsContext::Run::~Run()
{
    // The depth is lowered only afterwards, so the jobs still run inside this run. Jobs left over
    // mean that it was ended before they were, and the context is then given up.
    if (m_context.m_depth == 1) {
        m_context.runJobs();
        m_context.m_isSpent |= !m_context.m_memory.isSpent() && JS_IsJobPending(m_context.m_runtime);
    }
    --m_context.m_depth;
}

bool JsContext::isOver()
{
    m_isOver = m_isOver || m_limits.cancel.isCancelled() || m_deadline.isOver();
    return m_isOver;
}

void JsContext::runJobs()
{
    // In a nested run a script is still in the middle of its work; its jobs have to wait until it
    // returns.
    if (m_depth > 1)
        return;
    JSContext* context = nullptr;
    while (!isOver()) {
        const int result = m_memory.enter<JS_ExecutePendingJob>(m_runtime, &context);
        if (result == 0 || m_memory.isSpent())
            return;
        if (result < 0)
            JS_FreeValue(context, JS_GetException(context));
    }
}

JsValue JsContext::compile(const QString& code)
{
    const QByteArray utf8 = code.toUtf8();
    return {m_context,
        enter<JS_Eval>(
            m_context, utf8.constData(), std::size_t(utf8.size()), "<script>", JS_EVAL_TYPE_GLOBAL | JS_EVAL_FLAG_COMPILE_ONLY)};
}

JsValue JsContext::execute(JsValue function)
{
    if (function.isException())
        return function;
    // JS_EvalFunction frees the function itself, hence the release.
    return {m_context, enter<JS_EvalFunction>(m_context, function.release())};
}

JsValue JsContext::evaluate(const QString& guarded, const QString& code)
{
    const QString* source = &guarded;
    JsValue function = compile(guarded);
    if (function.isException() && guarded != code) {
        takeError();
        source = &code;
        function = compile(code);
    }
    JsValue value = execute(std::move(function));
    // After `let a = 1`, a script `let a = 2; a` fails here, then runs as a block and gives 2,
    // while the outer `a` stays 1. The line break keeps a comment at the end of the source from
    // swallowing the brace.
    if (wasRedeclaration(value))
        value = execute(compile('{' + *source + "\n}"));
    // A `var` leaves its block, and meets the earlier `let` there too.
    if (wasRedeclaration(value))
        value = execute(compile("(function(){return eval(" + toText(Json(*source)) + ")})()"));
    return value;
}

bool JsContext::wasRedeclaration(const JsValue& value)
{
    if (!value.isException() || m_memory.isSpent())
        return false;
    JsValue error(m_context, JS_GetException(m_context));
    const auto text = JS_IsError(m_context, error.get()) ? scriptToUtf8(m_context, error.get()) : std::nullopt;
    if (text && text->starts_with("SyntaxError: redeclaration of "))
        return true;
    // Any other error is put back, so that takeError still finds it.
    if (!m_memory.isSpent())
        JS_Throw(m_context, error.release());
    return false;
}

JsValue JsContext::call(const JsValue& function, const std::vector<JsValue>& arguments)
{
    std::vector<JSValueConst> values;
    for (const JsValue& argument : arguments)
        values.push_back(argument.get());
    return {m_context, enter<JS_Call>(m_context, function.get(), JS_UNDEFINED, int(values.size()), values.data())};
}

bool JsContext::setGlobal(const QByteArray& name, JSValue value)
{
    const JsValue global(m_context, JS_GetGlobalObject(m_context));
    // JS_SetPropertyStr takes over the value even when it fails, so there is nothing to free here.
    return !JS_IsException(value) && enter<JS_SetPropertyStr>(m_context, global.get(), name.constData(), value) >= 0;
}

std::optional<Json> JsContext::toJson(const JsValue& value)
{
    if (value.isException())
        return std::nullopt;
    runJobs();
    if (m_isOver)
        return std::nullopt;
    return fromScript(m_context, value.get(), m_limits.memory);
}

QString JsContext::takeError()
{
    if (isOver())
        return QStringLiteral("the script ran longer than %1 ms").arg(m_time.count());
    const JsValue error(m_context, m_memory.isSpent() ? JS_NULL : JS_GetException(m_context));
    const auto text = scriptToUtf8(m_context, error.get());
    if (m_memory.isSpent())
        return QStringLiteral("InternalError: out of memory");
    if (text)
        return QString::fromStdString(*text);
    // Turning the error into text can throw in its turn; that second exception is dropped, lest it
    // be taken for the next script's.
    JS_FreeValue(m_context, JS_GetException(m_context));
    return QStringLiteral("unknown error");
}

}
