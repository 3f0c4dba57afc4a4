// A set of UTF-16 units: what a character class of a pattern matches.
#pragma once

#include <QString>

#include <utility>
#include <vector>

namespace reader {

class CodeUnitSet {
public:
    using Range = std::pair<uint, uint>; // both ends included

    CodeUnitSet() = default;
    CodeUnitSet(std::initializer_list<Range> ranges) : m_ranges(ranges) { }

    static const CodeUnitSet& digits();
    static const CodeUnitSet& wordCharacters();
    static const CodeUnitSet& spaces();
    static const CodeUnitSet& lineBreaks();

    void add(uint from, uint to);
    void add(const CodeUnitSet& other);
    bool contains(uint unit) const;
    CodeUnitSet inverted() const;
    // This set, with every unit that a pattern which ignores case takes for one of its own.
    CodeUnitSet ignoringCase() const;

    // As a character class in a pattern.
    QString toPattern() const;

private:
    std::vector<Range> m_ranges; // in order, neither overlapping nor adjacent
};

// The units that count as the same when case is ignored, the given one included; empty when it stands alone.
QString caseVariants(char16_t unit);

}
