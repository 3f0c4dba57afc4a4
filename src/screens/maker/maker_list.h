// The lists that the maker publishes on the web.
//   const auto logs = co_await loadMakerList<VersionLog>(NetLink::versionLogs);
#pragma once

#include "net/nm.h"
#include "settings/net_link.h"
#include "settings/trans.h"

namespace reader {

// Fails with what went wrong: the address may hold anything, or nothing.
template <typename T> Task<QList<T>> loadMakerList(NetLink link)
{
    if (!NetLink::areSet())
        throw Error(Trans::tr("common_noMaker"));
    Json list = co_await NM::get(link.url());
    // Not every server says that it is JSON.
    if (const auto text = textOf(list))
        list = parseJson(*text).value_or(Json());
    if (!list.is_array())
        throw Error(link.url() + u": no list"_qs);
    QList<T> entries;
    for (const Json& entry : list)
        entries.append(T::fromJson(entry));
    co_return entries;
}

}
