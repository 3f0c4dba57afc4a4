// Cuts a rule at its separators without cutting inside a bracketed group, and fills in embedded expressions.
// The order of its steps decides how rules are read. One scanner serves one text.
#pragma once

#include "base/task.h"

#include <QString>
#include <QStringList>

#include <functional>

namespace reader {

// A rule opens a group and doesn't close it.
struct UnbalancedError : Error {
    using Error::Error;
};

class RuleAnalyzer {
public:
    using Evaluate = std::function<QString(const QString&)>;

    // The code form is for JSONPath: backslashes count inside quotes too, and square brackets have a depth of their own.
    explicit RuleAnalyzer(QString text, bool code = false);

    // The pieces, at least one. Throws an UnbalancedError when a group isn't closed.
    QStringList splitRule(const QStringList& separators);
    // The separator that `splitRule` cut at. Of several it is empty when none was found.
    const QString& separator() const { return m_separator; }

    // The text with each "{$. ... }" replaced by its value; empty when nothing was replaced.
    QString innerRule(const Evaluate& evaluate);
    // The text with each "{{ ... }}" replaced by its value.
    QString innerRuleWithEnd(const Evaluate& evaluate);

    // Skips leading "@" and blanks.
    void trim();
    // Back to the start, to scan for embedded expressions after splitting.
    void reSetPos();

    bool consumeTo(const QString& text);
    bool consumeToAny(const QStringList& texts);
    qsizetype findToAny(QStringView characters) const;
    bool chompRuleBalanced(QChar open, QChar close);
    bool chompCodeBalanced(QChar open, QChar close);
    void splitRuleNext();

    qsizetype position() const { return m_position; }

private:
    QString textBetween(qsizetype from, qsizetype to) const { return m_queue.mid(from, to - from); }
    void chompGroup(qsizetype at);
    void addPiece(qsizetype end) { m_pieces += textBetween(m_pieceStart, end); }
    bool cutBefore(qsizetype end);

    const QString m_queue;
    bool (RuleAnalyzer::* const m_chompBalanced)(QChar, QChar);
    qsizetype m_position = 0;
    qsizetype m_segmentStart = 0;
    qsizetype m_pieceStart = 0;
    QStringList m_pieces;
    qsizetype m_separatorLength = 0;
    QString m_separator;
};

}
