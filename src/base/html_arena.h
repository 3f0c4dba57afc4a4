// Memory for one page: pieces are never freed alone, all go at once. Blocks are kept for the next page, because
// fresh memory costs more time than parsing does.
#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace reader {

class HtmlArena {
public:
    HtmlArena() = default;
    ~HtmlArena();
    HtmlArena(const HtmlArena&) = delete;
    HtmlArena& operator=(const HtmlArena&) = delete;

    // Aligned for any type.
    void* allocate(size_t size)
    {
        size = (size + 15) & ~size_t(15);
        if (size > m_left)
            return allocateSlowly(size);
        auto* piece = m_next;
        m_next += size;
        m_left -= size;
        return piece;
    }
    // The text with a zero after it.
    const char* copy(std::string_view text);

private:
    void* allocateSlowly(size_t size);

    char* m_next = nullptr;
    size_t m_left = 0;
    std::vector<char*> m_blocks;
    std::vector<char*> m_large;
};

}
