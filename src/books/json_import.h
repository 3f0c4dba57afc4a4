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

Task<JsonImport> importJson(QString text);

}
