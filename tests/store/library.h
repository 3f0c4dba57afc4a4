// What the tests of the managers share: an empty library in the test's own home, and the events that writes fire.
#pragma once

#include "store/files.h"

#include "base/events.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "store/dbm.h"
#include "store/schema.h"

namespace reader {

// Waits for the settings, so the caller can use the managers as soon as this returns. Tests call
// it once, before emptyLibrary().
inline void openLibrary()
{
    FsEntities::initDirs();
    await(Prefs::setup());
}

// Deletes the rows and keeps the tables, which is enough to start each test afresh. Each of the
// two databases is cleared in a transaction of its own.
inline void emptyLibrary()
{
    const auto clear = [](const std::shared_ptr<store::ReaderDatabase>& database, const store::TableList& tables) {
        store::runNow(*database, [&](store::Connection& c) {
            c.transaction([&] {
                for (const auto* table : tables)
                    c.delete_(*table, {});
            });
        });
    };
    clear(Dbm::dataDatabase(), store::dataTables());
    clear(Dbm::contentDatabase(), store::contentTables());
}

// The events since the last look, as texts.
class FiredEvents {
public:
    // Events still waiting in the loop are delivered first. The exchange leaves an empty list, so
    // the next call returns only what came since.
    QStringList take()
    {
        QCoreApplication::processEvents();
        return std::exchange(m_events, {});
    }

private:
    // The handler holds this object's address, so the object must stay where it was made.
    template <typename E> Subscription follow()
    {
        return Event::bus().on<E>([this](const E& event) { m_events += toString(event); });
    }

    // Declared before the subscriptions and so destroyed after them: no handler can reach a list
    // that is gone.
    QStringList m_events;
    Subscription m_subscriptions[14] {follow<ShelfEvent>(), follow<GroupEvent>(), follow<SourceEvent>(), follow<RssSourceEvent>(),
        follow<BookmarkEvent>(), follow<CacheBookEvent>(), follow<DataChangeEvent>(), follow<ReadEvent>(), follow<SiteEvent>(),
        follow<ReplaceRuleEvent>(), follow<TxtTocRuleEvent>(), follow<RoleRuleEvent>(), follow<VoiceEvent>(),
        follow<DownTaskEvent>()};
};

}
