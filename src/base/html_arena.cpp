/*
 * Serves small pieces from blocks of 256 KiB and large ones on their own. When an arena ends, its
 * blocks go to a list that all threads share under a lock, and later arenas take them from there
 * before they ask for fresh memory.
 */
#include "base/html_arena.h"

#include <cstring>
#include <mutex>

namespace reader {

namespace {

constexpr size_t kBlockSize = 256 * 1024;
#if __has_feature(address_sanitizer)
constexpr size_t kKeptBlocks = 0; // so that the sanitizer sees what outlives its page
#else
// At most 32 MiB stay in reserve: 128 times 256 KiB.
constexpr size_t kKeptBlocks = 128;
#endif

// Blocks that no page uses. Never destroyed, since a page may outlive everything static.
struct FreeBlocks {
    std::mutex mutex;
    std::vector<char*> blocks;

    static FreeBlocks& instance()
    {
        static auto& blocks = *new FreeBlocks;
        return blocks;
    }
};

char* takeBlock()
{
    auto& free = FreeBlocks::instance();
    {
        const std::lock_guard lock(free.mutex);
        if (!free.blocks.empty()) {
            auto* block = free.blocks.back();
            free.blocks.pop_back();
            return block;
        }
    }
    return new char[kBlockSize];
}

}

HtmlArena::~HtmlArena()
{
    for (auto* block : m_large)
        delete[] block;
    auto& free = FreeBlocks::instance();
    const std::lock_guard lock(free.mutex);
    for (auto* block : m_blocks) {
        if (free.blocks.size() < kKeptBlocks)
            free.blocks.push_back(block);
        else
            delete[] block;
    }
}

void* HtmlArena::allocateSlowly(size_t size)
{
    // Pieces over 64 KiB leave the current block in use. So a change of block gives up less than
    // 64 KiB at the end of the old one.
    if (size > kBlockSize / 4)
        return m_large.emplace_back(new char[size]);
    m_blocks.push_back(takeBlock());
    m_next = m_blocks.back() + size;
    m_left = kBlockSize - size;
    return m_blocks.back();
}

const char* HtmlArena::copy(std::string_view text)
{
    auto* bytes = static_cast<char*>(allocate(text.size() + 1));
    std::memcpy(bytes, text.data(), text.size());
    bytes[text.size()] = 0;
    return bytes;
}

}
