/*
 * Lists, reads, writes, moves and deletes files on a WebDAV server. The operations get their
 * requests from request, which first asks the server, once, how to sign in. exchange sends them
 * and waits while the server is busy; send also turns a failing status into a WebDavError. list
 * parses the XML answers on the pool and notes in m_place under which path the server knows the
 * base folder, which move needs for its destination. Uploads end in store, which tidies up after a
 * refused one.
 */
#include "net/web_dav_client.h"

#include "base/uri.h"
#include "net/wire_url.h"
#include "settings/trans.h"

#include <QLocale>
#include <QRegularExpression>
#include <QTimeZone>
#include <QXmlStreamReader>

namespace reader {

namespace {

using Entry = WebDavClient::Entry;

constexpr auto kPatience = std::chrono::minutes(1);
// Some servers copy whole files before they answer.
constexpr auto kLongPatience = std::chrono::minutes(10);
// One that sends a byte a second would go on for ever.
constexpr auto kLongestAnswer = std::chrono::minutes(5);
// No folder of honest files has a longer list, or lies deeper. On some servers folders lead into each other, without an end.
constexpr qint64 kLongestList = 64 << 20;
// Counted from the folder at which readDirAll starts, not from the server's root.
constexpr int kDeepest = 12;
// Also the limit for the pages of a single list.
constexpr int kMostFolders = 2000;
constexpr qsizetype kMostFiles = 500'000;
// What servers say that notice it themselves.
constexpr int kLoop = 508;
// For a server that wants to be asked less often, and doesn't say when.
constexpr auto kUsualWait = std::chrono::seconds(5);
// For all waits of one exchange together. At the usual 5 seconds that makes 36 waits.
constexpr auto kLongestWait = std::chrono::minutes(3);

// Slashes stay, as they part the folders: "a b/c" becomes "a%20b/c".
QString encoded(const QString& path) { return QString::fromLatin1(path.toUtf8().toPercentEncoding("/")); }

// As the server names it, which may be a whole address or a path, and encode more or less than others.
QString pathOf(const QString& address)
{
    return QString::fromUtf8(QByteArray::fromPercentEncoding(Uri::parse(address).path.toUtf8()));
}

// The empty path is the base folder, whose address ends in a slash already.
QString folderAddress(const QString& path) { return path.isEmpty() ? path : path + u'/'; }

QString withoutSlash(QString path)
{
    while (path.endsWith(u'/'))
        path.chop(1);
    return path;
}

QDateTime timeOf(const QString& text)
{
    auto time = QLocale::c().toDateTime(text.trimmed(), QStringLiteral("ddd, dd MMM yyyy HH:mm:ss 'GMT'"));
    // The text was read as local time. This changes only the zone and keeps the clock reading, so
    // 08:49:37 GMT stays 08:49:37 in UTC. A text of another form gives an invalid time.
    time.setTimeZone(QTimeZone::utc());
    return time;
}

struct Response {
    QString href;
    Entry entry;
};

void readProperty(QXmlStreamReader& xml, Entry& entry)
{
    if (xml.name() == u"collection")
        entry.isFolder = true;
    else if (xml.name() == u"getcontentlength")
        entry.size = xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed().toLongLong();
    else if (xml.name() == u"getlastmodified")
        entry.modified = timeOf(xml.readElementText(QXmlStreamReader::SkipChildElements));
}

QList<Response> parse(const QByteArray& body)
{
    QList<Response> responses;
    QXmlStreamReader xml(body);
    bool isList = false;
    while (!xml.atEnd()) {
        // The namespace is compared, not the prefix, because each server picks its own, such as
        // "D:" or "d:".
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.namespaceUri() != u"DAV:")
            continue;
        isList |= xml.name() == u"multistatus";
        if (xml.name() == u"response")
            responses.emplaceBack();
        else if (xml.name() == u"href" && !responses.isEmpty() && responses.last().href.isEmpty())
            responses.last().href = xml.readElementText().trimmed();
        else if (!responses.isEmpty())
            readProperty(xml, responses.last().entry);
    }
    // A web page sent in place of a list ends here, and so does a list that was cut off.
    if (!isList || xml.hasError())
        throw WebDavError(Trans::tr("backup_netdisk_noWebDav"), 0);
    return responses;
}

// The folder itself, or what lies right in it. Other names may lead anywhere.
std::optional<QString> placeOf(const QString& path, const QString& root, const QString& folder)
{
    if (path == root)
        return folder;
    // The slash matters: with the root "/dav/books", "/dav/books2" lies outside, while
    // "/dav/books/a.txt" in the folder "books" gives "books/a.txt".
    if (!path.startsWith(root + u'/'))
        return std::nullopt;
    const QString name = path.mid(root.size() + 1);
    // The path is decoded already, so an encoded slash within a name is refused here as well.
    if (name.contains(u'/') || name.contains(QChar::Null) || name == u"." || name == u"..")
        return std::nullopt;
    return folder.isEmpty() ? name : folder + u'/' + name;
}

QString textOf(int status)
{
    switch (status) {
    case 401:
        return Trans::tr("backup_netdisk_login");
    case 403:
    case 405:
    case 501:
        return Trans::tr("backup_netdisk_refused");
    case 413:
        return Trans::tr("backup_netdisk_tooLarge");
    case 429:
    case 503:
        return Trans::tr("backup_netdisk_busy");
    case 507:
        return Trans::tr("backup_netdisk_full");
    default:
        return Trans::tr("dio_badResponse") + QStringLiteral(" (%1)").arg(status);
    }
}

// The query by which a long list goes on. The rest of the address could lead the login elsewhere.
QString nextPage(const HttpResponse& response)
{
    static const QRegularExpression next(QStringLiteral("<([^>]*)>[^<]*;\\s*rel=\"?next\\b"));
    for (const auto& [name, value] : response.headers) {
        const auto match = next.match(value);
        if (name.compare(u"link", Qt::CaseInsensitive) == 0 && match.hasMatch())
            return UriExt::parseX(match.captured(1)).query.value_or(QString());
    }
    return {};
}

// Until a busy server wants to be asked again: in some seconds, or at a time by its own clock.
std::chrono::milliseconds waitOf(const HttpResponse& response)
{
    const QString after = response.header(u"retry-after"_qs).trimmed();
    // One of the two terms is always zero. "120" is a number but no time, which gives 120000 ms. A
    // time is no number, and counts from the server's own Date header, so that a wrong clock on
    // either side does no harm. If both are zero, or the time has passed, the usual wait applies.
    const qint64 wait = qint64(after.toInt()) * 1000 + timeOf(response.header(u"date"_qs)).msecsTo(timeOf(after));
    return wait > 0 ? std::chrono::milliseconds(wait) : kUsualWait;
}

std::function<void(qint64, qint64)> shareOf(const WebDavClient::Progress& progress, qint64 size)
{
    if (!progress)
        return {};
    // The share is taken of the size that the caller knows, as the server may not announce one. An
    // empty file counts as done at once.
    return [progress, size](qint64 done, qint64) { progress(size > 0 ? std::min(1.0, double(done) / double(size)) : 1); };
}

}

