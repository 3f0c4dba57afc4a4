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
    // How many records were stored.
    qint64 count = 0;
    // The names of the entries that could not be stored, each with the reason.
    QStringList failures;
    // What waits for the user's consent.
    QList<Replacement> replacements;
    // How many of the stored records the user has switched off here.
    qint64 off = 0;
};

// The name by which a list's entry is known to the user.
QString nameOfEntry(const Json& entry, qsizetype place);

// Refreshes records that are there already; what the user did with them stays, and so do logins and keys in them until he agrees.
// With `isRestore` they are replaced by those of the text.
Task<JsonImport> importJson(QString text, bool isRestore = false);
// Imports a text that nobody has chosen as a list: all that it would change waits.
Task<JsonImport> addFromJson(QString text);

}
