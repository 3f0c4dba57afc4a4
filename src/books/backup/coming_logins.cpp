#include "books/backup/coming_logins.h"

#include "base/save_file.h"
#include "base/screen.h"
#include "books/backup/disk_notes.h"
#include "books/backup/library_files.h"
#include "model/json_fields.h"
#include "model/tts_provider.h"
#include "model/web_dav_item.h"
#include "net/cookie_jar.h"
#include "net/hosts.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/tables.h"

#include <QDir>
#include <QNetworkCookie>

namespace reader {

namespace {

const QString cookieFile = QStringLiteral(".cookies/cookies.txt");

QString siteOf(const QString& url) { return hosts::registeredDomain(hosts::hostOf(url)); }

// --- Cookies

using Cookies = QHash<QString, QSet<QByteArray>>;

Cookies bySite(const QList<QNetworkCookie>& cookies)
{
    Cookies sites;
    for (QNetworkCookie cookie : cookies) {
        const QString site = CookieJar::siteOf(cookie);
        // When it ends doesn't matter.
        cookie.setExpirationDate({});
        sites[site].insert(cookie.toRawForm());
    }
    return sites;
}

QStringList otherSites(const QString& files)
{
    const Cookies here = bySite(CookieJar::read(LibraryFiles::placeOf(cookieFile)));
    QStringList sites;
    for (const auto& [site, cookies] : bySite(CookieJar::read(files + '/' + cookieFile)).asKeyValueRange()) {
        if (here.value(site) != cookies)
            sites += site;
    }
    return sites;
}

// --- Accounts and headers in the database

bool isLogin(const std::string& header)
{
    const QString name = QString::fromStdString(header).trimmed().toLower();
    return name == u"cookie" || name == u"authorization";
}

// Scripts only tell how to get one.
bool hasLogin(const QString& headers)
{
    const Json map = parseJson(headers).value_or(Json());
    return map.is_object() && std::ranges::any_of(map.items(), [](const auto& header) { return isLogin(header.key()); });
}

QString withoutLogin(const QString& headers)
{
    const Json map = parseJson(headers).value_or(Json());
    Json rest = Json::object();
    for (const auto& header : map.items()) {
        if (!isLogin(header.key()))
            rest[header.key()] = header.value();
    }
    return toText(rest);
}

struct SourceTable {
    const char *name, *key, *address;
    // The same in exported rows.
    const char *jsonKey, *jsonAddress;
};
constexpr SourceTable sourceTables[] = {{"book_sources", "book_source_url", "book_source_url", "bookSourceUrl", "bookSourceUrl"},
    {"rssSources", "source_url", "source_url", "sourceUrl", "sourceUrl"}, {"voice", "id", "url", "id", "url"}};

struct SourceLogin {
    QString address;
    QString headers;
};

struct Accounts {
    QList<WebDavItem> disks;
    QList<TtsProviderFields> services;
    // By the key of the source, for each of the tables.
    QHash<QString, SourceLogin> sources[std::size(sourceTables)];

