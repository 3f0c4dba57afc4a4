// The memory of one interpreter, and the way out of it when a script wants more.
#pragma once

#include "base/deadline.h"

#include <quickjs.h>

#include <array>
#include <csetjmp>
#include <cstddef>
#include <type_traits>
#include <utility>
#include <vector>

namespace reader {

// Where memory runs out, the interpreter reads and writes beside its own. So the allocation that goes too far leaves it, as
// if the function that entered it had failed, and nothing in it runs again. Work that never asks for the deadline ends
// the same way.
class JsMemory {
public:
    explicit JsMemory(std::size_t limit) : m_left(limit) { }
    // All pieces go at once, the runtime with them.
    ~JsMemory();
    JsMemory(const JsMemory&) = delete;
    JsMemory& operator=(const JsMemory&) = delete;

    JSRuntime* newRuntime();
    static JsMemory& of(JSContext* context) { return *static_cast<JsMemory*>(JS_GetRuntimeOpaque(JS_GetRuntime(context))); }

    void setDeadline(const Deadline& deadline) { m_deadline = deadline; }
    // The interpreter was left. Its values must not be touched any more.
    bool isSpent() const { return m_isSpent; }

    // Calls a function of the interpreter. The result stands for a failure when it was left.
    template <auto function, typename... Arguments> auto enter(Arguments... arguments)
    {
        using Result = decltype(function(arguments...));
        std::jmp_buf exit;
        std::jmp_buf* const outer = m_exit;
        if (m_isSpent || setjmp(exit)) {
            m_exit = outer;
            if constexpr (std::is_same_v<Result, JSValue>)
                return JS_EXCEPTION;
            else if constexpr (std::is_same_v<Result, int>)
                return -1;
            else
                return Result {};
        }
        m_exit = &exit;
        const Result result = function(arguments...);
        m_exit = outer;
        return result;
    }

    // Runs what the interpreter calls in the program, whose destructors nothing may jump over.
    template <typename F> JSValue outside(F function)
    {
        std::jmp_buf* const inner = std::exchange(m_exit, nullptr);
        const JSValue result = function();
        m_exit = inner;
        if (m_isSpent)
            leave();
        return result;
    }

private:
    struct Large;

    static void* allocate(JSMallocState* state, std::size_t size);
    static void* reallocate(JSMallocState* state, void* piece, std::size_t size);
    static void free(JSMallocState* state, void* piece);

    // Null when there is no more memory.
    void* take(std::size_t size);
    bool addBlock();
    void* takeLarge(std::size_t size, Large* former = nullptr);
    void giveBack(void* piece);
    void leave();

    static constexpr std::size_t kUnit = 16;
    static constexpr std::size_t kLargestSmall = 1024;

    std::size_t m_left;
    Deadline m_deadline;
    std::jmp_buf* m_exit = nullptr;
    bool m_isSpent = false;

    // Small pieces lie in blocks; those that are free form a list for each size.
    std::vector<char*> m_blocks;
    char* m_next = nullptr;
    std::size_t m_leftInBlock = 0;
    std::array<void*, kLargestSmall / kUnit + 1> m_free = {};
    Large* m_large = nullptr;
};

// The same for a context, as most functions take it: `enter<JS_GetPropertyStr>(context, object, "length")`.
template <auto function, typename... Arguments> auto enter(JSContext* context, Arguments... arguments)
{
    return JsMemory::of(context).enter<function>(context, arguments...);
}

}
