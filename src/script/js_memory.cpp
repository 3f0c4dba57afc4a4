/*
 * Serves the interpreter's allocator from a fixed budget. Small pieces are cut from blocks and go
 * to a free list for their size, larger ones come from the C library and hang in a linked list,
 * and the size in front of a piece tells the two kinds apart. When `take` has nothing to give,
 * `leave` marks the memory as spent and jumps back to the innermost `enter`.
 */
#include "script/js_memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

namespace reader {

namespace {

// Small enough that the C library doesn't ask the kernel for each.
constexpr std::size_t kBlock = 64 << 10;

// In front of each piece stands its size, this number included.
std::size_t& sizeOf(void* piece) { return static_cast<std::size_t*>(piece)[-1]; }

}

// What stands in front of a piece that lies in no block.
struct JsMemory::Large {
    Large* previous;
    Large* next;
    std::size_t unused;
    // Stands last, so that it lies directly before the piece, where `sizeOf` reads it for small
    // and large pieces alike.
    std::size_t size;

    static Large* of(void* piece) { return static_cast<Large*>(piece) - 1; }
};

JsMemory::~JsMemory()
{
    for (char* block : m_blocks)
        std::free(block);
    while (m_large)
        std::free(std::exchange(m_large, m_large->next));
}

JSRuntime* JsMemory::newRuntime()
{
    static constexpr JSMallocFunctions functions
        = {allocate, free, reallocate, [](const void* piece) { return sizeOf(const_cast<void*>(piece)) - sizeof(std::size_t); }};
    JSRuntime* const runtime = enter<JS_NewRuntime2>(&functions, static_cast<void*>(this));
    if (!runtime)
        throw std::bad_alloc();
    JS_SetRuntimeOpaque(runtime, this);
    return runtime;
}

void* JsMemory::allocate(JSMallocState* state, std::size_t size)
{
    auto& memory = *static_cast<JsMemory*>(state->opaque);
    void* const piece = memory.take(size);
    if (!piece) {
        memory.leave();
        return nullptr;
    }
    ++state->malloc_count;
    state->malloc_size += sizeOf(piece);
    return piece;
}

void* JsMemory::reallocate(JSMallocState* state, void* piece, std::size_t size)
{
    if (!piece)
        return size ? allocate(state, size) : nullptr;
    if (!size) {
        free(state, piece);
        return nullptr;
    }
    auto& memory = *static_cast<JsMemory*>(state->opaque);
    const std::size_t before = sizeOf(piece);
    // A small piece stays while the rounding leaves room: one of 32 bytes, 8 of them for the size,
    // holds up to 24.
    if (before <= kLargestSmall && size <= before - sizeof(std::size_t))
        return piece;
    void* moved = nullptr;
    if (before > kLargestSmall && size > kLargestSmall) {
        moved = memory.takeLarge(size, Large::of(piece));
    } else if ((moved = memory.take(size))) {
        // Copy first: `giveBack` writes the link of the free list over the start of the old piece.
        std::memcpy(moved, piece, std::min(before, sizeOf(moved)) - sizeof(std::size_t));
        memory.giveBack(piece);
    }
    if (!moved) {
        memory.leave();
        return nullptr;
    }
    state->malloc_size += sizeOf(moved) - before;
    return moved;
}

void JsMemory::free(JSMallocState* state, void* piece)
{
    if (!piece)
        return;
    --state->malloc_count;
    state->malloc_size -= sizeOf(piece);
    static_cast<JsMemory*>(state->opaque)->giveBack(piece);
}

void* JsMemory::take(std::size_t size)
{
    const std::size_t whole = (size + sizeof(std::size_t) + kUnit - 1) & ~(kUnit - 1);
    // `size` is tested by itself because a huge one wraps around in the sum. With 8-byte sizes,
    // 1,016 bytes become 1,024 and stay small; 1,017 become 1,040 and go to `takeLarge`, which
    // notes 1,025, so `giveBack` knows them as large.
    if (size > kLargestSmall || whole > kLargestSmall)
        return takeLarge(size);
    if (m_isSpent || ((++m_deadline.steps & 1023) == 0 && m_deadline.isOver()))
        return nullptr;
    void*& free = m_free[whole / kUnit];
    // A free piece holds the address of the next in its first bytes; its size is still in front
    // from when it was cut.
    if (free)
        return std::exchange(free, *static_cast<void**>(free));
    if (whole > m_leftInBlock && !addBlock())
        return nullptr;
    void* const piece = std::exchange(m_next, m_next + whole);
    m_leftInBlock -= whole;
    sizeOf(piece) = whole;
    return piece;
}

bool JsMemory::addBlock()
{
    auto* const block = m_left < kBlock ? nullptr : static_cast<char*>(std::malloc(kBlock));
    if (!block)
        return false;
    m_left -= kBlock;
    m_blocks.push_back(block);
    // The first 16 bytes make room for the first piece's size and keep the pieces aligned to 16.
    m_next = block + kUnit;
    m_leftInBlock = kBlock - kUnit;
    return true;
}

// With `former`, that one in another size; it stays as it is when there is no memory for it.
void* JsMemory::takeLarge(std::size_t size, Large* former)
{
    const std::size_t before = former ? former->size : 0;
    const std::size_t room = m_left + before;
    if (m_isSpent || room < sizeof(std::size_t) || size > room - sizeof(std::size_t) || m_deadline.isOver())
        return nullptr;
    // May move the piece, so the neighbours' links are set again below.
    auto* const large = static_cast<Large*>(std::realloc(former, sizeof(Large) + size));
    if (!large)
        return nullptr;
    if (!former) {
        large->previous = nullptr;
        large->next = m_large;
    }
    large->size = size + sizeof(std::size_t);
    m_left = room - large->size;
    (large->previous ? large->previous->next : m_large) = large;
    if (large->next)
        large->next->previous = large;
    return large + 1;
}

void JsMemory::giveBack(void* piece)
{
    if (const std::size_t size = sizeOf(piece); size <= kLargestSmall) {
        *static_cast<void**>(piece) = std::exchange(m_free[size / kUnit], piece);
        // Small pieces don't go back to `m_left`, which was charged for the whole block.
        return;
    }
    Large* const large = Large::of(piece);
    (large->previous ? large->previous->next : m_large) = large->next;
    if (large->next)
        large->next->previous = large->previous;
    m_left += large->size;
    std::free(large);
}

void JsMemory::leave()
{
    m_isSpent = true;
    // No exit is set while `outside` runs program code; it calls `leave` again when that has
    // returned.
    if (m_exit)
        std::longjmp(*m_exit, 1);
}

}
