// What the user changes in book sources and feeds, with all that names them: the books of a source, the choice of sources
// for searches, the source of the discovery page. Lists that are narrowed to groups follow SourceGroupEvent.
#pragma once

#include "base/task.h"
#include "model/book_source.h"
#include "model/rss_source.h"

#include <optional>

namespace reader::SourceEdits {

// Another source has the address.
struct TakenError : Error {
    using Error::Error;
};

// Stores what was changed since `before`, which is the source as it was read or last saved; everything else stays as it is
// stored now. Without `before`, or when it was deleted meanwhile, it is a new source. Fails with TakenError.
// Gives the source with its address as it is stored: the `before` of the next time.
//
// A form shows what it saves: with `isForm`, nothing stays that an import has stored since `before`.
Task<BookSourceFields> save(BookSourceFields source, std::optional<BookSourceFields> before, bool isForm = false);
Task<> saveFeed(RssSourceFields feed, std::optional<RssSourceFields> before, bool isForm = false);

Task<> renameGroup(QString name, QString newName);
// Their sources stay, without a group.
Task<> removeGroups(QStringList names);
Task<> renameFeedGroup(QString name, QString newName);
Task<> removeFeedGroups(QStringList names);

}
