/*
 * Writes a formula of MathML as plain text: fractions with a slash, scripts as small characters or
 * behind "^" and "_", accents as characters that join a letter. The reader goes down the tree, and
 * each form builds its string from the strings of its parts, adding brackets where the flat text
 * would otherwise be read differently. Words and fractions carry an invisible gap mark at their
 * edges, since only their later neighbours tell whether a blank is needed. The last step turns
 * these marks into blanks or drops them, so they must not get out by another way.
 */
#include "books/epub/math_text.h"

#include "base/regex.h"
#include "books/shifted_text.h"

#include <QHash>
#include <QSet>

namespace reader {

namespace {

// Around words such as "sin": a blank where letters or digits follow.
constexpr QChar kGap = u'\x1F';
// Deeper ones are made to fill the stack.
constexpr int kDeepest = 200;

QString nameOf(const HtmlNode& node) { return node.tag().section(u':', -1); }

// For comparing or shifting a text: a gap mark inside would keep it from matching.
QString withoutGaps(QString text) { return text.remove(kGap); }

bool isToken(const HtmlNode& node)
{
    static const QSet<QString> tokens {"mi", "mn", "mo", "mtext", "ms"};
    return tokens.contains(nameOf(node));
}

// A number or a name with what hangs on it, or what has brackets of its own.
bool isSingle(const QString& text)
{
    // "12.5", "x²", "|x|" and a word between gap marks are single; "2x" and "ab" are not. Brackets
    // within brackets don't match either, so "((a)+b)" gets one more pair, which is harmless to
    // its meaning.
    static const Regex single(u"^√*(?:[\\d.,]+|\\p{L}|\x1F\\p{L}+\x1F?|[(\\[|][^()\\[\\]|]*[)\\]|])"
                              "[\\u0300-\\u036F\\u20D0-\\u20FF′″°!²³¹\\u2070-\\u209C\\u1D62-\\u1D6A\\u2C7C\x1F]*$"_qs,
        Regex::Unicode);
    // Empty text counts as single, or a missing part would show as "()".
    return text.isEmpty() || single.hasMatch(text);
}

QString bracketed(const QString& text) { return isSingle(text) ? text : u'(' + text + u')'; }

// Above a line products need no brackets.
bool isSum(const QString& text)
{
    // Signs within brackets don't count: "(a+b)" is no sum, "(a+b)−c" is one.
    int depth = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        depth += u"([{"_qs.contains(text[i]);
        depth -= u")]}"_qs.contains(text[i]);
        // The first character is passed over, so a sign in front as in "−x" makes no sum.
        if (i > 0 && depth == 0 && u"+-−±∓=<>≤≥/,\n "_qs.contains(text[i]))
            return true;
    }
    return false;
}

QString script(const QString& text, Shift shift)
{
    static const QString raised = u"′″‴'*∗†‡°"_qs;
    const QString plain = withoutGaps(text);
    if (plain.isEmpty())
        return {};
    // Degrees are often written as a raised ring operator: "90" with "∘" becomes "90°".
    if (shift == Shift::up && plain == u"∘")
        return u"°"_qs;
    // These signs stand high by themselves, so "f" with "′" becomes "f′" and not "f^′".
    if (shift == Shift::up && std::all_of(plain.begin(), plain.end(), [](QChar unit) { return raised.contains(unit); }))
        return plain;
    // Empty when the text has no small form as a whole; then a raised "2x" would be written
    // "^(2x)".
    const QString small = shifted(plain, shift);
    // What follows doesn't belong to it: "e^x y".
    return small.isEmpty() ? (shift == Shift::up ? u'^' : u'_') + bracketed(plain) + kGap : small;
}

// Marks above and below letters, as characters that join the one before them.
QString accentOf(const QString& mark, Shift shift)
{
    static const QHash<QString, QString> above {{"¯", "\u0305"}, {"‾", "\u0305"}, {"_", "\u0305"}, {"^", "\u0302"},
        {"ˆ", "\u0302"}, {"~", "\u0303"}, {"˜", "\u0303"}, {"→", "\u20D7"}, {"⃗", "\u20D7"}, {"˙", "\u0307"}, {".", "\u0307"},
        {"¨", "\u0308"}, {"ˇ", "\u030C"}, {"´", "\u0301"}, {"`", "\u0300"}, {"˘", "\u0306"}};
    static const QHash<QString, QString> below {{"_", "\u0332"}, {"¯", "\u0332"}, {"‾", "\u0332"}};
    // Empty for a mark that isn't listed, which tells the caller to treat it as a limit.
    return (shift == Shift::up ? above : below).value(withoutGaps(mark));
}

class MathReader {
public:
    QString read(const HtmlNode& node)
    {
        // Parts are read through this method at each level, so the depth counts the whole nesting.
        // Below the limit the plain text is kept, without its structure.
        if (m_depth >= kDeepest)
            return node.text().simplified();
        ++m_depth;
        const QString text = textOf(node);
        --m_depth;
        return text;
    }

private:
    QString textOf(const HtmlNode& node)
    {
        const QString name = nameOf(node);
        const QList<HtmlNode> parts = node.children();
        if (isToken(node))
            return ofToken(node.text());
        if (name == u"mfrac")
            return ofFraction(parts, node.attribute(u"linethickness"_qs));
        if (name == u"msqrt")
            return u'√' + bracketed(ofAll(parts));
        if (name == u"mroot")
            return ofRoot(at(parts, 0), at(parts, 1));
        if (name == u"msup" || name == u"msub" || name == u"msubsup")
            return withScripts(parts, name == u"msup" ? QString() : at(parts, 1), name == u"msub" ? QString() : at(parts, -1));
        if (name == u"mover" || name == u"munder" || name == u"munderover")
            return withLimits(parts, name == u"mover" ? QString() : at(parts, 1), name == u"munder" ? QString() : at(parts, -1));
        if (name == u"mmultiscripts")
            return withManyScripts(parts);
        if (name == u"mfenced")
            return ofFence(node, parts);
        if (name == u"mtable")
            return ofRows(parts);
        // The other forms say the same once more.
        if (name == u"semantics" || name == u"maction")
            return at(parts, 0);
        if (name == u"mspace")
            return kGap;
        // Other elements, such as "mrow" or the "math" element itself, are only containers and
        // show their parts one after another.
        return name == u"mphantom" || name.startsWith(u"annotation") ? QString() : ofAll(parts);
    }

