// What the user has, and an import would replace.
#pragma once

#include "base/enums.h"
#include "base/task.h"
#include "books/import/file_import.h"

#include <QStringList>

#include <functional>

namespace reader {

struct Replacement {
    ImportType type;
    // The names of the user's own records and books.
    QStringList names;
    // Some of them hold a login or a key that would go.
    bool hasSecrets = false;
    std::function<Task<>()> run;
    // Where the list came from; empty for a text that was typed.
    QString file;
    // How many of them the user has switched off.
    qint64 off = 0;
};

// Tells the user what the replacements change, and asks whether he wants them. Books come alone.
Task<bool> confirmReplacements(QList<Replacement> replacements);
Task<QList<ImportResult>> replaceAll(QList<Replacement> replacements);

}
