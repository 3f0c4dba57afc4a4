// Remembers what was made of a rule's text. Rules are few and are evaluated thousands of times.
#pragma once

#include <QString>

#include <unordered_map>

namespace reader {

// References stay valid until the memo is full: use them before the next call, or store something that is shared.
template <typename T> class RuleMemo {
public:
    template <typename Make> const T& get(const QString& text, Make make)
    {
        const auto known = m_values.find(text);
        if (known != m_values.end())
            return known->second;
        T value = make();
        // Texts that are put together anew for each item would fill it without end.
        if (m_values.size() >= kMost)
            m_values.clear();
        return m_values.emplace(text, std::move(value)).first->second;
    }

private:
    static constexpr size_t kMost = 4000;
    std::unordered_map<QString, T> m_values;
};

}
