/*
 * Settles which logins a library that is to come in may bring: cookies, net disks, services with
 * keys and the headers of sources. It waits as files in a folder, with a database, exported tables
 * or both. ask() compares their logins with those of the library here and, where they differ, lets
 * the user choose; then it changes the files in the folder, not the library here. Either the
 * coming logins stay and missing accounts are added, or they are taken out and the ones from here
 * put in. keepOtherSites() adds the cookies of sites that the coming file doesn't know.
 */
#include "books/backup/coming_logins.h"

#include "base/list_ext.h"
#include "base/save_file.h"
#include "base/screen.h"
#include "books/backup/disk_notes.h"
#include "books/backup/library_files.h"
#include "model/book_source.h"
#include "model/json_fields.h"
#include "model/rss_source.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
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
        // When a cookie ends doesn't matter.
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
        // A site unknown here gives an empty set and counts as different. Sites that are known
        // here alone aren't reported, as nothing comes for them.
        if (here.value(site) != cookies)
            sites += site;
    }
    return sites;
}

// --- Accounts and headers in the database

bool isLogin(const std::string& header)
{
    // Header names mean the same in upper and lower case, so "Cookie " and "cookie" both count.
    const QString name = QString::fromStdString(header).trimmed().toLower();
    return name == u"cookie" || name == u"authorization";
}

// Whether the headers hold a login. Scripts only tell how to get one.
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

// Gives null when the row is missing or damaged, which cleaned() and keepAccounts() take as
// nothing to put in. The table is a template argument so that the instances fit the plain function
// pointers of SourceTable.
template <typename R, const store::Table<R>& table> Json read(store::Connection& c, const store::Sql& where)
{
    const QList<R> records = c.select(table, where, store::Connection::Damaged::skip);
    return records.isEmpty() ? Json() : records.first().toJson();
}
template <typename R, const store::Table<R>& table> void write(store::Connection& c, const Json& record)
{
    c.insertOrReplace(table, R::fromJson(record));
}

// How to reach the logins of one table, both in the database and in its export. The name serves
// for the SQL and for the file of the export.
struct SourceTable {
    const char *name, *key, *address;
    // Key and address in exported rows.
    const char *jsonKey, *jsonAddress;
    Json (*read)(store::Connection& c, const store::Sql& where);
    void (*write)(store::Connection& c, const Json& record);
};
using store::tables::bookSources, store::tables::rssSources, store::tables::voice;
// Accounts::sources has the same order, and cleanedCopy() counts on the book sources being first.
constexpr SourceTable sourceTables[] = {
    {"book_sources", "book_source_url", "book_source_url", "bookSourceUrl", "bookSourceUrl", read<BookSourceFields, bookSources>,
        write<BookSourceFields, bookSources>},
    {"rssSources", "source_url", "source_url", "sourceUrl", "sourceUrl", read<RssSourceFields, rssSources>,
        write<RssSourceFields, rssSources>},
    {"voice", "id", "url", "id", "url", read<TtsVoice, voice>, write<TtsVoice, voice>},
};

struct SourceLogin {
    QString address;
    QString headers;
    // The whole source. Others' rules could send the login to any server, so it never comes among them.
    Json record;
};

// The logins of one place: the library here, a coming database or a folder of exports. ask()
// compares them by othersThan().
struct Accounts {
    QList<WebDavItem> disks;
    QList<TtsProviderFields> services;
    // The logins of each table's sources, by the keys of these.
    QHash<QString, SourceLogin> sources[std::size(sourceTables)];