    static Accounts in(store::Connection& c);
    // What a backup for a new installation has in place of the database.
    static Accounts inExports(const QString& files);
    bool has(WebDavItem disk) const;
    bool has(const TtsProviderFields& service) const;
    QStringList othersThan(const Accounts& here) const;
};

Accounts Accounts::in(store::Connection& c)
{
    using store::Connection;
    Accounts accounts;
    accounts.disks = c.select(store::tables::webdavItems, {}, Connection::Damaged::skip);
    accounts.services = c.select(store::tables::ttsProvider, {}, Connection::Damaged::skip);
    for (size_t i = 0; i < std::size(sourceTables); ++i) {
        const SourceTable& table = sourceTables[i];
        const QString sql = u"SELECT %1, %2, header FROM %3 WHERE header LIKE '%cookie%' OR header LIKE '%authorization%'"_qs;
        c.forEach(store::Sql(sql.arg(QLatin1String(table.key), QLatin1String(table.address), QLatin1String(table.name)).toUtf8()),
            [&](const store::Row& row) {
                if (const auto headers = row.get<QString>(2); hasLogin(headers))
                    accounts.sources[i][row.get<QString>(0)] = {row.get<QString>(1), headers};
            });
    }
    return accounts;
}

QString exportOf(const QString& files, const char* table)
{
    return files + u"/.reinstall/"_qs + QLatin1String(table) + u".json"_qs;
}

Json readExport(const QString& path)
{
    QFile file(path);
    const Json list = file.open(QIODevice::ReadOnly) ? parseJson(file.readAll()).value_or(Json()) : Json();
    return list.is_array() ? list : Json::array();
}

Accounts Accounts::inExports(const QString& files)
{
    // One that can't be read isn't imported either.
    const auto each = [&](const char* table, const std::function<void(const Json&)>& take) {
        for (const Json& row : readExport(exportOf(files, table)))
            guarded("reading an exported login", [&] { take(row); });
    };
    Accounts accounts;
    each("tts_provider", [&](const Json& row) { accounts.services += *TtsProvider::fromJson(row); });
    for (size_t i = 0; i < std::size(sourceTables); ++i) {
        const SourceTable& table = sourceTables[i];
        each(table.name, [&](const Json& row) {
            if (const QString headers = jsonFields::text(row, "header"); hasLogin(headers))
                accounts.sources[i][jsonFields::text(row, table.jsonKey)] = {jsonFields::text(row, table.jsonAddress), headers};
        });
    }
    return accounts;
}

bool Accounts::has(WebDavItem disk) const
{
    return std::ranges::any_of(disks, [&](const WebDavItem& own) {
        disk.id = own.id;
        return own.toJson() == disk.toJson();
    });
}

bool Accounts::has(const TtsProviderFields& service) const
{
    const auto loginOf = [](const TtsProviderFields& each) {
        return std::tuple(each.api, each.apiUrl, each.appId, each.appKey, each.appSecret);
    };
    return std::ranges::any_of(services, [&](const TtsProviderFields& own) { return loginOf(own) == loginOf(service); });
}

QStringList Accounts::othersThan(const Accounts& here) const
{
    QStringList names;
    for (const WebDavItem& disk : disks) {
        if (!here.has(disk))
            names += hosts::hostOf(disk.url);
    }
    for (const TtsProviderFields& service : services) {
        const bool hasKey = !service.appKey.isEmpty() || !service.appSecret.isEmpty();
        if (hasKey && !here.has(service))
            names += service.apiUrl.isEmpty() ? TtsProvider(service).showName() : hosts::hostOf(service.apiUrl);
    }
    for (size_t i = 0; i < std::size(sourceTables); ++i) {
        for (const auto& [key, login] : sources[i].asKeyValueRange()) {
            if (here.sources[i].value(key).headers != login.headers)
                names += siteOf(login.address);
        }
    }
    return names;
}

// Those of the source that are here, or its own without a login.
QString headersOf(const QString& key, const SourceLogin& coming, const QHash<QString, SourceLogin>& here)
{
    const auto own = here.constFind(key);
    return own == here.cend() ? withoutLogin(coming.headers) : own->headers;
}

// Those of which none comes.
void addAccounts(store::Connection& c, const Accounts& here)
{
    const Accounts coming = Accounts::in(c);
    for (const WebDavItem& disk : here.disks) {
        if (std::ranges::find(coming.disks, DiskNotes::nameOf(disk), &DiskNotes::nameOf) != coming.disks.end())
            continue;
        const qint64 id = c.insert(store::tables::webdavItems, disk);
        c.execute("UPDATE OR IGNORE webdavItems SET id = ? WHERE id = ?", disk.id, id);
    }
    // A file in which nothing changes keeps its time.
    QList<TtsProviderFields> services = here.services;
    services.removeIf([&](const TtsProviderFields& own) {
        return std::ranges::any_of(
            coming.services, [&](const TtsProviderFields& each) { return each.api == own.api && each.apiUrl == own.apiUrl; });
    });
    if (!services.isEmpty())
        c.insert(store::tables::ttsProvider, services);
}

void keepAccounts(store::Connection& c, const Accounts& here)
{
    const Accounts coming = Accounts::in(c);
    c.transaction([&] {
        c.execute("DELETE FROM webdavItems");
        c.execute("DELETE FROM tts_provider");
        addAccounts(c, here);
        for (size_t i = 0; i < std::size(sourceTables); ++i) {
            const QString sql = u"UPDATE %1 SET header = ? WHERE %2 = ?"_qs.arg(
                QLatin1String(sourceTables[i].name), QLatin1String(sourceTables[i].key));
            for (const auto& [key, login] : coming.sources[i].asKeyValueRange())
                c.execute(store::Sql(sql.toUtf8(), headersOf(key, login, here.sources[i]), key));
        }
    });
}

// What is here stays when they are imported.
void dropExported(const QString& files, const Accounts& here)
{
    QFile::remove(exportOf(files, "tts_provider"));
    const Accounts coming = Accounts::inExports(files);
    for (size_t i = 0; i < std::size(sourceTables); ++i) {
        if (coming.sources[i].isEmpty())
            continue;
        const QString path = exportOf(files, sourceTables[i].name);
        Json rows = readExport(path);
        for (Json& row : rows) {
            const QString key = textOf(at(row, sourceTables[i].jsonKey)).value_or(QString());
            if (const auto login = coming.sources[i].constFind(key); login != coming.sources[i].cend())
                row["header"] = headersOf(key, *login, here.sources[i]);
        }
        saveFile(path, toUtf8(rows), ownerOnly);
    }
}

Task<bool> askToTake(QStringList names)
{
    constexpr qsizetype kMostNames = 20;
    names.sort();
    const QString shown
        = names.mid(0, kMostNames).join(Trans::tr("common_nameSeparator")) + (names.size() > kMostNames ? u" …"_qs : QString());
    const Question question {Trans::tr("backup_logins_title"),
        Trans::tr("backup_logins_question", {{"m", QString::number(names.size())}, {"names", shown}}),
        {{Trans::tr("backup_logins_keep")}, {Trans::tr("backup_logins_take"), Question::Tone::danger}}};
    co_return co_await Screen::shared().ask(question) == 1;
}

}

Task<bool> ComingLogins::ask(QString files)
{
    const QString database = files + '/' + LibraryFiles::dataFile;
    const bool hasDatabase = QFileInfo::exists(database);
    QStringList names = co_await runOnPool([files] { return otherSites(files); });
    Accounts here;
    try {
        here = co_await Dbm::dataDatabase()->run(&Accounts::in);
    } catch (...) {
        // It may be broken, and the reason why the user wants another one.
        qWarning().noquote() << "-->" << currentErrorText();
    }
    const QList<Accounts> coming = co_await runOnPool([=] {
        QList<Accounts> coming {Accounts::inExports(files)};
        if (hasDatabase)
            coming += Accounts::in(*std::make_unique<store::Connection>(database, store::Connection::Mode::existing));
        return coming;
    });
    for (const Accounts& accounts : coming)
        names += accounts.othersThan(here);
    names.removeDuplicates();
    names.removeAll(QString());
    const bool isWanted = !names.isEmpty() && co_await askToTake(names);
    const bool isTaken = names.isEmpty() || isWanted;
    co_await runOnPool([=] {
        if (!isTaken) {
            QDir(files + u"/.cookies"_qs).removeRecursively();
            dropExported(files, here);
        }
        if (!hasDatabase)
            return;
        store::Connection connection(database, store::Connection::Mode::existing);
        (isTaken ? addAccounts : keepAccounts)(connection, here);
    });
    co_return isWanted;
}

void ComingLogins::keepOtherSites(const QString& files)
{
    const QString path = files + '/' + cookieFile;
    if (!QFileInfo::exists(path))
        return;
    QList<QNetworkCookie> cookies = CookieJar::read(path);
    const Cookies coming = bySite(cookies);
    for (const QNetworkCookie& cookie : CookieJar::read(LibraryFiles::placeOf(cookieFile))) {
        if (!coming.contains(CookieJar::siteOf(cookie)))
            cookies += cookie;
    }
    saveFile(path, CookieJar::textOf(cookies), ownerOnly);
}

}
