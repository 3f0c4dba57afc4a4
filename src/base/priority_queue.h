// The jobs that wait in a queue: the highest priority first, among equals the oldest. A key makes one addressable.
#pragma once

#include <QList>
#include <QSet>
#include <QString>

#include <functional>
#include <optional>

namespace reader {

class PriorityQueue {
public:
    // Starts the job.
    using Run = std::function<void()>;

    // Fails when the key is waiting already.
    void enqueue(Run run, std::optional<QString> key = {}, int priority = 0);
    // Takes the first job out; empty when there is none.
    Run dequeue();
    // Takes the job of that key out; empty when it isn't there.
    Run dequeue(const QString& key);

    // The job's position, or -1.
    qsizetype indexOf(const QString& key) const;
    qsizetype size() const { return m_entries.size(); }
    bool isEmpty() const { return m_entries.isEmpty(); }

private:
    struct Entry {
        int priority;
        Run run;
        std::optional<QString> key;
    };
    QList<Entry> m_entries;
    QSet<QString> m_keys;
};

}
