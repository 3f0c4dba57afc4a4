// Recognises a JSON file by the keys of its objects and stores what it holds.
#pragma once

#include "base/enums.h"
#include "base/json.h"
#include "base/task.h"
#include "books/import/replacement.h"

#include <QStringList>

#include <optional>

namespace reader {

struct JsonImport {
    // None when nothing was recognised.
    std::optional<ImportType> type;
    // Only what was stored.
    qint64 count = 0;
    // The names of the entries that could not be, each with the reason.
    QStringList failures;
    // What waits for the user's consent.
    QList<Replacement> replacements;
    // Stored, but switched off here by the user.
    qint64 off = 0;
};

// How a list calls an entry of its own.
QString nameOfEntry(const Json& entry, qsizetype place);

// Refreshes records that are there already; what the user did with them stays, and so do logins and keys in them until he agrees.
// With `isRestore` they are replaced by those of the text.
Task<JsonImport> importJson(QString text, bool isRestore = false);
// Of a text that nobody has chosen as a list: all that it would change waits.
Task<JsonImport> addFromJson(QString text);

}
