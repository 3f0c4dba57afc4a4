// Rewrites a pattern of ECMAScript's dialect into the few constructs that PCRE2 and the backup engine read alike.
#pragma once

#include "base/regex.h"

#include <QHash>

namespace reader {

struct RegexPattern {
    enum Engine {
        Pcre2,
        Pcre2LineFeeds, // for subjects in which only line feeds break lines
        Backup,
    };

    QString text;
    QString error; // empty when the pattern is valid
    int groupCount = 0;
    QHash<QString, int> groupNames;
    bool needsBackup = false; // PCRE2 would take it, but with other results

    static RegexPattern rewrite(const QString& pattern, Regex::Flags flags, Engine engine);
};

}
