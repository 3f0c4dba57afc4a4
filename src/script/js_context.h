// One QuickJS interpreter under limits: memory, stack, and a deadline that ends whatever runs in it.
#pragma once

#include "base/json.h"
#include "script/js_engine.h"
#include "script/js_memory.h"

namespace reader {

// A value that C++ holds on to; it must not outlive its context.
class JsValue {
public:
    JsValue(JSContext* context, JSValue value) : m_context(context), m_value(value) { }
    JsValue(JsValue&& other) noexcept : m_context(other.m_context), m_value(other.release()) { }
    JsValue& operator=(JsValue&& other) noexcept
    {
        std::swap(m_context, other.m_context);
        std::swap(m_value, other.m_value);
        return *this;
    }
    ~JsValue()
    {
        if (!JsMemory::of(m_context).isSpent())
            JS_FreeValue(m_context, m_value);
    }

    JSValueConst get() const { return m_value; }
    JSValue release() { return std::exchange(m_value, JS_UNDEFINED); }
    // The code failed; the reason waits in the context.
    bool isException() const { return JS_IsException(m_value); }

private:
    JSContext* m_context;
    JSValue m_value;
};

class JsContext {
public:
    explicit JsContext(const JsLimits& limits);
    JsContext(const JsContext&) = delete;
    JsContext& operator=(const JsContext&) = delete;

    JSContext* get() const { return m_context; }

    // Whatever runs scripts does so within a run. The outermost one sets the deadline; those within it, which host
    // functions start, share it. The context's own limit holds too.
    class Run {
    public:
        explicit Run(JsContext& context, std::chrono::milliseconds time = std::chrono::hours(1));
        ~Run();
        Run(const Run&) = delete;
        Run& operator=(const Run&) = delete;

    private:
        JsContext& m_context;
    };

    // The value of the code's last statement. A top-level `let` or `const` that an earlier script declared already
    // becomes local to this one. `guarded` is run in place of the code, unless it is no valid script.
    JsValue evaluate(const QString& guarded, const QString& code);

    // Without running it.
    JsValue compile(const QString& code);
    JsValue call(const JsValue& function, const std::vector<JsValue>& arguments);

    // None when the value is an exception or has no JSON form; `takeError` tells. Jobs of promises are done before.
    std::optional<Json> toJson(const JsValue& value);

    // Takes over the value. False when it is an exception or can't be assigned.
    bool setGlobal(const QByteArray& name, JSValue value);

    // What the last failure was. Clears it.
    QString takeError();

    // Scripts left the interpreter unfit for the next one: its memory is full, or their jobs never end.
    bool isSpent() const { return m_depth == 0 && (m_isSpent || m_memory.isSpent()); }

private:
    JsValue execute(JsValue function);
    // Whether the code didn't run because it declares a name again; the error is cleared then.
    bool wasRedeclaration(const JsValue& value);
    // The outermost run finishes the jobs that promises wait for.
    void runJobs();
    bool isOver();

    JsLimits m_limits;
    JsMemory m_memory;
    JSRuntime* m_runtime;
    JSContext* m_context;
    // How long the run may take, and until when.
    std::chrono::milliseconds m_time {0};
    Deadline m_deadline;
    int m_depth = 0;
    bool m_isOver = false;
    bool m_isSpent = false;
};

}
