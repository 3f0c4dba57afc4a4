/*
 * Translates a pattern of ECMAScript's grammar without the flag u into text that the chosen engine
 * reads the same way. A Rewriter serves one pattern: countGroups walks through it for the number
 * and names of the groups, then disjunction, term and parenthesis call each other down the nesting
 * and append to the result. A PatternError ends the walk from any depth, and run turns it into the
 * result's error. What PCRE2 would read otherwise sets needsBackup, on which the caller rewrites
 * the pattern for the other engine.
 */
#include "base/regex_pattern.h"

#include "base/code_unit_set.h"

namespace reader {

namespace {

// As deep as PCRE2 nests groups.
constexpr int kMaxDepth = 250;

struct PatternError {
    QString text;
};

bool isOctal(QChar c) { return c >= u'0' && c <= u'7'; }
bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }
bool isLetter(QChar c) { return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); }

// Walks through the pattern once, by the grammar of a pattern without the flag u, and writes the result as it goes.
class Rewriter {
public:
    Rewriter(const QString& pattern, Regex::Flags flags, RegexPattern::Engine engine)
        : m_in(pattern)
        , m_flags(flags)
        , m_pcre(engine != RegexPattern::Backup)
        , m_nativeEdges(engine == RegexPattern::Pcre2LineFeeds)
    {
    }

    RegexPattern run()
    {
        try {
            countGroups();
            disjunction();
            // disjunction stops at a ")" that no group opened, as in "a)b", so anything left over
            // here is that.
            if (!atEnd())
                throw PatternError {u"unmatched ')'"_qs};
        } catch (const PatternError& error) {
            m_result.error = error.text;
        }
        return m_result;
    }

private:
    bool atEnd(int ahead = 0) const { return m_pos + ahead >= m_in.size(); }
    // Past the end this gives a null character, so most callers can compare without checking the
    // length. A pattern may hold a real null character too, so loops that run to the end ask
    // atEnd.
    QChar peek(int ahead = 0) const { return atEnd(ahead) ? QChar() : m_in[m_pos + ahead]; }
    bool takes(QStringView text)
    {
        if (!QStringView(m_in).sliced(m_pos).startsWith(text))
            return false;
        m_pos += text.size();
        return true;
    }
    QString& out() { return m_result.text; }

    // References may stand before their group, so the groups are known first.
    void countGroups()
    {
        // This has to count groups just as parenthesis does, since the numbers given to names here
        // are compared with m_groupsSeen later. Escaped parentheses and those in classes don't
        // count.
        bool inClass = false;
        for (m_pos = 0; !atEnd(); ++m_pos) {
            const QChar c = peek();
            if (c == u'\\')
                ++m_pos;
            else if (inClass)
                inClass = c != u']';
            else if (c == u'[')
                inClass = true;
            else if (c == u'(' && peek(1) != u'?')
                ++m_result.groupCount;
            else if (c == u'(' && peek(2) == u'<' && peek(3) != u'=' && peek(3) != u'!') {
                ++m_result.groupCount;
                m_pos += 3;
                const QString name = groupName();
                if (name.isEmpty())
                    throw PatternError {u"invalid group name"_qs};
                if (m_result.groupNames.contains(name))
                    throw PatternError {u"duplicate group name"_qs};
                m_result.groupNames[name] = m_result.groupCount;
                // groupName stops behind the ">", and the loop's own step would then skip a
                // character.
                --m_pos;
            }
        }
        m_pos = 0;
    }

    // The name up to and with ">", or nothing when it is none.
    QString groupName()
    {
        // Starts at the first character of the name. parenthesis calls this again just to get past
        // a name that countGroups has checked.
        QString name;
        while (!atEnd() && peek() != u'>') {
            QChar c = m_in[m_pos++];
            if (c == u'\\') {
                const std::optional<uint> unit = peek() == u'u' ? hexDigits(1, 4) : std::nullopt;
                if (!unit)
                    return {};
                m_pos += 5;
                c = QChar(ushort(*unit));
            }
            const bool valid = isLetter(c) || c == u'_' || c == u'$' || (isDigit(c) && !name.isEmpty())
                || (c.unicode() >= 128 && !CodeUnitSet::spaces().contains(c.unicode()));
            if (!valid)
                return {};
            name += c;
        }
        if (atEnd())
            return {};
        ++m_pos;
        return name;
    }

