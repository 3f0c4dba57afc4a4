// Patterns in ECMAScript's dialect over UTF-16 text. Compiled patterns are shared and may be used from any thread.
#pragma once

#include <QList>
#include <QString>
#include <QStringView>

#include <functional>
#include <limits>
#include <memory>
#include <optional>

namespace reader {

class Regex {
public:
    enum Flag {
        NoFlag = 0,
        IgnoreCase = 1, // i
        Multiline = 2, // m: ^ and $ also match at line breaks
        DotAll = 4, // s: the dot also matches line breaks
        Unicode = 8, // u: surrogate pairs count as one character
    };
    Q_DECLARE_FLAGS(Flags, Flag)

    // Where a pattern and its groups matched; offsets count UTF-16 units of the subject.
    class Match {
    public:
        qsizetype start(int group = 0) const { return m_offsets.value(2 * group, -1); }
        qsizetype end(int group = 0) const { return m_offsets.value(2 * group + 1, -1); }
        qsizetype length(int group = 0) const { return end(group) - start(group); }
        int groupCount() const { return int(m_offsets.size() / 2) - 1; }
        bool hasGroup(int group) const { return start(group) >= 0; }
        // The text of a group; empty when the group took no part.
        QString text(int group = 0) const;

    private:
        friend class Regex;
        QString m_subject;
        QList<qsizetype> m_offsets;
    };

    Regex();
    // An invalid pattern matches nothing; `isValid` and `error` tell.
    explicit Regex(const QString& pattern, Flags flags = NoFlag);

    bool isValid() const;
    QString error() const;
    QString pattern() const;
    Flags flags() const;

    // The first match at or after `from`. A match that meets the engine's limit counts as none and sets `limitReached`.
    std::optional<Match> match(const QString& subject, qsizetype from = 0, bool* limitReached = nullptr) const;
    bool hasMatch(const QString& subject, bool* limitReached = nullptr) const;
    // Whether the pattern matches the subject from its first to its last character.
    bool matchesWhole(const QString& subject) const;
    // All matches in order, empty ones included (each moves on by one unit). More than `most` meet the limit too.
    QList<Match> matchAll(
        const QString& subject, bool* limitReached = nullptr, qsizetype most = std::numeric_limits<qsizetype>::max()) const;

    // The subject with every match replaced by what the function gives; when the limit is met, the subject unchanged.
    QString replace(
        const QString& subject, const std::function<QString(const Match&)>& replacement, bool* limitReached = nullptr) const;
    // The same with a literal text: "$1" has no meaning in it.
    QString replace(const QString& subject, const QString& literal) const;
    // The pieces between the matches, empty ones included.
    QStringList split(const QString& subject) const;

    // The text with every character of a pattern's syntax escaped.
    static QString escape(const QString& text);

private:
    struct Program;
    bool forEachMatch(const QString& subject, const std::function<bool(const Match&)>& use) const;

    std::shared_ptr<const Program> m_program;
};

Q_DECLARE_OPERATORS_FOR_FLAGS(Regex::Flags)

}
