/*
 * Holds the list that preferences enter, and finds one by its stored key with a linear search.
 */
#include "settings/any_pref.h"

#include <algorithm>

namespace reader {

std::vector<const AnyPref*>& AnyPref::list()
{
    // Built at first use, so that preferences that are globals can enter it in whatever order they
    // are initialised.
    static std::vector<const AnyPref*> list;
    return list;
}

const AnyPref* AnyPref::find(const QString& key)
{
    const auto found = std::ranges::find(list(), key, &AnyPref::key);
    return found == list().end() ? nullptr : *found;
}

}