WebDavClient::WebDavClient(QString url, QString user, QString password, CancelToken cancel)
    : m_url(withoutSlash(url.trimmed()) + u'/')
    , m_login {std::move(user), std::move(password)}
    , m_cancel(std::move(cancel))
{
    if (!m_url.contains(u"://"))
        m_url.prepend(u"https://"_qs);
    // Only some servers overlook a slash too many.
    static const QRegularExpression slashes(QStringLiteral("(?<!:)//+"));
    m_url.replace(slashes, QStringLiteral("/"));
}

// Returns the answer whatever its status, and throws only if there was none. With a file name the
// body goes to that file, else into memory. The request is kept, since it may have to be sent
// again.
Task<HttpResponse> WebDavClient::exchange(HttpRequest request, QString file)
{
    constexpr auto kStep = std::chrono::milliseconds(200);
    std::chrono::milliseconds waited {0};
    while (true) {
        HttpResponse response;
        try {
            response = file.isEmpty() ? co_await http::send(request) : co_await http::save(request, file, false);
        } catch (const HttpError& error) {
            // Other kinds mean that no usable answer came, so there is no status to judge.
            if (error.kind != HttpErrorKind::badResponse)
                throw;
            response = error.response;
        }
        // The sum of all waits so far and the next one. After 170 seconds, a server that asks for
        // 20 more gets no further try: 190 is over the limit of 180, and its answer is returned at
        // once.
        const auto until = waited + waitOf(response);
        if (!WebDavError::isBusy(response.status) || !m_isPatient || until > kLongestWait)
            co_return response;
        if (onWait)
            onWait(true);
        // When it is cancelled meanwhile, the next request says so.
        for (; waited < until && !m_cancel.isCancelled(); waited += kStep)
            co_await sleepFor(kStep);
        if (onWait)
            onWait(false);
    }
}

Task<HttpResponse> WebDavClient::send(HttpRequest request, QString file)
{
    HttpResponse response = co_await exchange(std::move(request), std::move(file));
    if (!response.isSuccess())
        throw WebDavError(textOf(response.status), response.status);
    co_return response;
}

