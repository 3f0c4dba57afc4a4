// Faults that don't end the work in which they happen, such as a script that fails, for whoever asks how the work went:
//
//   const FaultNotes notes;
//   evaluate(rule);               // FaultNotes::add("…") at any depth, on the same thread
//   log(notes.texts());
#pragma once

#include <QStringList>

#include <utility>

namespace reader {

class FaultNotes {
public:
    FaultNotes() : m_outer(std::exchange(s_current, this)) { }
    ~FaultNotes() { s_current = m_outer; }
    FaultNotes(const FaultNotes&) = delete;
    FaultNotes& operator=(const FaultNotes&) = delete;

    // Notes each text once, and of many only the first ones: a list runs a script for each of its items.
    static void add(const QString& text)
    {
        constexpr qsizetype most = 5, longest = 300;
        if (s_current && s_current->m_texts.size() < most && !s_current->m_texts.contains(text.left(longest)))
            s_current->m_texts.append(text.left(longest));
    }
    const QStringList& texts() const { return m_texts; }

private:
    inline static thread_local FaultNotes* s_current = nullptr;

    FaultNotes* m_outer;
    QStringList m_texts;
};

}
