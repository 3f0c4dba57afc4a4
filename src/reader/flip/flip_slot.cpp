/*
 * Stores what a slot holds and signals only real changes, so that setting an equal value again
 * wakes no listener.
 */
#include "reader/flip/flip_slot.h"

namespace reader {

void FlipSlot::setPage(std::optional<ReaderPageData> page)
{
    if (page == m_page)
        return;
    m_page = std::move(page);
    emit pageChanged();
}

void FlipSlot::setAtEnd(bool isAtEnd)
{
    // The exchange returns the old value.
    if (std::exchange(m_isAtEnd, isAtEnd) != isAtEnd)
        emit atEndChanged();
}

void FlipSlot::place(int relative, const FlipData& data)
{
    if (relative == m_relative && data == m_data)
        return;
    m_relative = relative;
    m_data = data;
    emit moved();
}

}