// What a server asks for when nobody signs in tells how to do it.
Task<> WebDavClient::learnLogin()
{
    HttpRequest request;
    request.url = m_url;
    request.method = QStringLiteral("PROPFIND");
    request.headers = {{u"Depth"_qs, u"0"_qs}};
    request.connectTimeout = std::chrono::seconds(30);
    request.totalTimeout = kPatience;
    request.maxBody = kLongestList;
    request.isEntrusted = true;
    request.cancel = m_cancel;
    // Sent without the login, so a 401 is the expected answer here. exchange returns it, where
    // send would throw.
    const HttpResponse response = co_await exchange(std::move(request));
    // Further requests go there directly: files needn't be sent twice.
    const Uri from = Uri::parse(QString::fromLatin1(wireUrl(m_url))), to = Uri::parse(response.finalUrl);
    // Only the step from http to https on the same host and path is taken over. Any other redirect
    // could carry the login to a different place.
    if (from.scheme == u"http" && to.scheme == u"https" && to.host() == from.host() && to.path == from.path)
        m_url = response.finalUrl;
    // A server may offer several ways, each in its own header; one that mentions digest is enough.
    for (const auto& [name, value] : response.headers) {
        if (name.compare(u"www-authenticate", Qt::CaseInsensitive) == 0)
            m_login.digest |= value.contains(u"digest", Qt::CaseInsensitive);
    }
    // Set only at the end: if the exchange throws, the next request asks again.
    m_knowsLogin = true;
}

Task<HttpRequest> WebDavClient::request(QString method, QString path)
{
    if (!m_knowsLogin)
        co_await learnLogin();
    HttpRequest request;
    // To be read after learnLogin, which may have changed m_url to https.
    request.url = m_url + encoded(path);
    request.method = std::move(method);
    request.headers = {{u"accept-charset"_qs, u"utf-8"_qs}};
    if (!m_login.user.isEmpty() || !m_login.password.isEmpty())
        request.login = m_login;
    request.connectTimeout = std::chrono::seconds(30);
    // Limits the silence, not the whole time, since a large file may rightly take long. Callers
    // raise it or add a total where they need to.
    request.stallTimeout = kPatience;
    request.maxBody = kLongestList;
    request.isEntrusted = true;
    request.cancel = m_cancel;
    co_return request;
}

Task<QList<Entry>> WebDavClient::list(QString address, int depth)
{
    HttpRequest request = co_await this->request(QStringLiteral("PROPFIND"), address);
    request.totalTimeout = kLongestAnswer;
    request.headers.emplace_back(u"Depth"_qs, QString::number(depth));
    request.headers.emplace_back(u"Content-Type"_qs, u"application/xml; charset=utf-8"_qs);
    request.body = R"(<?xml version="1.0" encoding="utf-8"?><propfind xmlns="DAV:"><prop>)"
                   R"(<resourcetype/><getcontentlength/><getlastmodified/></prop></propfind>)";
    // Kept without a query, so that the query of each page replaces the one before instead of
    // being added to it.
    const QString url = request.url;
    QByteArrayList pages;
    qint64 size = 0;
    while (true) {
        const HttpResponse response = co_await send(request);
        // 207 is the status of a WebDAV list. A plain web server may well answer with 200 and a
        // page.
        if (response.status != 207)
            throw WebDavError(Trans::tr("backup_netdisk_noWebDav"), 0);
        // Some servers overlook the query.
        if (!pages.isEmpty() && response.body == pages.last())
            break;
        pages += response.body;
        size += response.body.size();
        if (size > kLongestList || pages.size() > kMostFolders)
            throw WebDavError(Trans::tr("backup_netdisk_endless"), kLoop);
        const QString next = nextPage(response);
        if (next.isEmpty())
            break;
        request.url = url + '?' + next;
    }
    const QString path = withoutSlash(address);
    const auto [own, entries] = co_await runOnPool([pages, path] {
        QList<Response> responses;
        for (const QByteArray& page : pages)
            responses += parse(page);
        // Folders often come with a slash at the end and files without; from here on they compare
        // alike.
        for (Response& each : responses)
            each.href = withoutSlash(pathOf(each.href));
        // The path of what was asked about, as the server has it, which a proxy may know by another one. The others lie in it.
        const auto length = [](const Response& each) { return each.href.size(); };
        // What was asked about has the shortest path, as the others lie below it. For "books" the
        // server may send "/srv/dav/books" and "/srv/dav/books/a.txt"; the first is then the root
        // for placeOf.
        const QString own = responses.isEmpty() ? QString() : std::ranges::min(responses, {}, length).href;
        QList<Entry> entries;
        for (Response& each : responses) {
            if (const auto place = placeOf(each.href, own, path)) {
                each.entry.path = *place;
                entries += std::move(each.entry);
            }
        }
        return std::pair(own, entries);
    });
    // Takes the asked path off again: "/srv/dav/books" without "books" leaves "/srv/dav" as the
    // place of the base folder.
    if (own.endsWith(path))
        m_place = withoutSlash(own.chopped(path.size()));
    co_return entries;
}

