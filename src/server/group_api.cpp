/*
 * Answers the routes for the groups of books. Names and ids are checked before the store is asked,
 * and input that doesn't fit gives a count of 0 instead of an error. Adding and renaming share a
 * wrapper for the one refusal a user can mend, a name that is taken.
 */
#include "server/api.h"
#include "server/record_list.h"
#include "settings/trans.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

// A name that another group has is refused by the table.
Task<ServerReply> named(Task<qint64> write)
{
    // The write has to be awaited within the try, or its exception would pass by the handler.
    // Errors other than a taken name go on to the router and become a 500.
    try {
        co_return ResponseExt::count(co_await write);
    } catch (const store::SqlError& error) {
        if (!error.isTaken())
            throw;
        co_return ResponseExt::badJSON(Trans::tr("group_menu_renameFail"));
    }
}

Task<ServerReply> listGroups(ServerRequest, QByteArray) { co_return co_await replyWith(co_await Dbm::group().gets()); }

Task<ServerReply> addGroup(ServerRequest request, QByteArray)
{
    // The parsed body is a temporary that ends with this statement, so the name is copied out
    // within it.
    const QString name = textOf(at(co_await ServerBody::of(request), "name")).value_or(QString());
    if (name.isEmpty())
        co_return ResponseExt::count(0);
    co_return co_await named(Dbm::group().add(name));
}

Task<ServerReply> renameGroup(ServerRequest request, QByteArray groupId)
{
    const QString name = textOf(at(co_await ServerBody::of(request), "name")).value_or(QString());
    bool isNumber = false;
    const qint64 id = groupId.toLongLong(&isNumber);
    if (!isNumber || name.isEmpty())
        co_return ResponseExt::count(0);
    co_return co_await named(Dbm::group().rename(id, name));
}

Task<ServerReply> removeGroup(ServerRequest, QByteArray groupId)
{
    bool isNumber = false;
    const qint64 id = groupId.toLongLong(&isNumber);
    co_return ResponseExt::count(isNumber ? co_await Dbm::group().removeGroups({id}) : 0);
}

Task<ServerReply> removeGroups(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    const Json& ids = at(body, "ids");
    QList<qint64> groups;
    // One id that is no integer stops the whole removal: [3, "4"] removes nothing, not even 3.
    // Without a list the loop doesn't run and the count is 0.
    for (const Json& id : ids.is_array() ? ids : Json::array()) {
        if (!id.is_number_integer())
            co_return ResponseExt::count(0);
        groups.append(id.get<qint64>());
    }
    co_return ResponseExt::count(groups.isEmpty() ? 0 : co_await Dbm::group().removeGroups(groups));
}

}

void GroupApiOnServer::addGroupApi(Router& router)
{
    router.add("GET", "/api/group/list", &listGroups);
    router.add("POST", "/api/group", &addGroup);
    router.add("PUT", "/api/group/<groupId>", &renameGroup);
    router.add("DELETE", "/api/group/<groupId>", &removeGroup);
    router.add("POST", "/api/group/delete", &removeGroups);
}

}
