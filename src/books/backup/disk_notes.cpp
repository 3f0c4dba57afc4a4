/*
 * Keeps one JSON file for each net disk, in a folder below the support path, with the files known
 * to lie on both sides, and the sizes and times that each side gives them. read() makes a
 * DiskNotes of it, and knows(), isSame() and hasSent() then answer from that value without
 * touching a file. Changes go through change(), or through disown() for many disks, and both hold
 * s_mutex from reading to writing, so that none overwrites another's. Accounts lie beside the
 * notes as files of their own until putBackAccounts() brings them into the database.
 */
#include "books/backup/disk_notes.h"

#include "base/events.h"
#include "base/save_file.h"
#include "base/string_ext.h"
#include "model/json_fields.h"
#include "settings/folder.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/quarantine.h"
#include "store/reader_database.h"
#include "store/tables.h"

#include <QDir>
#include <QMutex>

namespace reader {

namespace {

const Folder& folder()
{
    static const Folder folder(QStringLiteral("disks"), FsEntities::supportPath());
    return folder;
}

// A backup may come back while an upload notes what it sends.
QMutex s_mutex;

// A file that is missing or can't be parsed gives a default Json and no error, so a disk without
// notes is read like any other.
Json readJson(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? parseJson(file.readAll()).value_or(Json()) : Json();
}

WebDavItem accountOf(const Json& json)
{
    return {.id = jsonFields::number(json, "id"),
        .url = jsonFields::text(json, "url"),
        .name = jsonFields::text(json, "name"),
        .username = jsonFields::text(json, "username"),
        .password = jsonFields::text(json, "password"),
        .extra = jsonFields::text(json, "extra"),
        .reserved = jsonFields::text(json, "reserved"),
        .enable = jsonFields::number(json, "enable", 1)};
}

// The keys are parameters because one entry describes both sides under a single path: "size" and
// "modified" for there, "sizeHere" and "modifiedHere" for here.
LibraryFile fileOf(const Json& json, const char* size, const char* modified)
{
    return {jsonFields::text(json, "path"), jsonFields::number(json, size),
        QDateTime::fromMSecsSinceEpoch(jsonFields::number(json, modified))};
}

QHash<QString, SharedFile> filesOf(const Json& list)
{
    QHash<QString, SharedFile> files;
    for (const Json& each : list) {
        const LibraryFile there = fileOf(each, "size", "modified");
        // Older versions gave the files here the times that they have there.
        const bool hasOwn = each.contains("modifiedHere");
        // An entry without times of its own gets the same values on both sides. A missing
        // "foreign" counts as false. When a path comes twice, the later entry stays.
        files[there.path] = {there, hasOwn ? fileOf(each, "sizeHere", "modifiedHere") : there, at(each, "foreign") == true};
    }
    return files;
}

Json listOf(const QHash<QString, SharedFile>& files)
{
    // Starts as an array, since a default Json would be written as null when there are no files.
    // Times go out in milliseconds, which is also how exactly LibraryFile::isSame compares them.
    Json list = Json::array();
    for (const auto& [there, here, isForeign] : files)
        list.push_back(Json {{"path", there.path}, {"size", there.size}, {"modified", there.modified.toMSecsSinceEpoch()},
            {"sizeHere", here.size}, {"modifiedHere", here.modified.toMSecsSinceEpoch()}, {"foreign", isForeign}});
    return list;
}

// A file that was set aside has the time of its last change. Only the system knows when it got its name.
bool isDamagedSince(const QDateTime& time)
{
    return std::ranges::any_of(std::array {LibraryFiles::dataFile, LibraryFiles::contentFile}, [&](const QString& name) {
        const QString damaged = store::lastSetAside(LibraryFiles::placeOf(name));
        return !damaged.isEmpty() && QFileInfo(damaged).metadataChangeTime() > time;
    });
}

// Finds the account by address and user name, not by id, because ids differ between libraries. A
// match keeps the id it has here and takes over the other fields.
void putBack(store::Connection& connection, WebDavItem account)
{
    const QList<WebDavItem> others = connection.select(store::tables::webdavItems);
    for (const WebDavItem& other : others) {
        if (DiskNotes::nameOf(other) != DiskNotes::nameOf(account))
            continue;
        account.id = other.id;
        // A library in which nothing changes is still the one on the disk.
        if (account.toJson() != other.toJson())
            connection.replace(store::tables::webdavItems, account);
        return;
    }
    // The new row then gets the id that the account had before, unless another account holds it.
    // With 1 and 2 taken, an account of id 3 becomes 3 again; with 3 taken, it keeps the id from
    // the insert.
    const qint64 id = connection.insert(store::tables::webdavItems, account);
    if (std::ranges::none_of(others, [&](const WebDavItem& other) { return other.id == account.id; }))
        connection.execute({"UPDATE webdavItems SET id = ? WHERE id = ?", account.id, id});
}

}

QString DiskNotes::nameOf(const WebDavItem& account)
{
    // Spaces around the address and a slash at its end make no difference, so "/dav/" and "/dav"
    // with one user name are the same account. The line break keeps address and user name apart:
    // "ab" with "c" isn't "a" with "bc".
    return StringExt::md5Code(StringExt::uriRemoveTrailingSlash(account.url.trimmed()) + '\n' + account.username);
}

QString DiskNotes::nameOfDisk(const QByteArray& id, const WebDavItem& account)
{
    if (id.isEmpty())
        return nameOf(account);
    const QString name = StringExt::md5Code(QString::fromUtf8(id));
    // Takes over the notes from before the disk had an identifier. Notes that are there already stay.
    QFile::rename(folder().filePath(nameOf(account) + ".json"), folder().filePath(name + ".json"));
    return name;
}

// Takes no lock itself: change() and disown() call it while they hold s_mutex, which can't be
// locked twice by one thread.
DiskNotes DiskNotes::read(const QString& disk)
{
    DiskNotes notes;
    const QString path = folder().filePath(disk + ".json");
    const Json json = readJson(path);
    // Measured by the time of the notes' own file, so any later write of the notes ends this
    // state.
    notes.isBeforeDamage = isDamagedSince(QFileInfo(path).lastModified());
    notes.isEmpty = at(json, "empty") == true;
    notes.files = filesOf(at(json, "files"));
    notes.waiting = filesOf(at(json, "waiting"));
    notes.upload = jsonFields::text(json, "upload");
    // Three cases: a list gives its names, false gives none, and notes without "own" that know the
    // library's database get an empty name, with which isOwn() accepts any account.
    const Json owners = at(json, "own");
    for (const Json& owner : owners.is_array() ? owners : Json::array())
        notes.owners += textOf(owner).value_or(QString());
    // Older versions didn't ask whose the logins are.
    if (!owners.is_array() && owners != false && notes.files.contains(LibraryFiles::dataFile))
        notes.owners += QString();
    return notes;
}

void DiskNotes::write(const QString& disk) const
{
    // "own" is written as a list even when it is empty. Without it, read() would take the notes
    // for those of an older version and accept any account.
    Json json {
        {"empty", isEmpty}, {"files", listOf(files)}, {"waiting", listOf(waiting)}, {"own", Json::array()}, {"upload", upload}};
    for (const QString& owner : owners)
        json["own"].push_back(owner);
    saveFile(folder().filePath(disk + ".json"), toUtf8(json), ownerOnly);
}

bool DiskNotes::knows(const LibraryFile& there) const
{
    const auto isNoted = [&](const SharedFile& file) { return there.isSame(file.there) && !file.isForeign; };
    return isNoted(files.value(there.path)) || isNoted(waiting.value(there.path));
}

// Files are the same when size and time agree directly, or when both sides still look as noted.
// Say 500 bytes have time 1000 here and 7000 there, and the notes hold that pair: they are the
// same until either side changes. isForeign doesn't matter here, as it only decides about
// replacing.
bool DiskNotes::isSame(const LibraryFile& here, const LibraryFile& there) const
{
    const auto isNoted = [&](const SharedFile& file) { return there.isSame(file.there) && here.isSame(file.here); };
    return here.isSame(there) || isNoted(files.value(here.path)) || isNoted(waiting.value(here.path));
}

bool DiskNotes::hasSent(const LibraryFile& here, const LibraryFile& there) const
{
    const SharedFile sent = waiting.value(here.path);
    return here.isSame(sent.here) && there.size == sent.there.size;
}

QList<LibraryFile> DiskNotes::asThere(QList<LibraryFile> here, const FilesByPath& there) const
{
    // A file that differs keeps its own size and time, so a later comparison with the disk still
    // finds the difference.
    for (LibraryFile& file : here) {
        if (const auto found = there.constFind(file.path); found != there.cend() && isSame(file, *found))
            file = {file.path, found->size, found->modified};
    }
    return here;
}

// The callback runs on the pool while the mutex is held. It must not call disown(), which would
// wait for the same mutex forever.
Task<> DiskNotes::change(QString disk, std::function<void(DiskNotes&)> change)
{
    co_await runOnPool([=] {
        guarded("noting what is on a net disk", [&] {
            const QMutexLocker lock(&s_mutex);
            DiskNotes notes = read(disk);
            change(notes);
            notes.write(disk);
        });
    });
}

Task<> DiskNotes::remember(QString disk, QList<SharedFile> files)
{
    try {
        // Counted outside change(), whose guard doesn't cover it, hence the try around both. The
        // result is only noted when the database is among the files, since other files say nothing
        // about the books there.
        const bool isEmpty = co_await Dbm::book().count() == 0;
        co_await change(disk, [=](DiskNotes& notes) {
            for (const SharedFile& file : files) {
                notes.files[file.there.path] = file;
                if (file.there.path == LibraryFiles::dataFile)
                    notes.isEmpty = isEmpty;
            }
        });
    } catch (...) {
        printFailure(QStringLiteral("noting what is on a net disk"), std::current_exception());
    }
}

Task<> DiskNotes::rememberWaiting(QString disk, SharedFile file)
{
    return change(disk, [=](DiskNotes& notes) {
        notes.waiting[file.there.path] = file;
        // Nobody knows which of the two shelves lies there until this upload has ended.
        if (file.there.path == LibraryFiles::dataFile)
            notes.isEmpty = false;
    });
}

Task<> DiskNotes::rememberOwner(QString disk, WebDavItem account)
{
    return change(disk, [name = nameOf(account)](DiskNotes& notes) {
        // The empty name goes as soon as one account has proved itself; from then on only accounts
        // noted by name count as the user's own.
        notes.owners.removeAll(QString());
        if (!notes.owners.contains(name))
            notes.owners += name;
    });
}

void DiskNotes::disown(const QString& except)
{
    const QMutexLocker lock(&s_mutex);
    const QDir notes(folder().directory());
    for (const QString& name : notes.entryList({QStringLiteral("*.json")}, QDir::Files)) {
        // Cuts off ".json", which read() and write() add again.
        const QString disk = name.chopped(5);
        if (disk == except)
            continue;
        DiskNotes each = read(disk);
        // Cleared as well, so that a library from elsewhere can't rely on what was noted for the
        // one before it.
        each.isEmpty = false;
        for (auto* files : {&each.files, &each.waiting}) {
            for (SharedFile& file : *files)
                file.isForeign = true;
        }
        each.write(disk);
    }
}

void DiskNotes::keepAccount(const WebDavItem& account)
{
    // The account holds a password, so only the owner may read the file.
    saveFile(folder().filePath(nameOf(account) + ".account"), toUtf8(account.toJson()), ownerOnly);
}

Task<> DiskNotes::putBackAccounts()
{
    const QDir notes(folder().directory());
    for (const QString& name : notes.entryList({QStringLiteral("*.account")}, QDir::Files)) {
        const WebDavItem account = accountOf(readJson(notes.filePath(name)));
        co_await Dbm::dataDatabase()->run(
            [account](store::Connection& c) { putBack(c, account); }, DataChangeEvent {{QStringLiteral("webdav_item")}});
        // Removed only after the database has the account. If the program ends between the two,
        // the next call finds the row by its name and adds no second one. If the database fails,
        // the file stays for another try.
        QFile::remove(notes.filePath(name));
    }
}

}
