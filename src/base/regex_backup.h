// The slower pattern engine, for the few patterns that PCRE2 refuses or reads otherwise.
#pragma once

#include "base/deadline.h"
#include "base/regex.h"

namespace reader {

class RegexBackup {
public:
    RegexBackup() = default;
    ~RegexBackup();
    Q_DISABLE_COPY(RegexBackup)

    // Gives the error, or nothing.
    QString compile(const QString& pattern, Regex::Flags flags);
    int groupCount() const;

    enum Outcome {
        Found,
        None,
        LimitReached,
    };
    Outcome match(const QString& subject, qsizetype from, Deadline& deadline, QList<qsizetype>& offsets) const;

private:
    uchar* m_code = nullptr;
};

}
