#include "books/backup/takeover.h"

#include "base/events.h"
#include "base/save_file.h"
#include "books/backup/coming_logins.h"
#include "books/backup/library_files.h"
#include "books/backup/reading_time_file.h"
#include "books/backup/reinstall.h"
#include "books/file_copy.h"
#include "books/import/import_error.h"
#include "model/book_props.h"
#include "net/cookie_jar.h"
#include "net/cookie_store.h"
#include "settings/prefs.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"
#include "store/foreign_file.h"
#include "store/quarantine.h"
#include "store/reader_database.h"
#include "store/sql_faults.h"
#include "store/tables.h"

#include <QDir>
#include <QDirIterator>

#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

namespace reader {

namespace {

namespace fs = std::filesystem;

constexpr const char* kJournals[] = {"-journal", "-wal", "-shm"};
const QString reinstallFolder = QStringLiteral(".reinstall");

fs::path native(const QString& path) { return QFile::encodeName(path).toStdString(); }

// --- Checks

QStringList filesIn(const QString& folder)
{
    QStringList files;
    QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (entries.hasNext())
        files += entries.next().mid(folder.size() + 1);
    return files;
}

// The databases among the files.
QStringList librariesIn(const QString& files)
{
    QStringList paths {files + '/' + LibraryFiles::dataFile, files + '/' + LibraryFiles::contentFile};
    paths.removeIf([](const QString& path) { return !QFileInfo::exists(path); });
    return paths;
}

// Whoever made them may have put anything there. Comes first: a link could lead to the library itself.
void disarm(const QString& files)
{
    QDirIterator entries(
        files, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        entries.next();
        if (entries.fileInfo().isSymLink())
            QFile::remove(entries.filePath());
    }
    try {
        for (const QString& path : librariesIn(files))
            store::keepKnownTables(path);
    } catch (const store::SqlError& error) {
        qWarning().noquote() << "-->" << error.what();
        if (store::isCorrupt(error))
            throw ImportError("import_failure_damaged");
        throw;
    }
}

// A file without anything in it passes for a sound database.
bool isLibrary(const QString& path, const QByteArray& table)
{
    if (QFileInfo(path).size() == 0 || store::isDatabaseCorrupt(path))
        return false;
    store::Connection connection(path, store::Connection::Mode::existing);
    return connection.value<qint64>({"SELECT count(1) FROM sqlite_master WHERE type = 'table' AND name = ?", QString(table)}) > 0
        && connection.value<qint64>("PRAGMA user_version").value_or(0) > 0;
}

void checkDatabases(const QString& files)
{
    for (const auto& [name, table] : {std::pair(LibraryFiles::dataFile, "books"), {LibraryFiles::contentFile, "readRecord"}}) {
        const QString path = files + '/' + name;
        if (QFileInfo::exists(path) && !isLibrary(path, table))
            throw ImportError("import_failure_damaged");
    }
}

// What a new version has to change in the tables, it changes here: a file in which it fails never gets in.
Task<> upgrade(QString files)
{
    const QString data = files + '/' + LibraryFiles::dataFile, content = files + '/' + LibraryFiles::contentFile;
    QList<std::shared_ptr<store::ReaderDatabase>> databases;
    if (QFileInfo::exists(data))
        databases += std::make_shared<store::DataDatabase>(data);
    if (QFileInfo::exists(content))
        databases += std::make_shared<store::ContentDatabase>(content);
    for (const auto& database : std::as_const(databases)) {
        co_await database->run([](store::Connection&) { });
        co_await database->close();
    }
}

// Journals and what has no place in the library.
void dropStrangers(const QString& files)
{
    QDirIterator entries(
        files, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QString path = entries.next();
        if (!entries.fileInfo().isDir() && !LibraryFiles::isPart(path.mid(files.size() + 1)))
            QFile::remove(path);
    }
    if (filesIn(files).isEmpty())
        throw ImportError("backup_restore_noBackup");
}

// Writing all files to the disk at once takes less time than each by itself.
void flush(const QString& folder)
{
    const int handle = open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isFlushed = handle >= 0 && syncfs(handle) == 0;
    const int reason = errno;
    if (handle >= 0)
        close(handle);
    if (!isFlushed)
        throw Error(folder + u": "_qs + qt_error_string(reason));
}

// The reading time of this device stays.
void keepReadingTime(const QString& files)
{
    const QString path = files + '/' + LibraryFiles::contentFile;
    const QString current = LibraryFiles::placeOf(LibraryFiles::contentFile);
    if (!QFileInfo::exists(path) || !QFileInfo::exists(current))
        return;
    store::Connection connection(path, store::Connection::Mode::existing);
    // The library's may be broken, and the reason why the user wants another one.
    ReadingTimeFile::addRecords(connection, current);
}

// When no files of books come, those here stay, which may be others than the coming library has cut. Whoever opens such a book
// has it cut anew.
void dropCutsOfOtherFiles(const QString& files)
{
    const QString coming = files + '/' + LibraryFiles::dataFile;
    if (!QFileInfo::exists(coming) || QFileInfo::exists(files + u"/book"_qs))
        return;
    store::Connection library(coming, store::Connection::Mode::existing);
    library.execute("ATTACH ? AS own", LibraryFiles::placeOf(LibraryFiles::dataFile));
    // The last chapter ends with the text, whatever the contents rule.
    const QByteArray ends = "SELECT book_url, max(\"end\") FROM %.chapters WHERE book_url IN ? GROUP BY 1";
    const QByteArray others = QByteArray(ends).replace('%', "own") + " EXCEPT " + QByteArray(ends).replace('%', "main");
    const QStringList here = filesIn(Folder::book().directory());
    library.execute({"DELETE FROM chapters WHERE book_url IN (SELECT book_url FROM (" + others + "))", here, here});
}

// The reading time that comes joins what is here: the databases are in their places by now.
void addReadingTime(const QString& files)
{
    const QString path = files + '/' + ReadingTimeFile::path;
    if (!QFileInfo::exists(path))
        return;
    store::Connection connection(LibraryFiles::placeOf(LibraryFiles::contentFile), store::Connection::Mode::existing);
    ReadingTimeFile::addTo(connection, path);
}

// The local books of which the library had other chapters, maybe by another contents rule.
QStringList cutOtherwise(const QString& old)
{
    QStringList books;
    const QString before = old + '/' + LibraryFiles::dataFile;
    if (!QFileInfo::exists(before))
        return books;
    // The library that was replaced may be a damaged one.
    guarded("looking for books that were cut otherwise", [&] {
        store::Connection connection(LibraryFiles::placeOf(LibraryFiles::dataFile), store::Connection::Mode::existing);
        connection.execute("ATTACH ? AS old", before);
        books = connection.column<QString>({"SELECT DISTINCT book_url FROM old.chapters AS before WHERE book_url IN ? "
                                            "AND book_url IN (SELECT book_url FROM main.books) AND NOT EXISTS "
                                            "(SELECT 1 FROM main.chapters AS now WHERE now.url = before.url AND now.book_url "
                                            "= before.book_url AND now.start = before.start AND now.\"end\" = before.\"end\")",
            filesIn(Folder::book().directory())});
    });
    return books;
}

// The texts that are stored here are all that would still tell of the edition that was replaced. New ones are cut from the new
// file when it is read.
void dropTextsOfReplacedBooks(const QString& old)
{
    const QString content = LibraryFiles::placeOf(LibraryFiles::contentFile);
    // The texts came with their books.
    if (QFileInfo::exists(old + '/' + LibraryFiles::contentFile) || !QFileInfo::exists(content))
        return;
    const QString books = old + u"/book"_qs;
    QStringList replaced = filesIn(books);
    replaced.removeIf([&](const QString& name) { return haveSameContent(books + '/' + name, Folder::book().filePath(name)); });
    replaced += cutOtherwise(old);
    if (replaced.isEmpty())
        return;
    store::Connection connection(content, store::Connection::Mode::existing);
    connection.transaction([&] { return ChapterContentDbm::removeBooks(connection, replaced); });
    // A backup for a new installation brings no chapters with the files.
    if (Reinstall::isUnfinished()) {
        store::Connection library(LibraryFiles::placeOf(LibraryFiles::dataFile), store::Connection::Mode::existing);
        library.execute({"DELETE FROM chapters WHERE book_url IN ?", replaced});
    }
}

// A shelf that comes marks the chapters whose texts lie where it comes from.
void markTexts()
{
    const QString data = LibraryFiles::placeOf(LibraryFiles::dataFile);
    QFile file(data);
    if (!file.exists())
        return;
    const QDateTime time = QFileInfo(data).lastModified();
    {
        store::Connection connection(data, store::Connection::Mode::existing);
        // Local books are cut from their files.
        QStringList cut = connection.column<QString>("SELECT book_url FROM books");
        cut.removeIf([](const QString& url) { return !QFileInfo(BookProps::file({.bookUrl = url})).isFile(); });
        connection.execute("ATTACH ? AS texts", LibraryFiles::placeOf(LibraryFiles::contentFile));
        connection.execute(
            "UPDATE chapters SET is_gain = NOT is_gain WHERE book_url NOT IN ? AND is_gain <> EXISTS (SELECT 1 "
            "FROM texts.chapter_contents AS text WHERE text.url = chapters.url AND text.book_url = chapters.book_url)",
            cut);
    }
    // The library is still the one on the net disk, which knows it by this time.
    if (file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        file.setFileTime(time, QFileDevice::FileModificationTime);
}

// --- Moves. "ready" says that the files are complete: from then on they go in, also after a new start. What they replace lies in
// "old" until all are in; "undo" says that it comes back.

struct Moves {
    explicit Moves(const QString& folder)
        : files(folder + "/files")
        , old(folder + "/old")
        , ready(folder + "/ready")
        , undo(folder + "/undo")
    {
    }

    void begin() const { saveFile(ready, {}); }

    void forward()
    {
        // Exports of an earlier backup don't belong to these.
        if (QFileInfo(files + '/' + reinstallFolder).isDir())
            replace(reinstallFolder);
        for (const QString& path : filesIn(files)) {
            if (path != ReadingTimeFile::path)
                replace(path);
        }
        // The reading time comes last: when the program ends meanwhile, the next start finds it here once more.
        if (QFileInfo::exists(files + '/' + ReadingTimeFile::path)) {
            guarded("adding the reading time", [&] { addReadingTime(files); });
            replace(ReadingTimeFile::path);
        }
        guarded("dropping the texts of replaced books", [&] { dropTextsOfReplacedBooks(old); });
        guarded("marking the chapters whose texts are here", markTexts);
        QFile::remove(ready);
    }

    // Needs no room on the disk, which may be full.
    void back()
    {
        if (!QFileInfo::exists(undo))
            move(ready, undo);
        for (const QString& path : std::as_const(m_new))
            QFile::remove(LibraryFiles::placeOf(path));
        if (QFileInfo(old + '/' + reinstallFolder).isDir()) {
            QDir(LibraryFiles::placeOf(reinstallFolder)).removeRecursively();
            move(old + '/' + reinstallFolder, LibraryFiles::placeOf(reinstallFolder));
        }
        // Journals come before the files to which they belong: their names are longer.
        QStringList paths = filesIn(old);
        std::ranges::sort(paths, std::greater());
        for (const QString& path : std::as_const(paths))
            move(old + '/' + path, LibraryFiles::placeOf(path));
        QFile::remove(undo);
    }

    bool isUnderWay() const { return QFileInfo::exists(ready) || QFileInfo::exists(undo); }

    QString files, old, ready, undo;

private:
    void replace(const QString& path)
    {
        const QString target = LibraryFiles::placeOf(path);
        // A file never takes the place of a folder, nor one in it.
        if (!QDir().mkpath(QFileInfo(target).path()) || (QFileInfo(target).isDir() && path != reinstallFolder))
            throw Error(target + u": not writable"_qs);
        if (path.endsWith(u".sqlite")) {
            for (const char* journal : kJournals) {
                if (QFileInfo::exists(target + journal))
                    keep(path + journal);
            }
        }
        if (QFileInfo::exists(target))
            keep(path);
        else
            m_new += path;
        move(files + '/' + path, target);
    }

    void keep(const QString& path) const
    {
        QDir().mkpath(QFileInfo(old + '/' + path).path());
        move(LibraryFiles::placeOf(path), old + '/' + path);
    }

    // A folder of the library may be a link to another disk.
    static void move(const QString& from, const QString& to)
    {
        std::error_code error;
        fs::rename(native(from), native(to), error);
        if (error == std::errc::cross_device_link && QFileInfo(from).isFile()) {
            copyFile(from, to);
            // A net disk knows the file by its time.
            fs::last_write_time(native(to), fs::last_write_time(native(from), error), error);
            QFile::remove(from);
        } else if (error) {
            throw Error(to + u": "_qs + QString::fromStdString(error.message()));
        }
    }

    QStringList m_new;
};

void finish(const QString& folder)
{
    Moves moves(folder);
    if (QFileInfo::exists(moves.undo)) {
        moves.back();
    } else if (QFileInfo::exists(moves.ready)) {
        qInfo().noquote() << "--> going on with the files in" << folder;
        try {
            moves.forward();
        } catch (...) {
            moves.back();
            throw;
        }
    }
    QDir(folder).removeRecursively();
}

void moveIn(const QString& folder)
{
    Moves moves(folder);
    keepReadingTime(moves.files);
    guarded("comparing the chapters of files", [&] { dropCutsOfOtherFiles(moves.files); });
    ComingLogins::keepOtherSites(moves.files);
    moves.begin();
    try {
        moves.forward();
    } catch (...) {
        moves.back();
        throw;
    }
}

// What is to come back lies there, until the next start has seen to it.
void empty(const QString& folder)
{
    if (Moves(folder).isUnderWay())
        throw Error(folder + u": the program has to start anew first"_qs);
    QDir(folder).removeRecursively();
}

int s_edition = 0;

// Everything that a screen may show can be another one now.
void tellAll()
{
    const auto fire = [](auto... events) { (Event::bus().fire(events), ...); };
    fire(ShelfEvent {}, GroupEvent {}, SourceEvent {true}, RssSourceEvent {}, ReplaceRuleEvent {}, TxtTocRuleEvent {},
        RoleRuleEvent {}, BookmarkEvent {}, CacheBookEvent {}, DownTaskEvent {}, VoiceEvent {}, ThemeEvent {});
    fire(SiteEvent {SiteType::favorite}, SiteEvent {SiteType::history}, SiteEvent {SiteType::engine});
    fire(DataChangeEvent {{"search_keyword", "webdav_item", "speech_record", "tts_provider"}});
    for (const ImportType type : {ImportType::font, ImportType::image, ImportType::music, ImportType::onnx, ImportType::theme})
        fire(FileEvent {{}, type});
}

}

QString Takeover::restored()
{
    const QString root = QFileInfo(FsEntities::rootPath()).canonicalFilePath();
    return (root.isEmpty() ? FsEntities::rootPath() : root) + QStringLiteral(".restored");
}

QString Takeover::received(qint64 account)
{
    return LibraryFiles::workFolder() + QStringLiteral("/received") + QString::number(account);
}

SerialExecutor& Takeover::turns()
{
    static SerialExecutor turns;
    return turns;
}

int Takeover::edition() { return s_edition; }

Task<> Takeover::prepare() const
{
    co_await runOnPool([folder = m_folder, files = filesFolder()] {
        empty(folder);
        // The folder will hold passwords.
        if (!QDir().mkpath(files) || !QFile::setPermissions(folder, ownerOnly | QFile::ExeOwner))
            throw Error(folder + u": not writable"_qs);
    });
}

Task<> Takeover::drop() const
{
    co_await runOnPool([folder = m_folder] { guarded("removing what isn't needed", [&] { empty(folder); }); });
}

Task<> Takeover::whileHeld(Work work)
{
    const auto jar = CookieStore::cookieJar();
    co_await Prefs::box().whileHeld([=] { return jar ? jar->whileHeld(work) : work(); });
}

Task<> Takeover::check() const
{
    const QString files = filesFolder();
    co_await runOnPool([files] {
        disarm(files);
        checkDatabases(files);
    });
    co_await upgrade(files);
    co_await runOnPool([files] { dropStrangers(files); });
}

Task<> Takeover::run() const
{
    const QString folder = m_folder;
    co_await runOnPool([files = filesFolder()] { flush(files); });
    try {
        // The reading time that comes needs a place.
        co_await Dbm::contentDatabase()->run([](store::Connection&) { });
    } catch (...) {
        // The database here may be broken, and the reason why the user wants another one.
        qWarning().noquote() << "-->" << currentErrorText();
    }
    const auto turn = co_await turns().turn();
    ++s_edition;
    co_await whileHeld([folder] { return Dbm::whileClosed([folder] { moveIn(folder); }); });
    tellAll();
    co_await drop();
}

void Takeover::finishAll()
{
    QStringList folders {restored()};
    const QDir work(LibraryFiles::workFolder());
    for (const QString& name : work.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot))
        folders += work.filePath(name);
    for (const QString& folder : std::as_const(folders))
        guarded("taking over files", [&] { finish(folder); });
    // The work folder goes only when nothing is left in it.
    QDir().rmdir(work.path());
}

}