    static Accounts in(store::Connection& c);
    // What a backup for a new installation has in place of the database.
    static Accounts inExports(const QString& files);
    bool has(const WebDavItem& disk) const;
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
        // LIKE finds the words in upper and lower case, but also within other names, as in
        // {"X-Cookie-Mode": "1"}. It spares parsing the headers without these words, and
        // hasLogin() decides.
        const QString sql = u"SELECT %1, %2, header FROM %3 WHERE header LIKE '%cookie%' OR header LIKE '%authorization%'"_qs;
        c.forEach(store::Sql(sql.arg(QLatin1String(table.key), QLatin1String(table.address), QLatin1String(table.name)).toUtf8()),
            [&](const store::Row& row) {
                if (const auto headers = row.get<QString>(2); hasLogin(headers))
                    accounts.sources[i][row.get<QString>(0)] = {row.get<QString>(1), headers, {}};
            });
        // Reads the whole rows once the search is over. Each login is a reference into the hash,
        // so the record is stored there in spite of the const.
        for (const auto& [key, login] : accounts.sources[i].asKeyValueRange())
            login.record = table.read(c, store::where(QByteArray(table.key) + " = ?", key));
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
    return ListExt::formAny(file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString());
}

// What a list holds tells how it is imported, and its name where logins are looked for: one with another table's rows would bring
// them unasked. No program writes any.
void dropMisnamed(const QString& files)
{
    // The telltale fields that a list may have; a list that isn't named here may have none of
    // them.
    static const QHash<QString, QStringList> fieldsOf {{u"book_sources"_qs, {u"bookSourceUrl"_qs, u"header"_qs}},
        {u"rssSources"_qs, {u"sourceUrl"_qs, u"header"_qs}}, {u"voice"_qs, {u"header"_qs}},
        {u"tts_provider"_qs, {u"apiKey"_qs, u"apiSecret"_qs}}};
    const QDir folder(files + u"/.reinstall"_qs);
    for (const QFileInfo& file : folder.entryInfoList({u"*.json"_qs}, QDir::Files)) {
        // The files of chapters come in row by row, and may be large.
        if (file.fileName() == u"chapters.json" || file.fileName() == u"chapter_contents.json")
            continue;
        const QStringList own = fieldsOf.value(file.completeBaseName());
        const auto isStrange = [&](const Json& row) {
            return std::ranges::any_of(
                std::initializer_list<const char*> {"bookSourceUrl", "sourceUrl", "header", "apiKey", "apiSecret", "bookList"},
                [&](const char* field) { return row.contains(field) && !own.contains(QLatin1String(field)); });
        };
        const Json rows = readExport(file.filePath());
        // A single strange row costs the whole list: "voice.json" with an "apiKey" in one row is
        // removed, since that field belongs to "tts_provider".
        if (std::any_of(rows.begin(), rows.end(), isStrange))
            QFile::remove(file.filePath());
    }
}

Accounts Accounts::inExports(const QString& files)
{
    // A table that can't be read isn't imported either.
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
                accounts.sources[i][jsonFields::text(row, table.jsonKey)]
                    = {jsonFields::text(row, table.jsonAddress), headers, row};
        });
    }
    return accounts;
}

bool Accounts::has(const WebDavItem& disk) const
{
    return std::ranges::any_of(disks, [&](const WebDavItem& own) {
        return DiskNotes::nameOf(own) == DiskNotes::nameOf(disk) && own.password == disk.password;
    });
}

bool Accounts::has(const TtsProviderFields& service) const
{
    const auto loginOf = [](const TtsProviderFields& each) {
        return std::tuple(each.api, each.apiUrl, each.appId, each.appKey, each.appSecret);
    };
    return std::ranges::any_of(services, [&](const TtsProviderFields& own) { return loginOf(own) == loginOf(service); });
}

bool hasKey(const TtsProviderFields& service) { return !service.appKey.isEmpty() || !service.appSecret.isEmpty(); }

