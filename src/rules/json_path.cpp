/*
 * Runs a parsed JSONPath on a JSON value. The search goes segment by segment: it starts with one
 * value, and each segment replaces the current matches by those among their children or, if deep,
 * among everything beneath. Conditions start such a search themselves, from the tested item or
 * from the root. Matches are pointers into the page and hold only as long as it lives unchanged;
 * RuleLimits is told of the work on the way.
 */
#include "rules/json_path.h"

#include "rules/json_path_parser.h"
#include "rules/rule_limits.h"
#include "rules/rule_memo.h"

namespace reader {

namespace {

using Matches = JsonPath::Matches;
using Filter = JsonPath::Filter;
using Operand = JsonPath::Operand;
using Slice = JsonPath::Slice;

// Among 5 items `[-2:]` covers 3 and 4, `[1:9:2]` covers 1 and 3, and `[::-1]` covers all. A step
// of 0 fits nothing, and the test of the step's sign comes before the division by it.
bool isInSlice(const Slice& slice, qint64 index, qint64 size)
{
    const auto resolved = [size](qint64 place) { return place < 0 ? place + size : place; };
    if (slice.step > 0) {
        const qint64 start = std::max<qint64>(resolved(slice.start.value_or(0)), 0);
        const qint64 end = slice.end ? resolved(*slice.end) : size;
        return index >= start && index < end && (index - start) % slice.step == 0;
    }
    // Backwards the range begins at the last item unless told otherwise, and -1 for a missing end
    // lets it include item 0.
    const qint64 start = slice.start ? std::min(resolved(*slice.start), size - 1) : size - 1;
    const qint64 end = slice.end ? resolved(*slice.end) : -1;
    return slice.step < 0 && index <= start && index > end && (start - index) % slice.step == 0;
}

class Search {
public:
    explicit Search(const Json& root) : m_root(root) { }

    Matches follow(const JsonPath::Segments& path, const Json& from) const
    {
        // An empty path gives the starting value itself. Values are not made unique: `$..a..b`
        // lists a `b` beneath two nested `a` twice.
        Matches current = {&from};
        for (const auto& segment : path) {
            Matches next;
            for (const Json* value : current)
                segment.isDeep ? addDeep(*value, segment, next) : addChildren(*value, segment, next);
            RuleLimits::foundNodes(next.size());
            current = std::move(next);
        }
        return current;
    }

private:
    void addChildren(const Json& parent, const JsonPath::Segment& segment, Matches& result) const
    {
        if (segment.selectors.size() == 1) {
            const auto& only = segment.selectors.front();
            if (const auto* name = std::get_if<std::string>(&only)) {
                // A single name is looked up without visiting the children, yet the parent's full
                // size is counted as work.
                RuleLimits::step(parent.size());
                if (parent.is_object()) {
                    if (const auto found = parent.find(*name); found != parent.end())
                        result.push_back(&*found);
                }
                return;
            }
            // Only a negative slice that stands alone gives its items backwards; with other
            // selectors or in a deep segment they come in document order.
            if (const auto* slice = std::get_if<Slice>(&only); slice && slice->step < 0 && parent.is_array()) {
                for (qint64 i = qint64(parent.size()) - 1; i >= 0; --i) {
                    if (isInSlice(*slice, i, qint64(parent.size())))
                        result.push_back(&parent[size_t(i)]);
                }
                return;
            }
        }
        forEachChild(parent, [&](const Json& child, const std::string* name, qint64 index) {
            if (isSelected(segment, parent, child, name, index))
                result.push_back(&child);
        });
    }

    void addDeep(const Json& parent, const JsonPath::Segment& segment, Matches& result) const
    {
        // Told at each level, since a deep search can collect much before follow counts its
        // matches.
        RuleLimits::foundNodes(result.size());
        forEachChild(parent, [&](const Json& child, const std::string* name, qint64 index) {
            if (isSelected(segment, parent, child, name, index))
                result.push_back(&child);
            addDeep(child, segment, result);
        });
    }

    template <typename Visit> static void forEachChild(const Json& parent, Visit visit)
    {
        if (parent.is_array()) {
            for (size_t i = 0; i < parent.size(); ++i)
                visit(parent[i], nullptr, qint64(i));
        } else if (parent.is_object()) {
            for (auto entry = parent.begin(); entry != parent.end(); ++entry)
                visit(*entry, &entry.key(), -1);
        }
    }