    std::optional<uint> hexDigits(int ahead, int count) const
    {
        if (m_pos + ahead + count > m_in.size())
            return {};
        uint value = 0;
        for (const QChar c : QStringView(m_in).sliced(m_pos + ahead, count)) {
            // Setting the bit 0x20 makes a letter small: "F" becomes "f" and gives 15, while "g"
            // gives 16 and is refused below.
            const int digit = isDigit(c) ? c.unicode() - '0' : (isLetter(c) ? (c.unicode() | 0x20) - 'a' + 10 : 16);
            if (digit > 15)
                return {};
            value = value * 16 + uint(digit);
        }
        return value;
    }

    void disjunction()
    {
        // The pattern itself counts as the first level, so 249 groups within each other pass and
        // the 250th is refused. This also bounds the recursion of the rewriter.
        if (++m_depth > kMaxDepth)
            throw PatternError {u"groups are nested too deeply"_qs};
        while (!atEnd() && peek() != u')') {
            if (takes(u"|"))
                out() += u'|';
            else
                term();
        }
        --m_depth;
    }

    // The engines ask the clock wherever a match may branch: at each group and each repeated character.
    QString clock() const { return m_pcre ? u"(?C1)"_qs : QString(); }

    void term()
    {
        // The quantifier comes after its atom, but may need a callout or a group in front of it,
        // so the place where the atom begins is kept.
        const qsizetype start = out().size();
        const int groupsBefore = m_groupsSeen;
        // Cleared so that the term sees what its own content leaves out; the old value is joined
        // in again at the end for the enclosing loop.
        const bool forgetfulBefore = std::exchange(m_forgetful, false);
        const QChar c = peek();

        bool repeatable = true;
        bool group = false;
        if (c == u'(') {
            group = true;
            repeatable = parenthesis();
        } else if (c == u'^' || c == u'$') {
            ++m_pos;
            repeatable = false;
            lineEdge(c == u'^');
        } else if (peek() == u'\\' && (peek(1) == u'b' || peek(1) == u'B')) {
            repeatable = false;
            out() += QStringView(m_in).sliced(m_pos, 2);
            m_pos += 2;
        } else if (c == u'*' || c == u'+' || c == u'?' || (c == u'{' && quantifierLength() > 0)) {
            throw PatternError {u"nothing to repeat"_qs};
        } else if (c == u'.') {
            ++m_pos;
            // Spelled out because PCRE2's own dot, with the line feed as its newline, would match
            // the other line breaks.
            out() += m_flags & Regex::DotAll ? u"[^]"_qs : CodeUnitSet::lineBreaks().inverted().toPattern();
        } else if (c == u'[') {
            characterClass();
        } else if (c == u'\\') {
            escape();
        } else {
            ++m_pos;
            character(c);
        }

        if (const qsizetype length = quantifierLength(); length > 0) {
            if (!repeatable)
                throw PatternError {u"nothing to repeat"_qs};
            const auto [least, most] = bounds(QStringView(m_in).sliced(m_pos, length));
            // Each pass of a loop forgets the groups that it leaves out; PCRE2 would remember those of the last pass.
            // In a look-behind the last pass is the leftmost.
            const bool captures = m_groupsSeen > groupsBefore;
            // In (?:(a)?b)* on "abb" the second pass leaves group 1 out, so it ends up empty,
            // where PCRE2 would keep "a". The inner "?" has set m_forgetful by the time the outer
            // "*" is read. The check comes before m_forgetful is set below, so a plain (a)* stays
            // with PCRE2.
            if (most > 1 && (m_forgetful || (m_lookBehinds > 0 && captures)))
                m_result.needsBackup = true;
            if (least == 0 && captures)
                m_forgetful = true;
            // Groups that can loop carry the callout inside, behind their "(", so that each pass
            // asks the clock; "a+" becomes "(?C1)a+".
            if (!group)
                out().insert(start, clock());
            // A look-ahead can't carry a quantifier in every engine, a group around it can.
            const QStringView atom = QStringView(out()).sliced(start);
            // (?=a)* becomes (?:(?=a))*. A literal parenthesis can't be mistaken for this, since
            // it is written with a backslash.
            if (atom.startsWith(u"(?=") || atom.startsWith(u"(?!")) {
                out().insert(start, u"(?:"_qs);
                out() += u')';
            }
            out() += QStringView(m_in).sliced(m_pos, length);
            m_pos += length;
            // Nothing but "?" is taken here, so the second "+" of "a++" fails as the start of the
            // next term instead of reaching PCRE2, which would read a possessive quantifier.
            if (takes(u"?"))
                out() += u'?';
        }
        m_forgetful = m_forgetful || forgetfulBefore;
    }

