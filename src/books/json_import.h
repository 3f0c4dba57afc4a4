// Recognises a JSON file by the keys of its objects and stores what it holds.
#pragma once

#include "base/enums.h"
#include "base/task.h"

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
};

// What the user did with records that are there already stays; with `isRestore` they are replaced by those of the text.
Task<JsonImport> importJson(QString text, bool isRestore = false);

}
