// Which key of a JSON object holds which rule of a group.
#pragma once

#include "model/record_reader.h"

#include <cstddef>

namespace reader {

template <typename Group> struct RuleKey {
    const char* key;
    QString Group::* rule;
    // Takes a value that is no text as the text that JSON writes.
    bool takesAnything = false;
};

template <typename Group, std::size_t N> Group readRules(RecordReader& in, const RuleKey<Group> (&keys)[N])
{
    Group group;
    for (const auto& [key, rule, takesAnything] : keys)
        takesAnything ? in.anyText(key, group.*rule) : in.text(key, group.*rule);
    return group;
}

}
