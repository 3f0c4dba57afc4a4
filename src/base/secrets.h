// Logins and keys in texts that others get to see: lists made for sharing, and the program's journal.
#pragma once

#include "base/json.h"

#include <QStringList>

namespace reader::Secrets {

struct Secret {
    // As it stands there: "Cookie", "apiKey".
    QString name;
    QString value;
    bool operator==(const Secret&) const = default;
};

// The secrets of a source, a feed or a voice, or of a list of them. What a rule looks up is none, and neither is an empty
// value.
QList<Secret> in(const Json& record);
// The record with its secrets emptied. Everything else stays as it is written.
Json without(Json record);

// A message with no more of each web address than its server, and without logins and keys.
QString forJournal(const QString& message);

}