    // A negative place counts from the end: -1 is the upper script of "msup" as well as of
    // "msubsup". A part that isn't there gives empty text.
    QString at(const QList<HtmlNode>& parts, qsizetype place)
    {
        const qsizetype index = place < 0 ? parts.size() + place : place;
        return index < parts.size() && index >= 0 ? read(parts[index]) : QString();
    }

    QString ofAll(const QList<HtmlNode>& parts)
    {
        QString text;
        for (const HtmlNode& part : parts)
            text += read(part);
        return text;
    }

    static QString ofToken(const QString& text)
    {
        QString plain;
        for (const QChar unit : text.simplified()) {
            // The application of a function is heard as a pause, the other signs that nobody sees not at all.
            if (unit == u'\u2061')
                plain += kGap;
            else if (unit < u'\u2062' || unit > u'\u2064')
                plain += unit;
        }
        // "sin" gets gaps, "x" none. A letter stored as a surrogate pair has two units as well,
        // but is no word.
        const bool isWord = plain.size() > 1 && plain.front().isLetter() && !plain.front().isSurrogate();
        return isWord ? kGap + plain + kGap : plain;
    }

    // "a+b" above "2x" becomes "(a+b)/(2x)". A product needs brackets only below, where "1/2x"
    // could be taken for half of x.
    QString ofFraction(const QList<HtmlNode>& parts, const QString& line)
    {
        const QString above = at(parts, 0), below = at(parts, 1);
        // Matches "0", "0pt" and "0.0em", but not "0.5pt", which still draws a line.
        static const Regex none(u"^\\s*0(?:\\.0*)?\\D*$"_qs);
        // Two numbers above one another, as in a matrix.
        if (none.hasMatch(line))
            return above + u"; "_qs + below;
        // "2 1/2" is no "21/2", and "1/2 x" no "1/2x".
        return kGap + (isSum(above) ? u'(' + above + u')' : above) + u'/' + bracketed(below) + kGap;
    }

    // A square root shows no index. An index without small characters turns the root into a power:
    // "x^(1/(2k))" for the index "2k", if that has none.
    static QString ofRoot(const QString& radicand, const QString& index)
    {
        const QString small = shifted(withoutGaps(index), Shift::up);
        if (small.isEmpty())
            return bracketed(radicand) + u"^(1/"_qs + bracketed(index) + u')';
        return (small == u"²" ? QString() : small) + u'√' + bracketed(radicand);
    }

