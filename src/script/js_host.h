// What scripts find in an engine besides the language: `sendMessage`, `console` and `setTimeout`.
#pragma once

#include "script/js_context.h"

#include <map>

namespace reader {

class JsHost {
public:
    JsHost();

    // Puts the functions into a context, which must live as long as the host or until the next one is attached.
    void attach(JsContext& context);

    // The first function of a name stays.
    void onMessage(const QString& channel, JsEngine::Channel function);

    std::optional<std::chrono::milliseconds> runTimers();
    // Called for each new timer, with its delay.
    void onTimer(std::function<void(std::chrono::milliseconds)> function) { m_onTimer = std::move(function); }

private:
    using Clock = std::chrono::steady_clock;
    struct Timer {
        Clock::time_point due;
        JsValue function;
        std::vector<JsValue> arguments;
    };

    static JSValue sendMessage(JSContext* context, JSValueConst, int count, JSValueConst* arguments);
    static JSValue log(JSContext* context, JSValueConst, int count, JSValueConst* arguments);
    static JSValue setTimeout(JSContext* context, JSValueConst, int count, JSValueConst* arguments);
    static JSValue clearTimeout(JSContext* context, JSValueConst, int count, JSValueConst* arguments);

    Json call(const QString& channel, const Json& arguments);

    JsContext* m_context = nullptr;
    std::map<QString, JsEngine::Channel> m_channels;
    std::map<std::int64_t, Timer> m_timers; // by their ids, which grow
    std::int64_t m_lastTimer = 0;
    std::function<void(std::chrono::milliseconds)> m_onTimer;
};

}
