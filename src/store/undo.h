// Records change with the write that stores the change. When that fails, their members get back what they held before, unless
// somebody has changed them again meanwhile.
//
//     const Undo<&BookFields::shelf, &BookFields::group> undo(books);
//     for (const auto& book : books) { … }
//     return undo.ifFails(m_database->run(…));
#pragma once

#include "store/table.h"

#include "base/task.h"

#include <tuple>

namespace reader::store {

template <auto... M> class Undo {
public:
    template <typename P> explicit Undo(const QList<std::shared_ptr<P>>& records)
    {
        for (const auto& record : records)
            m_changes.push_back({record, valuesOf(*record), {}});
    }

    template <typename T> Task<T> ifFails(Task<T> write) const
    {
        auto changes = m_changes;
        for (Change& change : changes)
            change.written = valuesOf(*change.record);
        return watch<T>(std::move(write), std::move(changes));
    }

private:
    using Record = std::common_type_t<typename MemberOf<M>::Record...>;
    using Values = std::tuple<typename MemberOf<M>::Type...>;
    struct Change {
        std::shared_ptr<Record> record;
        Values before;
        Values written;
    };

    static Values valuesOf(const Record& record) { return {record.*M...}; }

    template <typename T> static Task<T> watch(Task<T> write, std::vector<Change> changes)
    {
        try {
            co_return co_await write;
        } catch (...) {
            for (const Change& change : changes)
                putBack(change, std::index_sequence_for<typename MemberOf<M>::Type...>());
            throw;
        }
    }
    template <std::size_t... I> static void putBack(const Change& change, std::index_sequence<I...>)
    {
        Record& record = *change.record;
        ((record.*M == std::get<I>(change.written) ? void(record.*M = std::get<I>(change.before)) : void()), ...);
    }

    std::vector<Change> m_changes;
};

}
