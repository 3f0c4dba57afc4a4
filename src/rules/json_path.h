// A compiled JSONPath expression.
#pragma once

#include "base/json.h"

#include <QString>

#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace reader {

class JsonPath {
public:
    using Matches = std::vector<const Json*>;

    // Throws an Error that says where the text is no JSONPath.
    explicit JsonPath(const QString& text);
    // Compiled once for each thread.
    static std::shared_ptr<const JsonPath> of(const QString& text);

    // Whether it leads to one value at most.
    bool isSingular() const;
    // The matches in document order; a slice with a negative step gives its items backwards.
    Matches select(const Json& root) const;

    struct Slice {
        std::optional<qint64> start;
        std::optional<qint64> end;
        qint64 step = 1;
    };
    struct Filter;
    struct Any { };
    // A name, a place in a list, a stretch of one, a condition, or everything.
    using Selector = std::variant<std::string, qint64, Slice, std::shared_ptr<const Filter>, Any>;

    struct Segment {
        // Looks at everything beneath, not just at the children.
        bool isDeep = false;
        std::vector<Selector> selectors;
    };
    using Segments = std::vector<Segment>;

    // What a condition compares: a value, or the first match from the tested item ("@") or from the root ("$").
    struct Operand {
        enum Kind { Value, Item, Root } kind = Value;
        Json value = nullptr;
        Segments path = {};
    };
    struct Filter {
        enum Kind { Exists, Not, And, Or, Equal, Unequal, Less, LessOrEqual, Greater, GreaterOrEqual } kind = Exists;
        std::vector<Operand> operands = {};
        std::vector<Filter> conditions = {};
    };

private:
    Segments m_segments;
};

}
