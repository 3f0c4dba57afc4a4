/*
 * Keeps the waiting jobs sorted as they are added, so that taking the next one is taking the
 * first. The set of keys mirrors the keyed entries, and both change together.
 */
#include "base/priority_queue.h"

#include "base/task.h"

#include <algorithm>

namespace reader {

void PriorityQueue::enqueue(Run run, std::optional<QString> key, int priority)
{
    if (key) {
        // Checked before anything changes, so a refused job leaves the queue as it was.
        if (m_keys.contains(*key))
            throw Error("keyed entry already exists");
        m_keys.insert(*key);
    }
    // Finds the first entry of lower priority: among 5, 3, 3, 1 a new 3 goes to index 3, behind
    // its equals.
    const auto position = std::upper_bound(
        m_entries.begin(), m_entries.end(), priority, [](int priority, const Entry& entry) { return priority > entry.priority; });
    m_entries.insert(position, {priority, std::move(run), std::move(key)});
}

PriorityQueue::Run PriorityQueue::dequeue()
{
    if (m_entries.isEmpty())
        return {};
    const Entry entry = m_entries.takeFirst();
    // Frees the key, which may then be queued again.
    if (entry.key)
        m_keys.remove(*entry.key);
    return entry.run;
}

PriorityQueue::Run PriorityQueue::dequeue(const QString& key)
{
    const auto index = indexOf(key);
    if (index < 0)
        return {};
    m_keys.remove(key);
    return m_entries.takeAt(index).run;
}

qsizetype PriorityQueue::indexOf(const QString& key) const
{
    // Most look-ups are for keys that don't wait.
    if (!m_keys.contains(key))
        return -1;
    const auto entry = std::find_if(m_entries.begin(), m_entries.end(), [&](const Entry& entry) { return entry.key == key; });
    return entry - m_entries.begin();
}

}