    // `name` is null for the items of a list.
    bool isSelected(
        const JsonPath::Segment& segment, const Json& parent, const Json& child, const std::string* name, qint64 index) const
    {
        RuleLimits::step();
        // Members of an object carry the index -1, which `[-3]` would reach in an object of size
        // 2; so the tests for places demand a missing name.
        const qint64 size = qint64(parent.size());
        for (const auto& selector : segment.selectors) {
            // Stays true for Any, which none of the tests below names. One fit is enough, so
            // `[2,0]` gives item 0, then item 2, and `[0,0]` gives its item once.
            bool matches = true;
            if (const auto* wantedName = std::get_if<std::string>(&selector))
                matches = name && *name == *wantedName;
            else if (const auto* place = std::get_if<qint64>(&selector))
                matches = !name && index == (*place < 0 ? *place + size : *place);
            else if (const auto* slice = std::get_if<Slice>(&selector))
                matches = !name && isInSlice(*slice, index, size);
            else if (const auto* filter = std::get_if<std::shared_ptr<const Filter>>(&selector))
                matches = fulfils(child, **filter);
            if (matches)
                return true;
        }
        return false;
    }

    bool fulfils(const Json& item, const Filter& filter) const
    {
        const auto holds = [&](const Filter& condition) { return fulfils(item, condition); };
        switch (filter.kind) {
        case Filter::Exists:
            // A pointer, so a value that is null in the page still exists.
            return valueOf(filter.operands[0], item);
        case Filter::Not:
            return !holds(filter.conditions[0]);
        case Filter::And:
            return std::all_of(filter.conditions.begin(), filter.conditions.end(), holds);
        case Filter::Or:
            return std::any_of(filter.conditions.begin(), filter.conditions.end(), holds);
        default:
            return compares(filter.kind, valueOf(filter.operands[0], item), valueOf(filter.operands[1], item));
        }
    }

    // Null when there is no such value.
    const Json* valueOf(const Operand& operand, const Json& item) const
    {
        if (operand.kind == Operand::Value)
            return &operand.value;
        // Only the first match counts. The list is local, but its pointers lead into the page.
        const Matches found = follow(operand.path, operand.kind == Operand::Item ? item : m_root);
        return found.empty() ? nullptr : found.front();
    }

    static bool compares(Filter::Kind kind, const Json* left, const Json* right)
    {
        // Each value may be the whole page.
        if (left && right && left->is_structured() && right->is_structured())
            RuleLimits::check();
        // Two missing values are equal, one missing value equals nothing. So `@.a == null` holds
        // only where `a` is there and null.
        const bool isEqual = left && right ? *left == *right : left == right;
        // Numbers compare with numbers and strings with strings; `1 < "2"` is false.
        const bool isOrdered
            = left && right && ((left->is_number() && right->is_number()) || (left->is_string() && right->is_string()));
        switch (kind) {
        case Filter::Equal:
            return isEqual;
        case Filter::Unequal:
            return !isEqual;
        case Filter::Less:
            return isOrdered && *left < *right;
        case Filter::LessOrEqual:
            return isEqual || (isOrdered && *left < *right);
        case Filter::Greater:
            return isOrdered && *right < *left;
        default:
            return isEqual || (isOrdered && *right < *left);
        }
    }

    const Json& m_root;
};

}

JsonPath::JsonPath(const QString& text) : m_segments(JsonPathParser(text).parse()) { }

std::shared_ptr<const JsonPath> JsonPath::of(const QString& text)
{
    thread_local RuleMemo<std::shared_ptr<const JsonPath>> memo;
    return memo.get(text, [&text] { return std::make_shared<const JsonPath>(text); });
}

bool JsonPath::isSingular() const
{
    // `$` has no segments and passes. A slice fails even if it covers one item, as `[0:1]` does.
    return std::ranges::all_of(m_segments, [](const Segment& segment) {
        const auto isPlace = [](const Selector& selector) {
            return std::holds_alternative<std::string>(selector) || std::holds_alternative<qint64>(selector);
        };
        return !segment.isDeep && segment.selectors.size() == 1 && isPlace(segment.selectors.front());
    });
}

JsonPath::Matches JsonPath::select(const Json& root) const { return Search(root).follow(m_segments, root); }

}
