/*
 * Cuts a rule text at the separators that lie outside brackets, or replaces the expressions
 * embedded in it. The methods share three offsets: m_position is where the scan stands,
 * m_segmentStart where the current search for a separator began, and m_pieceStart where the text
 * not yet handed out begins. Before a separator is accepted, chompGroup jumps over the groups that
 * open ahead of it; when a jump ends behind the separator, that one lay inside and the search goes
 * on from there. Pieces pile up in m_pieces, which isn't cleared at the start, so one instance
 * splits its text once.
 */
#include "rules/rule_analyzer.h"

#include "rules/rule_limits.h"

#include <limits>

namespace reader {

namespace {

// Stands for no group ahead: no position reaches it, so cutBefore cuts through to the end of the
// text.
constexpr qsizetype kNoGroup = std::numeric_limits<qsizetype>::max();

}

// The choice applies to splitting; innerRule uses the code form whatever was chosen here.
RuleAnalyzer::RuleAnalyzer(QString text, bool code)
    : m_queue(std::move(text))
    , m_chompBalanced(code ? &RuleAnalyzer::chompCodeBalanced : &RuleAnalyzer::chompRuleBalanced)
{
}

// Moves all three offsets, so the skipped characters appear in no piece. Control characters count
// as blanks. The text @@a leaves the position at 2.
void RuleAnalyzer::trim()
{
    while (m_position < m_queue.size() && (m_queue[m_position] == u'@' || m_queue[m_position] <= u' '))
        ++m_position;
    m_segmentStart = m_pieceStart = m_position;
}

// Needed before innerRule or innerRuleWithEnd once the text was split or trimmed: both take an
// m_pieceStart of 0 as the sign that nothing was replaced. m_segmentStart can stay, since
// consumeTo sets it.
void RuleAnalyzer::reSetPos() { m_position = m_pieceStart = 0; }

// Notes the start of the segment even when it finds nothing, and then leaves the position where it
// was. cutBefore relies on both.
bool RuleAnalyzer::consumeTo(const QString& text)
{
    m_segmentStart = m_position;
    if (m_position >= m_queue.size())
        return false;
    const qsizetype found = m_queue.indexOf(text, m_position);
    if (found < 0)
        return false;
    m_position = found;
    return true;
}

// The earliest place in the text wins, and at the same place the separator that is listed first.
// Unlike consumeTo it leaves m_segmentStart alone, so splitRule sets that itself.
bool RuleAnalyzer::consumeToAny(const QStringList& texts)
{
    for (qsizetype at = m_position; at < m_queue.size(); ++at) {
        for (const QString& text : texts) {
            if (QStringView(m_queue).sliced(at).startsWith(text)) {
                m_separatorLength = text.size();
                m_position = at;
                return true;
            }
        }
    }
    return false;
}

qsizetype RuleAnalyzer::findToAny(QStringView characters) const
{
    for (qsizetype at = m_position; at < m_queue.size(); ++at) {
        if (characters.contains(m_queue[at]))
            return at;
    }
    return -1;
}

// Expects the position at the opening bracket and moves it behind the matching one; on failure the
// position stays. For (a(b)c)d the depth goes 1, 2, 1, 0 and the position ends at 7. Brackets in
// quotes don't count. A backslash hides the next character outside quotes, but not inside them.
bool RuleAnalyzer::chompRuleBalanced(QChar open, QChar close)
{
    qsizetype at = m_position;
    int depth = 0;
    bool inSingleQuote = false;
    bool inDoubleQuote = false;
    do {
        if (at >= m_queue.size())
            break;
        const QChar c = m_queue[at++];
        if (c == u'\'' && !inDoubleQuote)
            inSingleQuote = !inSingleQuote;
        else if (c == u'"' && !inSingleQuote)
            inDoubleQuote = !inDoubleQuote;
        if (inSingleQuote || inDoubleQuote)
            continue;
        if (c == u'\\')
            ++at;
        else if (c == open)
            ++depth;
        else if (c == close)
            --depth;
    } while (depth > 0);
    if (depth > 0)
        return false;
    m_position = at;
    return true;
}

// Other brackets inside square ones don't count here: (a[)]b) is one group of 7 characters, where
// the rule form would stop behind the first closing parenthesis, at 4. For a group that opens with
// a square bracket depth stays 0 and squareDepth alone decides.
bool RuleAnalyzer::chompCodeBalanced(QChar open, QChar close)
{
    qsizetype at = m_position;
    int squareDepth = 0;
    int depth = 0;
    bool inSingleQuote = false;
    bool inDoubleQuote = false;
    do {
        if (at >= m_queue.size())
            break;
        const QChar c = m_queue[at++];
        // Handled before the quotes, so that an escaped quote doesn't end a quoted text.
        if (c == u'\\') {
            ++at;
            continue;
        }
        if (c == u'\'' && !inDoubleQuote)
            inSingleQuote = !inSingleQuote;
        else if (c == u'"' && !inSingleQuote)
            inDoubleQuote = !inDoubleQuote;
        if (inSingleQuote || inDoubleQuote)
            continue;
        if (c == u'[')
            ++squareDepth;
        else if (c == u']')
            --squareDepth;
        else if (squareDepth == 0 && c == open)
            ++depth;
        else if (squareDepth == 0 && c == close)
            --depth;
    } while (depth > 0 || squareDepth > 0);
    if (depth != 0 || squareDepth != 0)
        return false;
    m_position = at;
    return true;
}

// Moves behind the group that opens there.
void RuleAnalyzer::chompGroup(qsizetype at)
{
    m_position = at;
    const QChar open = m_queue[at];
    if (!(this->*m_chompBalanced)(open, open == u'[' ? u']' : u')'))
        throw UnbalancedError(m_queue.first(m_segmentStart) + u"后未平衡"_qs);
    // Groups are charged by their length, so that the clock is looked at while a long text is
    // being split.
    RuleLimits::step(size_t(m_position - at));
}

// Cuts at the separators from the position on. True when one at or after `end` stopped it: the segment before that one
// isn't finished, since a group begins in it.
bool RuleAnalyzer::cutBefore(qsizetype end)
{
    while (consumeTo(m_separator)) {
        // This separator lies behind a bracket and may be inside its group. The position stays on
        // it and m_segmentStart ahead of it, which is the state that splitRuleNext starts from.
        if (m_position >= end) {
            m_pieceStart = m_segmentStart;
            return true;
        }
        m_pieces += textBetween(m_segmentStart, m_position);
        m_position += m_separatorLength;
    }
    // The search that failed left the position at the start of the last segment. A text that ends
    // in a separator gives an empty last piece.
    m_pieces += m_queue.sliced(m_position);
    return false;
}

QStringList RuleAnalyzer::splitRule(const QStringList& separators)
{
    if (separators.size() == 1) {
        m_separator = separators.first();
        if (consumeTo(m_separator)) {
            m_separatorLength = m_separator.size();
            splitRuleNext();
        } else {
            addPiece(m_queue.size());
        }
        return m_pieces;
    }

    // The first separator outside a group decides for the whole text, and the others are then
    // plain text. With && and ||, the rule a(b&&c)||d first finds && at 3, jumps over the group to
    // 7, finds || there and gives a(b&&c) and d.
    while (consumeToAny(separators)) {
        const qsizetype end = m_position;
        // Back to the start of the segment, to find the groups that open ahead of the separator.
        m_position = m_segmentStart;
        do {
            const qsizetype group = findToAny(u"[(");
            if (group < 0 || end < group) {
                m_pieces = {textBetween(m_pieceStart, end)};
                m_separator = textBetween(end, end + m_separatorLength);
                m_position = end + m_separatorLength;
                if (cutBefore(group < 0 ? kNoGroup : group))
                    splitRuleNext();
                return m_pieces;
            }
            chompGroup(group);
        } while (m_position < end);
        // What was found lies inside the group.
        m_segmentStart = m_position;
    }
    addPiece(m_queue.size());
    return m_pieces;
}

// The separator is known, and the position is at one.
void RuleAnalyzer::splitRuleNext()
{
    for (;;) {
        const qsizetype end = m_position;
        m_position = m_segmentStart;
        do {
            const qsizetype group = findToAny(u"[(");
            if (group < 0 || end < group) {
                addPiece(end);
                m_position = end + m_separatorLength;
                if (!cutBefore(group < 0 ? kNoGroup : group))
                    return;
                break;
            }
            chompGroup(group);
            // The group reached over the separator, so that one was inside. The next is looked for
            // behind the group; without one, everything from m_pieceStart on is the last piece.
            if (m_position >= end) {
                m_segmentStart = m_position;
                if (!consumeTo(m_separator)) {
                    addPiece(m_queue.size());
                    return;
                }
                break;
            }
        } while (true);
    }
}

// In id={$.a}&x the expression begins at 3 and the position moves to 8, so evaluate gets $.a from
// 4 to 7. With the value 5 the result is id=5, and the remaining &x is added at the end.
QString RuleAnalyzer::innerRule(const Evaluate& evaluate)
{
    QString result;
    while (consumeTo(u"{$."_qs)) {
        const qsizetype begin = m_position;
        // An end that is missing was looked for in all that follows.
        RuleLimits::step(size_t(m_queue.size() - begin));
        if (chompCodeBalanced(u'{', u'}')) {
            const QString value = evaluate(textBetween(begin + 1, m_position - 1));
            if (!value.isEmpty()) {
                result += textBetween(m_pieceStart, begin) + value;
                m_pieceStart = m_position;
                continue;
            }
        }
        // Reached when the group isn't closed or its value is empty. m_pieceStart hasn't moved, so
        // the expression stays in the text as written.
        m_position += 3;
    }
    return m_pieceStart == 0 ? QString(u""_qs) : result + m_queue.mid(m_pieceStart);
}

// Takes the first }} as the end, without regard to nesting or quotes, and puts in the value even
// when it is empty. When nothing was replaced the text comes back unchanged.
QString RuleAnalyzer::innerRuleWithEnd(const Evaluate& evaluate)
{
    QString result;
    while (consumeTo(u"{{"_qs)) {
        const qsizetype begin = m_position;
        m_position += 2;
        // An opening without an end stays in the text with all that follows, since the return
        // below appends everything from m_pieceStart on.
        if (!consumeTo(u"}}"_qs))
            break;
        result += textBetween(m_pieceStart, begin) + evaluate(textBetween(begin + 2, m_position));
        m_position += 2;
        m_pieceStart = m_position;
    }
    return m_pieceStart == 0 ? m_queue : result + m_queue.mid(m_pieceStart);
}

}