QStringList Accounts::othersThan(const Accounts& here) const
{
    QStringList names;
    for (const WebDavItem& disk : disks) {
        if (!here.has(disk))
            names += hosts::hostOf(disk.url);
    }
    for (const TtsProviderFields& service : services) {
        if (hasKey(service) && !here.has(service))
            names += service.apiUrl.isEmpty() ? TtsProvider(service).showName() : hosts::hostOf(service.apiUrl);
    }
    for (size_t i = 0; i < std::size(sourceTables); ++i) {
        for (const auto& [key, login] : sources[i].asKeyValueRange()) {
            // An unknown key gives empty headers, which differ from those of a login. The texts
            // are compared as they stand, so the same headers in another order count as different.
            if (here.sources[i].value(key).headers != login.headers)
                names += siteOf(login.address);
        }
    }
    return names;
}

// A source as it may come in: the one that is here if that has a login, else itself without any.
Json cleaned(Json source, const char* key, const QHash<QString, SourceLogin>& here)
{
    // The whole source from here replaces the coming one, even if that has no login. To put just
    // the header from here into it would hand the login to the rules that came along.
    if (const Json own = here.value(textOf(at(source, key)).value_or(QString())).record; !own.is_null())
        return own;
    if (const QString headers = textOf(at(source, "header")).value_or(QString()); hasLogin(headers))
        source["header"] = withoutLogin(headers);
    return source;
}

// The source that a book brings along, as text.
QString cleanedCopy(const QString& text, const Accounts& here)
{
    const Json source = parseJson(text).value_or(Json());
    const Json clean = cleaned(source, sourceTables[0].jsonKey, here.sources[0]);
    // Text without a change goes back as it was, since writing the JSON anew could alter its
    // spaces and make callers see a difference.
    return clean == source ? text : toText(clean);
}

// Adds the accounts here of which none comes.
void addAccounts(store::Connection& c, const Accounts& here)
{
    // Read from the same connection: when keepAccounts() calls this, it has emptied both tables,
    // so the accounts from here go in without a rival.
    const Accounts coming = Accounts::in(c);
    for (const WebDavItem& disk : here.disks) {
        // A disk is known by its name, so a coming one wins even with another password.
        if (std::ranges::find(coming.disks, DiskNotes::nameOf(disk), &DiskNotes::nameOf) != coming.disks.end())
            continue;
        const qint64 id = c.insert(store::tables::webdavItems, disk);
        // Gives the disk the id that it has here. If a coming disk has that id already, the update
        // is ignored and the new one stays: with 3 taken, the disk keeps, say, 8.
        c.execute("UPDATE OR IGNORE webdavItems SET id = ? WHERE id = ?", disk.id, id);
    }
    // A file in which nothing changes keeps its time.
    QList<TtsProviderFields> services = here.services;
    // A coming service stands in for the one from here if it has a key or if neither has. With a
    // key here and none there, the one from here goes in.
    services.removeIf([&](const TtsProviderFields& own) {
        return std::ranges::any_of(coming.services, [&](const TtsProviderFields& each) {
            return each.api == own.api && each.apiUrl == own.apiUrl && (hasKey(each) || !hasKey(own));
        });
    });
    if (!services.isEmpty())
        c.insertOrReplace(store::tables::ttsProvider, services);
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
            // This has to come before the sources from here are written: for a key in both, it
            // would otherwise put the coming headers, without login, over the ones from here.
            for (const auto& [key, login] : coming.sources[i].asKeyValueRange())
                c.execute(store::Sql(sql.toUtf8(), withoutLogin(login.headers), key));
            for (const SourceLogin& own : here.sources[i]) {
                if (!own.record.is_null())
                    sourceTables[i].write(c, own.record);
            }
        }
        // Many books may share one copy of a source. Each distinct text is cleaned once, and the
        // update reaches the books that hold it.
        for (const QString& copy : c.column<QString>("SELECT DISTINCT book_source FROM books WHERE book_source <> ''")) {
            if (const QString source = cleanedCopy(copy, here); source != copy)
                c.execute("UPDATE books SET book_source = ? WHERE book_source = ?", source, copy);
        }
    });
}

