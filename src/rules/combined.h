// How the lists that the pieces of one rule gave become one.
#pragma once

#include <QList>
#include <QString>

#include <algorithm>
#include <iterator>
#include <vector>

namespace reader {

// One list out of all: with "%%" the first item of each list, then the second ones, as many times as the first list has items;
// else the lists one after another.
template <typename List> List combined(const std::vector<List>& lists, const QString& separator)
{
    List result;
    if (separator != u"%%"_qs) {
        for (const List& list : lists)
            std::copy(list.begin(), list.end(), std::back_inserter(result));
        return result;
    }
    for (decltype(result.size()) i = 0; !lists.empty() && i < lists.front().size(); ++i) {
        for (const List& list : lists) {
            if (i < list.size())
                result.push_back(list[i]);
        }
    }
    return result;
}

}