    // The length of a quantifier at this place, without a following "?"; 0 when there is none.
    qsizetype quantifierLength() const
    {
        const QChar c = peek();
        if (c == u'*' || c == u'+' || c == u'?')
            return 1;
        if (c != u'{' || !isDigit(peek(1)))
            return 0;
        // "{2,5}" gives 5 and "{2,}" gives 4, while "{,5}" and "{x}" give 0 and are read as plain
        // characters.
        int length = 1;
        while (isDigit(peek(length)))
            ++length;
        if (peek(length) == u',') {
            ++length;
            while (isDigit(peek(length)))
                ++length;
        }
        return peek(length) == u'}' ? length + 1 : 0;
    }

    static std::pair<double, double> bounds(QStringView quantifier)
    {
        // Doubles hold counts of any length without overflowing: "{3}" gives 3 and 3, "{2,}" gives
        // 2 and infinity, and "{5,2}" is an error. A count too large for PCRE2 makes its compiler
        // refuse the text, which leads to the backup engine.
        if (quantifier == u"?")
            return {0, 1};
        if (quantifier.size() == 1)
            return {quantifier == u"+" ? 1 : 0, qInf()};
        const QStringView inner = quantifier.sliced(1, quantifier.size() - 2);
        const qsizetype comma = inner.indexOf(u',');
        const double least = inner.first(comma < 0 ? inner.size() : comma).toDouble();
        const QStringView upper = comma < 0 ? QStringView() : inner.sliced(comma + 1);
        const double most = comma < 0 ? least : (upper.isEmpty() ? qInf() : upper.toDouble());
        if (most < least)
            throw PatternError {u"invalid repetition count"_qs};
        return {least, most};
    }

    // Whether the group can be repeated.
    bool parenthesis()
    {
        const int groupsBefore = m_groupsSeen;
        bool lookBehind = false;
        QString open;
        if (takes(u"(?:")) {
            open = u"(?:"_qs + clock();
        } else if (takes(u"(?=") || takes(u"(?!")) {
            open = u"(?"_qs + m_in[m_pos - 1];
        } else if (takes(u"(?<=") || takes(u"(?<!")) {
            // Look-behinds have to be tried before "(?<", which would take their "=" or "!" for
            // the start of a name.
            lookBehind = true;
            open = u"(?<"_qs + m_in[m_pos - 1];
        } else if (takes(u"(?<")) {
            // The name is dropped and the group written as a plain one, since references are
            // written by number.
            groupName();
            ++m_groupsSeen;
            open = u'(' + clock();
        } else if (peek(1) == u'?') {
            throw PatternError {u"invalid group"_qs};
        } else {
            ++m_pos;
            ++m_groupsSeen;
            open = u'(' + clock();
        }
        out() += open;
        m_lookBehinds += lookBehind;
        // Each parenthesis adds one entry, 0 if it captures nothing, so that removeLast takes away
        // its own.
        m_openGroups += m_groupsSeen > groupsBefore ? m_groupsSeen : 0;
        disjunction();
        m_openGroups.removeLast();
        m_lookBehinds -= lookBehind;
        if (!takes(u")"))
            throw PatternError {u"expecting ')'"_qs};
        out() += u')';
        return !lookBehind;
    }