Task<> WebDavClient::ping(bool isPatient)
{
    // A copy, because goUp changes the address and this client must keep its own.
    WebDavClient folder = *this;
    folder.m_isPatient = isPatient;
    bool isMissing = false;
    do {
        try {
            co_await folder.list({}, 0);
            co_return;
        } catch (const WebDavError& error) {
            // Before the first 404 any other failure counts. After it, a folder above may refuse
            // to be listed, and the search goes on upwards until one answers or the root has been
            // tried.
            if (error.status != 404 && !isMissing)
                throw;
        }
        // The first upload makes the folder, if there is one above it.
        isMissing = true;
    } while (folder.goUp());
    throw WebDavError(Trans::tr("backup_netdisk_noWebDav"), 404);
}

// Shortens the address by one folder: "/a/b/" becomes "/a/". At the root it returns false, which
// ends the loop in ping.
bool WebDavClient::goUp()
{
    Uri url = Uri::parse(m_url);
    const QString path = withoutSlash(url.path);
    url.path = path.left(path.lastIndexOf(u'/') + 1);
    m_url = url.toString();
    return !path.isEmpty();
}

// Many servers know a file only without a slash behind it, and a folder only with one.
Task<std::optional<Entry>> WebDavClient::entryAt(QString address)
{
    try {
        for (const Entry& entry : co_await list(address, 0)) {
            // Some answers hold more than what was asked about, so the path is compared. It has no
            // slash at its end, while a folder's address does.
            if (entry.path == withoutSlash(address))
                co_return std::optional(entry);
        }
    } catch (const WebDavError& error) {
        // Only a 404 means that nothing is there. Other failures must not pass for a missing file.
        if (error.status != 404)
            throw;
    }
    co_return std::nullopt;
}

Task<std::optional<Entry>> WebDavClient::findFile(QString path) { return entryAt(path); }

Task<bool> WebDavClient::hasFolder(QString path)
{
    const auto found = co_await entryAt(folderAddress(path));
    co_return found && found->isFolder;
}

// Collects the files of a whole tree with one list for each folder. The folders still to be asked
// about are a stack, so no recursion is needed. Beyond the limits it throws instead of returning
// part of the files.
Task<QList<Entry>> WebDavClient::readDirAll(QString folder, QString leftOut)
{
    QList<Entry> files;
    QStringList folders {folder};
    int asked = 0;
    const auto depth = [](const QString& path) { return path.count(u'/'); };
    // Many servers refuse to list them all at once.
    while (!folders.isEmpty()) {
        const QString current = folders.takeLast();
        ++asked;
        for (const Entry& entry : co_await list(current + '/', 1)) {
            if (!entry.isFolder)
                files += entry;
            else if (entry.path != current && entry.path != leftOut && depth(entry.path) < depth(folder) + kDeepest)
                folders += entry.path;
        }
        // Counts the waiting folders along with those asked about, so that a runaway tree is
        // noticed before all of them are requested.
        if (asked + folders.size() > kMostFolders || files.size() > kMostFiles)
            throw WebDavError(Trans::tr("backup_netdisk_endless"), kLoop);
    }
    co_return files;
}

Task<> WebDavClient::makeFolder(QString path)
{
    // Two tries at most: if the first fails, the folder above is made and the second one decides.
    // For "a/b" with neither there, "a" is made first, by the same method.
    for (bool hasParent = false;; hasParent = true) {
        const HttpResponse response = co_await exchange(co_await request(QStringLiteral("MKCOL"), folderAddress(path)));
        // 405 says that it is there. So do, on some servers, a redirect or a conflict.
        if (response.isSuccess() || response.status == 405 || co_await hasFolder(path))
            co_return;
        WebDavClient above = *this;
        // An empty path means the base folder itself. What lies above it can only be reached by a
        // client whose address is one folder shorter.
        if (hasParent || (path.isEmpty() && !above.goUp()))
            throw WebDavError(textOf(response.status), response.status);
        co_await above.makeFolder(path.section(u'/', 0, -2));
    }
}

