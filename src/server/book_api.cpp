/*
 * Answers the routes for the shelf, the reading history and uploaded books. A handler reads the
 * JSON body or the last piece of the path, awaits the book store and wraps the outcome as a list
 * or a count. An upload goes another way: the form is split into files in a temporary folder, the
 * importer runs over them, and its report becomes the answer. What a handler throws is left to the
 * router, which turns it into a reply.
 */
#include "books/import/file_import.h"

#include "base/enum_names.h"
#include "model/json_fields.h"
#include "server/api.h"
#include "server/form_files.h"
#include "server/record_list.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"

#include <QTemporaryDir>

namespace reader {

namespace {

// The pointer to a member picks which condition of the fetch is set, so shelf and history share
// the paging and the filters by name and group.
Task<ServerReply> listBooks(ServerRequest request, std::optional<bool> BookFetch::* condition)
{
    const Json body = co_await ServerBody::of(request);
    BookFetch fetch(jsonFields::number(body, "current", 1), jsonFields::number(body, "size", 10));
    fetch.name = textOf(at(body, "name"));
    fetch.group = ServerBody::looseId(at(body, "group"));
    fetch.*condition = true;
    BookDbm::Books books = co_await Dbm::book().gets(fetch);
    // Counted with the same fetch as the page, so that the total fits the filters.
    const qint64 total = co_await Dbm::book().total(fetch);
    co_return co_await replyWith(std::move(books), total, Json {{"caching", Json::array()}});
}

Task<ServerReply> listShelf(ServerRequest request, QByteArray) { return listBooks(std::move(request), &BookFetch::shelf); }
Task<ServerReply> listRead(ServerRequest request, QByteArray) { return listBooks(std::move(request), &BookFetch::hasRead); }

Task<ServerReply> moveBooks(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    const auto books = co_await Dbm::book().getUrls(ServerBody::texts(body, "books"));
    // A missing or unreadable id is looked up as 0. When no group is found, the books go to the
    // empty group.
    BookGroupPtr group = co_await Dbm::group().getById(ServerBody::looseId(at(body, "group")).value_or(0));
    if (!group)
        group = BookGroup::empty();
    co_return ResponseExt::count(co_await Dbm::book().move(books, group));
}

Task<ServerReply> removeBook(ServerRequest, QByteArray bookUrl)
{
    // The address comes percent-encoded, because the router accepts no slash within an argument.
    co_return ResponseExt::count(co_await Dbm::book().removeShelf2(ServerBody::decoded(bookUrl)));
}

Task<ServerReply> removeBooks(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    co_return ResponseExt::count(co_await Dbm::book().removeShelves2(ServerBody::texts(body, "ids")));
}

Task<ServerReply> removeHistory(ServerRequest, QByteArray bookUrl)
{
    co_return ResponseExt::count(co_await Dbm::book().removeHistory2(ServerBody::decoded(bookUrl)));
}

Task<ServerReply> removeHistories(ServerRequest request, QByteArray)
{
    const Json body = co_await ServerBody::of(request);
    co_return ResponseExt::count(co_await Dbm::book().removeHistories2(ServerBody::texts(body, "ids")));
}

Task<ServerReply> refuseCaching(ServerRequest, QByteArray) { co_return ResponseExt::badJSON(QStringLiteral("暂不支持！")); }

Task<ServerReply> uploadBook(ServerRequest request, QByteArray)
{
    if (!request.form)
        co_return ResponseExt::badJSON(QStringLiteral("不是文件上传！"));
    if (request.isCut)
        co_return ResponseExt::badJSON(Trans::tr("error_diskFull"));
    // Shared between this coroutine and the tasks on the pool, so the folder lasts until the last
    // of them lets go, also when one throws.
    const auto folder = std::make_shared<QTemporaryDir>(Folder::temp().filePath(QStringLiteral("sent-XXXXXX")));
    const QStringList paths
        = co_await runOnPool([form = std::exchange(request.form, nullptr), folder, type = request.headers["content-type"]] {
              return saveFormFiles(*form, type, folder->path());
          });
    const ImportReport report = co_await FileImport::dealQuietly(paths);
    // Must wait for the import, which works on the paths in this folder. Runs on the pool because
    // deleting may wait for the disk.
    co_await runOnPool([folder] { folder->remove(); });
    if (!report.results.isEmpty())
        FileImport::showImportResults(report.results);

    QStringList failures = report.failures;
    for (const QString& name : report.unknown)
        failures += name + u": "_qs + Trans::tr("error_import");
    if (report.isDeclined)
        failures += Trans::tr("backup_restore_cancel");
    if (report.isKept)
        failures += Trans::tr("import_replace_keep");
    // Failures don't make this an error reply: of two files, one may stand in the list and the
    // other in the failures, still under code 0.
    Json data = {{"list", Json::array()}, {"failures", failures}};
    for (const ImportResult& result : report.results)
        data["list"].push_back({{"type", enumName(result.type)}, {"count", result.count}});
    co_return ResponseExt::okJSON(data);
}

}

void BookApiOnServer::addBookApi(Router& router)
{
    router.add("POST", "/api/book/list", &listShelf);
    router.add("POST", "/api/book/move", &moveBooks);
    router.add("DELETE", "/api/book/<bookUrl>", &removeBook);
    router.add("POST", "/api/book/delete", &removeBooks);
    router.add("POST", "/api/book/cache", &refuseCaching);
    router.add("POST", "/api/book/download", &refuseCaching);
    router.add("POST", "/api/book/upload", &uploadBook);
}

void ReadApiOnServer::addReadApi(Router& router)
{
    router.add("POST", "/api/read/list", &listRead);
    router.add("DELETE", "/api/read/<bookUrl>", &removeHistory);
    router.add("POST", "/api/read/delete", &removeHistories);
    router.add("POST", "/api/read/cache", &refuseCaching);
    router.add("POST", "/api/read/download", &refuseCaching);
}

}