    void lineEdge(bool start)
    {
        // The double negation, no character before that isn't a line break, also holds at the
        // start of the subject, where there is no character at all. With m_nativeEdges the plain
        // signs do, as the program is then compiled with PCRE2_MULTILINE.
        if (m_flags & Regex::Multiline && !m_nativeEdges)
            out() += (start ? u"(?<!"_qs : u"(?!"_qs) + CodeUnitSet::lineBreaks().inverted().toPattern() + u')';
        else
            out() += start ? u'^' : u'$';
    }

    void character(QChar c)
    {
        // PCRE2 gets no option for ignoring case, so this set of variants is what gives the flag
        // its effect there.
        if (m_flags & Regex::IgnoreCase) {
            if (const QString same = caseVariants(c.unicode()); !same.isEmpty()) {
                CodeUnitSet set;
                for (const QChar unit : same)
                    set.add(unit.unicode(), unit.unicode());
                out() += set.toPattern();
                return;
            }
        }
        if (c.unicode() < 0x20)
            out() += u"\\u%1"_qs.arg(c.unicode(), 4, 16, QChar(u'0'));
        else if (c.unicode() < 128 && !isLetter(c) && !isDigit(c) && c != u' ' && c != u'_')
            out() += u'\\' + QString(c);
        else
            out() += c;
    }

    void escape()
    {
        // Without named groups \k is a plain "k", which classAtom gives below.
        if (peek(1) == u'k' && !m_result.groupNames.isEmpty()) {
            m_pos += 2;
            const int group = takes(u"<") ? m_result.groupNames.value(groupName(), -1) : -1;
            if (group < 0)
                throw PatternError {u"group name not defined"_qs};
            reference(group);
            return;
        }
        if (peek(1) >= u'1' && peek(1) <= u'9') {
            int length = 1;
            while (isDigit(peek(length + 1)))
                ++length;
            // A number above the group count isn't a reference. With one group, \12 goes on to
            // classAtom and becomes the octal 012, a line feed, and \8 becomes "8". The double
            // keeps a long row of digits from overflowing.
            const double number = QStringView(m_in).sliced(m_pos + 1, length).toDouble();
            if (number <= m_result.groupCount) {
                m_pos += length + 1;
                reference(int(number));
                return;
            }
        }
        CodeUnitSet set;
        if (const std::optional<QChar> c = classAtom(set, false))
            character(*c);
        else
            out() += set.toPattern();
    }

    void reference(int group)
    {
        // Look-behinds are matched backwards, so a reference there may stand before its group.
        // PCRE2 ignores the case of a reference only in ASCII, and takes one inside its own group for the last pass.
        if (m_lookBehinds > 0 || m_flags & Regex::IgnoreCase || m_openGroups.contains(group))
            m_result.needsBackup = true;
        // The group around it keeps a following digit apart: \1 before a literal "0" must not
        // become \10.
        out() += (m_pcre ? u"(?:\\g{%1})"_qs : u"(?:\\%1)"_qs).arg(group);
    }