    // What scripts hang on, without the gap behind it: "sin²".
    QString baseOf(const QList<HtmlNode>& parts)
    {
        QString base = at(parts, 0);
        // A token stays as it is, even a word; a group such as "a+b" needs brackets, or the script
        // would seem to belong to "b" alone.
        if (!parts.isEmpty() && !isToken(parts.first()))
            base = bracketed(base);
        while (base.endsWith(kGap))
            base.chop(1);
        return base;
    }

    // A word lost its gap before the scripts and gets it back behind them, so that "sin²" and "x"
    // become "sin² x".
    static QString afterScripts(const QString& base) { return base.startsWith(kGap) ? QString(kGap) : QString(); }

    QString withScripts(const QList<HtmlNode>& parts, const QString& below, const QString& above)
    {
        const QString base = baseOf(parts);
        return base + script(below, Shift::down) + script(above, Shift::up) + afterScripts(base);
    }

    QString withLimits(const QList<HtmlNode>& parts, const QString& below, const QString& above)
    {
        static const QSet<QString> braces {"⏞", "⏟", "︷", "︸"};
        const QString accent = accentOf(above, Shift::up) + accentOf(below, Shift::down);
        const QString base = at(parts, 0);
        // A brace alone is dropped and leaves its base. Other limits, as those of a sum, are
        // written as scripts.
        if (accent.isEmpty())
            return braces.contains(above + below) ? base : withScripts(parts, below, above) + kGap;
        // Each letter of "AB" has its part of the line.
        QString marked;
        for (const QChar unit : base) {
            marked += unit;
            // The joining mark has to follow a whole character: between the halves of a surrogate
            // pair it would break it.
            if (!unit.isHighSurrogate() && unit != kGap)
                marked += accent;
        }
        return marked;
    }

    QString withManyScripts(const QList<HtmlNode>& parts)
    {
        QString before, after;
        bool isBefore = false;
        // The first part is the base. An empty element holds the place of a script that is
        // missing, so the pairs stay in step.
        for (qsizetype i = 1; i < parts.size(); ++i) {
            if (nameOf(parts[i]) == u"mprescripts") {
                isBefore = true;
                continue;
            }
            // In pairs, the lower one first.
            (isBefore ? before : after) += script(at(parts, i), Shift::down) + script(at(parts, i + 1), Shift::up);
            // Together with the loop's own step this passes a pair, while "mprescripts" above
            // passes only itself.
            ++i;
        }
        return before + baseOf(parts) + after;
    }

    QString ofFence(const HtmlNode& fence, const QList<HtmlNode>& parts)
    {
        // An attribute that is there but empty means no mark at all; only a missing one gives the
        // usual.
        const auto mark = [&](const QString& name, const QString& usual) {
            return fence.hasAttribute(name) ? fence.attribute(name).simplified() : usual;
        };
        const QString separators = mark(u"separators"_qs, u","_qs).remove(u' ');
        QString text = mark(u"open"_qs, u"("_qs);
        for (qsizetype i = 0; i < parts.size(); ++i) {
            // The last separator is repeated when there are too few: four parts with ";," become
            // "(a;b,c,d)".
            if (i > 0 && !separators.isEmpty())
                text += separators[std::min(i, separators.size()) - 1];
            text += read(parts[i]);
        }
        return text + mark(u"close"_qs, u")"_qs);
    }

    QString ofRows(const QList<HtmlNode>& rows)
    {
        QStringList lines;
        for (const HtmlNode& row : rows) {
            QStringList cells;
            for (const HtmlNode& cell : row.children())
                cells += read(cell);
            // Empty cells would leave double blanks; without them the columns no longer line up.
            cells.removeAll(QString());
            lines += cells.join(u' ');
        }
        return lines.join(u'\n');
    }

    int m_depth = 0;
};

}

QString mathText(const HtmlNode& math)
{
    QString text;
    bool isGap = false;
    for (const QChar unit : MathReader().read(math)) {
        if (unit == kGap) {
            isGap = true;
            continue;
        }
        const auto isWritten
            = [](QChar each) { return each.isLetterOrNumber() || each.isSurrogate() || u"√∑∏∫"_qs.contains(each); };
        // A gap shows only between things that would run together: "sin" and "x" become "sin x",
        // while "sin(x)" and "1/2+3" get no blank. Several gaps in a row count as one, and those
        // at either end vanish.
        if (isGap && !text.isEmpty() && (isWritten(text.back()) || text.endsWith(u')')) && isWritten(unit))
            text += u' ';
        isGap = false;
        text += unit;
    }
    // The book's own description stands in when nothing in the formula gives text.
    return text.isEmpty() ? math.attribute(u"alttext"_qs) : text;
}

}
