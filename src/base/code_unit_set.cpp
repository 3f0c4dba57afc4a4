/*
 * Holds sets of UTF-16 code units as ranges and writes them as character classes for PCRE2. `add`
 * keeps the ranges sorted and apart, and both `inverted` and `toPattern` rely on that. Case is
 * ignored by way of a table that is filled from ICU's data on first use and only read afterwards.
 */
#include "base/code_unit_set.h"

#include <QHash>

#include <algorithm>

#include <unicode/uset.h>
#include <unicode/ustring.h>

namespace reader {

namespace {

constexpr uint kLast = 0xffff;

// Patterns compare by upper case, but only where that is a single unit, and never fold into ASCII from outside it:
// the long s is no "s".
struct CaseTable {
    QHash<char16_t, char16_t> upper; // only those that differ
    QHash<char16_t, QString> variants; // by their common upper case

    CaseTable()
    {
        UErrorCode error = U_ZERO_ERROR;
        USet* changing = uset_openPattern(u"[:Changes_When_Uppercased:]", -1, &error);
        for (int i = 0; i < uset_getItemCount(changing); ++i) {
            UChar32 from = 0, to = 0;
            // Zero means a range of characters; anything else is a string or an error, and ends
            // the walk.
            if (uset_getItem(changing, i, &from, &to, nullptr, 0, &error) != 0)
                break;
            // ICU's ranges go beyond 0xffff, where a character no longer fits in one unit.
            for (UChar32 unit = from; unit <= std::min<UChar32>(to, kLast); ++unit)
                addUnit(char16_t(unit));
        }
        uset_close(changing);
    }

    // Groups units by upper case: "a" goes under "A", which gives "Aa". The micro sign and the
    // Greek mu share one capital and so end up in one group. "ß" is skipped, because its upper
    // case "SS" has two units.
    void addUnit(char16_t unit)
    {
        char16_t result[8];
        UErrorCode error = U_ZERO_ERROR;
        // The empty locale keeps the result the same in every language; Turkish rules would give
        // "i" another capital.
        const int length = u_strToUpper(result, 8, &unit, 1, "", &error);
        if (U_FAILURE(error) || length != 1 || (unit >= 128 && result[0] < 128))
            return;
        upper[unit] = result[0];
        QString& same = variants[result[0]];
        if (same.isEmpty())
            same += QChar(result[0]);
        same += QChar(unit);
    }
};

const CaseTable& caseTable()
{
    static const CaseTable table;
    return table;
}

QString escapedUnit(uint unit) { return u"\\u%1"_qs.arg(unit, 4, 16, QChar(u'0')); }

}

// "a" leads to "A" and its group "Aa"; "A" has no entry in `upper`, stands for itself and finds
// the same group. Units without case, such as "1", give an empty string.
QString caseVariants(char16_t unit)
{
    const CaseTable& table = caseTable();
    return table.variants.value(table.upper.value(unit, unit));
}

const CodeUnitSet& CodeUnitSet::digits()
{
    static const CodeUnitSet set {{'0', '9'}};
    return set;
}

const CodeUnitSet& CodeUnitSet::wordCharacters()
{
    static const CodeUnitSet set {{'0', '9'}, {'A', 'Z'}, {'_', '_'}, {'a', 'z'}};
    return set;
}

const CodeUnitSet& CodeUnitSet::spaces()
{
    static const CodeUnitSet set {{0x09, 0x0d}, {0x20, 0x20}, {0xa0, 0xa0}, {0x1680, 0x1680}, {0x2000, 0x200a}, {0x2028, 0x2029},
        {0x202f, 0x202f}, {0x205f, 0x205f}, {0x3000, 0x3000}, {0xfeff, 0xfeff}};
    return set;
}

const CodeUnitSet& CodeUnitSet::lineBreaks()
{
    static const CodeUnitSet set {{'\n', '\n'}, {'\r', '\r'}, {0x2028, 0x2029}};
    return set;
}

// Expects `from` <= `to`. Ranges that overlap or touch the new one melt into it: with 0-9 and
// 20-30 in the set, adding 10-15 takes in 0-9 and leaves 0-15 and 20-30.
void CodeUnitSet::add(uint from, uint to)
{
    auto first = std::ranges::find_if(m_ranges, [from](const Range& range) { return range.second + 1 >= from; });
    auto last = first;
    for (; last != m_ranges.end() && last->first <= to + 1; ++last) {
        from = std::min(from, last->first);
        to = std::max(to, last->second);
    }
    // `erase` gives the place behind what was removed, so inserting there keeps the order.
    m_ranges.insert(m_ranges.erase(first, last), {from, to});
}

void CodeUnitSet::add(const CodeUnitSet& other)
{
    for (const auto& [from, to] : other.m_ranges)
        add(from, to);
}

bool CodeUnitSet::contains(uint unit) const
{
    return std::ranges::any_of(m_ranges, [unit](const Range& range) { return range.first <= unit && unit <= range.second; });
}

// Collects the gaps between the ranges: 0x30-0x39 gives 0-0x2f and 0x3a-0xffff, and an empty set
// gives all units.
CodeUnitSet CodeUnitSet::inverted() const
{
    CodeUnitSet result;
    uint next = 0;
    for (const auto& [from, to] : m_ranges) {
        // A range that starts at 0 has no gap before it, and `from - 1` would wrap around.
        if (from > next)
            result.m_ranges.push_back({next, from - 1});
        next = to + 1;
    }
    if (next <= kLast)
        result.m_ranges.push_back({next, kLast});
    return result;
}

CodeUnitSet CodeUnitSet::ignoringCase() const
{
    CodeUnitSet result = *this;
    for (const QString& same : caseTable().variants) {
        // Asks the original set, not the growing result. One member is enough to bring in its
        // whole group.
        if (std::ranges::any_of(same, [this](QChar unit) { return contains(unit.unicode()); })) {
            for (const QChar unit : same)
                result.add(unit.unicode(), unit.unicode());
        }
    }
    return result;
}

QString CodeUnitSet::toPattern() const
{
    if (m_ranges.empty())
        return u"(?:[])"_qs; // PCRE2 drops a quantifier right behind "[]"
    // Sets that reach the last unit are shorter the other way round, and faster to match.
    const bool inverse = m_ranges.back().second == kLast;
    QString text = inverse ? u"[^"_qs : u"["_qs;
    for (const auto& [from, to] : inverse ? inverted().m_ranges : m_ranges) {
        text += escapedUnit(from);
        if (to > from)
            text += u'-' + escapedUnit(to);
    }
    return text + u']';
}

}