    void characterClass()
    {
        ++m_pos;
        const bool inverted = takes(u"^");
        CodeUnitSet set;
        // "[]" ends at once with an empty set and "[^]" with its inverse, so a "]" right after the
        // opening isn't a literal.
        while (peek() != u']' || atEnd()) {
            if (atEnd())
                throw PatternError {u"unterminated character class"_qs};
            const std::optional<QChar> from = classAtom(set, true);
            if (!from)
                continue;
            if (peek() == u'-' && !atEnd(1) && peek(1) != u']') {
                const qsizetype dash = m_pos++;
                // A set of its own, so that \d in "[a-\d]" leaves no trace when the position goes
                // back to the dash, which the next round reads as a character.
                CodeUnitSet other;
                if (const std::optional<QChar> to = classAtom(other, true)) {
                    if (*to < *from)
                        throw PatternError {u"invalid class range"_qs};
                    set.add(from->unicode(), to->unicode());
                    continue;
                }
                m_pos = dash; // "a-\d" is three things
            }
            set.add(from->unicode(), from->unicode());
        }
        ++m_pos;
        // Has to come before inverting: [^a] must leave out "A" as well, while widening the
        // inverted set would bring "a" back in through "A".
        if (m_flags & Regex::IgnoreCase)
            set = set.ignoringCase();
        out() += (inverted ? set.inverted() : set).toPattern();
    }

    // One character, or none for an escape such as \d, which is added to the set.
    std::optional<QChar> classAtom(CodeUnitSet& set, bool inClass)
    {
        const QChar c = m_in[m_pos++];
        if (c != u'\\')
            return c;
        if (atEnd())
            throw PatternError {u"\\ at the end of the pattern"_qs};
        const QChar escaped = m_in[m_pos++];
        switch (escaped.unicode()) {
        case 'd':
            return addTo(set, CodeUnitSet::digits());
        case 'D':
            return addTo(set, CodeUnitSet::digits().inverted());
        case 's':
            return addTo(set, CodeUnitSet::spaces());
        case 'S':
            return addTo(set, CodeUnitSet::spaces().inverted());
        case 'w':
            return addTo(set, CodeUnitSet::wordCharacters());
        case 'W':
            return addTo(set, CodeUnitSet::wordCharacters().inverted());
        // Reached from classes alone, as term takes \b outside of them for a word boundary.
        case 'b':
            return u'\b';
        case 'f':
            return u'\f';
        case 'n':
            return u'\n';
        case 'r':
            return u'\r';
        case 't':
            return u'\t';
        case 'v':
            return u'\v';
        case 'c':
            // \cJ gives 0x4a & 0x1f = 10, a line feed.
            if (isLetter(peek()) || (inClass && (isDigit(peek()) || peek() == u'_')))
                return QChar(m_in[m_pos++].unicode() & 0x1f);
            --m_pos; // a backslash, then "c"
            return u'\\';
        case 'x':
        case 'u': {
            const int length = escaped == u'x' ? 2 : 4;
            const std::optional<uint> unit = hexDigits(0, length);
            // With too few digits the escape stands for its letter, so \x4 matches "x4".
            if (!unit)
                return escaped;
            m_pos += length;
            return QChar(ushort(*unit));
        }
        default:
            return isOctal(escaped) ? octal(escaped) : escaped;
        }
    }

    static std::optional<QChar> addTo(CodeUnitSet& set, const CodeUnitSet& other)
    {
        // Returning no character tells the caller that the set already has everything.
        set.add(other);
        return {};
    }

    QChar octal(QChar first)
    {
        // The value stays within a byte: \377 gives 255, while \400 takes two digits, \40 for a
        // space, and leaves "0" as the next character.
        uint value = first.unicode() - '0';
        for (int more = first <= u'3' ? 2 : 1; more > 0 && isOctal(peek()); --more)
            value = value * 8 + m_in[m_pos++].unicode() - '0';
        return QChar(ushort(value));
    }

    // A reference, so the pattern has to outlive the Rewriter.
    const QString& m_in;
    const Regex::Flags m_flags;
    const bool m_pcre;
    const bool m_nativeEdges;
    RegexPattern m_result;
    qsizetype m_pos = 0;
    int m_depth = 0;
    int m_lookBehinds = 0;
    int m_groupsSeen = 0;
    QList<int> m_openGroups; // around this place; 0 for what captures nothing
    bool m_forgetful = false; // a group in this term may be left out
};

}

RegexPattern RegexPattern::rewrite(const QString& pattern, Regex::Flags flags, Engine engine)
{
    return Rewriter(pattern, flags, engine).run();
}

}