// What is here stays when they are imported.
void dropExported(const QString& files, const Accounts& here)
{
    QFile::remove(exportOf(files, "tts_provider"));
    for (size_t i = 0; i < std::size(sourceTables); ++i) {
        const QString path = exportOf(files, sourceTables[i].name);
        Json rows = readExport(path);
        for (Json& row : rows)
            row = cleaned(std::move(row), sourceTables[i].jsonKey, here.sources[i]);
        // A table that wasn't exported gets no file. The rows may now hold logins from here, hence
        // the rights for the owner alone.
        if (!rows.empty())
            saveFile(path, toUtf8(rows), ownerOnly);
    }
    Json books = readExport(exportOf(files, "books"));
    for (Json& book : books) {
        if (const auto copy = textOf(at(book, "bookSource")); copy && !copy->isEmpty())
            book["bookSource"] = cleanedCopy(*copy, here);
    }
    if (!books.empty())
        saveFile(exportOf(files, "books"), toUtf8(books), ownerOnly);
}

Task<bool> askToTake(QStringList names)
{
    constexpr qsizetype kMostNames = 20;
    names.sort();
    // Of 23 names the first 20 are shown, followed by "…", while the number in the question is
    // still 23.
    const QString shown
        = names.mid(0, kMostNames).join(Trans::tr("common_nameSeparator")) + (names.size() > kMostNames ? u" …"_qs : QString());
    const Question question {Trans::tr("backup_logins_title"),
        Trans::tr("backup_logins_question", {{"m", QString::number(names.size())}, {"names", shown}}),
        {{Trans::tr("backup_logins_keep")}, {Trans::tr("backup_logins_take"), Question::Tone::danger}}};
    // Answers count from 0, so 1 is the second button, to take the logins; another result keeps
    // the ones from here.
    co_return co_await Screen::shared().ask(question) == 1;
}

}

// Gives true when the user was asked and chose the coming logins, and false also when there was
// nothing to ask. Own files skip the question, but missing accounts are still added to their
// database.
Task<bool> ComingLogins::ask(QString files, bool areOwn)
{
    const QString database = files + '/' + LibraryFiles::dataFile;
    const bool hasDatabase = QFileInfo::exists(database);
    QStringList names = co_await runOnPool([files] {
        // Must come first: what is removed here is neither compared below nor imported.
        dropMisnamed(files);
        return otherSites(files);
    });
    Accounts here;
    try {
        // If this fails, the accounts here stay empty: each coming login then counts as different,
        // and there is nothing from here to add.
        here = co_await Dbm::dataDatabase()->run(&Accounts::in);
    } catch (...) {
        // The library here may be broken, and the reason why the user wants another one.
        qWarning().noquote() << "-->" << currentErrorText();
    }
    const QList<Accounts> coming = co_await runOnPool([=] {
        QList<Accounts> coming {Accounts::inExports(files)};
        // The connection closes at the end of the statement, before the file is opened again below
        // for changes.
        if (hasDatabase)
            coming += Accounts::in(*std::make_unique<store::Connection>(database, store::Connection::Mode::existing));
        return coming;
    });
    for (const Accounts& accounts : coming)
        names += accounts.othersThan(here);
    names.removeDuplicates();
    names.removeAll(QString());
    if (areOwn)
        names.clear();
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
    // No cookies came, or ask() removed them with the refused logins: then the ones from here
    // aren't written into the folder either.
    if (!QFileInfo::exists(path))
        return;
    QList<QNetworkCookie> cookies = CookieJar::read(path);
    const Cookies coming = bySite(cookies);
    for (const QNetworkCookie& cookie : CookieJar::read(LibraryFiles::placeOf(cookieFile))) {
        // A site's cookies come either from the file or from here and aren't mixed, as parts of
        // two sessions might not fit together.
        if (!coming.contains(CookieJar::siteOf(cookie)))
            cookies += cookie;
    }
    saveFile(path, CookieJar::textOf(cookies), ownerOnly);
}

}