Task<> WebDavClient::put(QString path, QString file, Progress progress, QString contentType)
{
    HttpRequest request = co_await this->request(QStringLiteral("PUT"), path);
    request.headers.emplace_back(u"Content-Type"_qs, contentType);
    request.uploadPath = file;
    request.stallTimeout = kLongPatience;
    // An empty file has no share to compute and is reported as done.
    if (progress)
        request.onSendProgress = [progress](qint64 sent, qint64 size) { progress(size > 0 ? double(sent) / double(size) : 1); };
    co_await store(std::move(request), path);
}

// Sends an upload and, if it is refused, removes a broken entry that it may have left. The caller
// gets the first refusal in any case, whatever happens during the tidying.
Task<> WebDavClient::store(HttpRequest request, QString path)
{
    constexpr int kFault = 500;
    std::exception_ptr refusal;
    try {
        co_await send(std::move(request));
        co_return;
    } catch (const WebDavError& error) {
        // A server that is busy even after the waits isn't burdened with more requests.
        if (WebDavError::isBusy(error.status))
            throw;
        // Kept for later, because co_await isn't allowed inside a catch block.
        refusal = std::current_exception();
    }
    // Without room for a file, some servers list it though it isn't there, and from then on fail to list its folder.
    try {
        bool isBroken = false;
        try {
            co_await findFile(path);
        } catch (const WebDavError& error) {
            // Only this status on looking up the file counts as a broken entry. If the lookup
            // succeeds, or fails in another way, nothing is deleted.
            isBroken = error.status == kFault;
        }
        if (isBroken) {
            // One in trouble may fail to find what lies there safely, and fails here, too.
            co_await ping(false);
            co_await removeFile(path);
        }
    } catch (...) {
        qWarning().noquote() << "--> not deleted:" << path << currentErrorText();
    }
    std::rethrow_exception(refusal);
}

Task<> WebDavClient::move(QString from, QString to)
{
    HttpRequest request = co_await this->request(QStringLiteral("MOVE"), from);
    Uri target = Uri::parse(m_url);
    // The destination must use the path by which the server knows the folder, which differs from
    // m_url behind some proxies. With "/srv/dav" as the place, "b c" becomes "/srv/dav/b%20c".
    // Before any list has told the place, the path of m_url has to do.
    target.path = encoded(m_place.value_or(withoutSlash(pathOf(m_url))) + '/' + to);
    request.headers.emplace_back(u"Destination"_qs, QString::fromLatin1(wireUrl(target.toString())));
    // T lets the server replace a file that already has the new name.
    request.headers.emplace_back(u"Overwrite"_qs, u"T"_qs);
    request.stallTimeout = kLongPatience;
    co_await send(std::move(request));
}

Task<> WebDavClient::remove(QString address)
{
    HttpRequest request = co_await this->request(QStringLiteral("DELETE"), address);
    request.stallTimeout = kLongPatience;
    const HttpResponse response = co_await exchange(std::move(request));
    // A 404 is fine, since what should go is gone; deleting twice does no harm.
    if (!response.isSuccess() && response.status != 404)
        throw WebDavError(textOf(response.status), response.status);
}

Task<> WebDavClient::write(QString path, QByteArray text)
{
    HttpRequest request = co_await this->request(QStringLiteral("PUT"), path);
    request.headers.emplace_back(u"Content-Type"_qs, u"application/octet-stream"_qs);
    request.body = text;
    // Through store like put, so that a refused small file is tidied up as well.
    co_await store(std::move(request), path);
}

Task<QByteArray> WebDavClient::read(QString path)
{
    // The body is held in memory, up to the limit that request sets.
    co_return (co_await send(co_await request(QStringLiteral("GET"), path))).body;
}

// size is what the file should have, such as a list gave it. It limits the download, scales the
// progress and decides at the end whether the file is whole.
Task<> WebDavClient::get(QString path, QString file, qint64 size, Progress progress)
{
    HttpRequest request = co_await this->request(QStringLiteral("GET"), path);
    // Without any byte there would be no limit.
    request.maxBody = std::max<qint64>(size, 1);
    request.onProgress = shareOf(progress, size);
    co_await send(std::move(request), file);
    // If the sizes differ, the file is removed and the expression is false, so that a partial
    // download isn't left behind to pass for a whole one.
    const bool isWhole = co_await runOnPool([=] { return QFileInfo(file).size() == size || (QFile::remove(file), false); });
    if (!isWhole)
        throw WebDavError(Trans::tr("import_failure_damaged"), 0);
}

}
