#include "settings/folder.h"

#include "base/save_file.h"
#include "settings/folder_error.h"

#include <QDebug>
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <atomic>
#include <filesystem>

#include <sys/stat.h>
#include <unistd.h>

namespace reader {

namespace {

const QString kProgram = QStringLiteral("com.mirt.reader");
constexpr QFile::Permissions kOwnerOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;

// Stored books, images and settings are the user's own business, the account's tokens above all.
void makeFolder(const QString& path)
{
    if (QFileInfo(path).isDir())
        return;
    if (!QDir().mkpath(path))
        throw FolderError(path);
    QFile::setPermissions(path, kOwnerOnly);
}

// The names aren't left to the application's name: without one, the cache folder would be that of all programs.
QString platformFolder(QStandardPaths::StandardLocation location)
{
    const QString path = QStandardPaths::writableLocation(location);
    if (path.isEmpty())
        throw Error("the platform names no " + QStandardPaths::displayName(location) + " folder");
    return QDir::cleanPath(path);
}

// The library of the last start: a desktop that changes its language makes another documents folder, and leaves the old one with
// all that is in it.
struct Note {
    // Empty before the first start. Counted from the home folder, which may be moved or copied.
    QString documents;
    // The number by which the disk knows the library's folder, also when it is moved. Older versions didn't note it.
    quint64 number = 0;

    static QString path() { return FsEntities::supportPath() + QStringLiteral("/documents-folder"); }
    static Note read()
    {
        QFile file(path());
        if (!file.open(QFile::ReadOnly))
            return {};
        const QStringList lines = QString::fromUtf8(file.readAll()).split(u'\n');
        return {QDir::cleanPath(QDir::home().absoluteFilePath(lines[0])), lines.value(1).toULongLong()};
    }
    void write() const
    {
        saveFile(path(), (QDir::home().relativeFilePath(documents) + u'\n' + QString::number(number)).toUtf8());
    }
    bool operator==(const Note&) const = default;
};

quint64 numberOf(const QString& folder)
{
    struct stat found;
    return stat(QFile::encodeName(folder).constData(), &found) == 0 ? found.st_ino : 0;
}

// A folder that can't be written now is still the library.
bool hasLibrary(const QString& documents) { return QFileInfo(documents + '/' + kProgram).isDir(); }

// Whether the noted library lies there now, as far as one can tell.
bool isNoted(const Note& noted, const QString& documents)
{
    const bool isSame = noted.number == 0 || noted.number == numberOf(documents + '/' + kProgram);
    return noted.documents.isEmpty() || (hasLibrary(documents) && (noted.documents == documents || isSame));
}

// The program has begun with the library that lies there.
std::atomic<bool> s_isInUse = false;

// Whether the library's folder is gone. Its disk, or who moved it, may bring it back: an empty one would be in the way then.
bool isAway() { return s_isInUse && !QFileInfo(FsEntities::rootPath()).isDir(); }

// What is unpacked there may be larger than the memory, in which many systems keep /tmp.
QString largeTempFolder()
{
    const QString onDisk = QStringLiteral("/var/tmp");
    return !qEnvironmentVariableIsSet("TMPDIR") && QFileInfo(onDisk).isWritable() ? onDisk : QDir::tempPath();
}

QString privateTempFolder()
{
    const QString path = largeTempFolder() + '/' + kProgram + '-' + QString::number(getuid());
    QDir().mkdir(path, kOwnerOnly);
    struct stat found;
    if (lstat(QFile::encodeName(path), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == getuid()) {
        QFile::setPermissions(path, kOwnerOnly);
        return path;
    }
    // Everybody may write here, and somebody else took the name.
    QTemporaryDir folder(path + "-XXXXXX");
    if (!folder.isValid())
        throw Error("can't create a temporary folder: " + folder.errorString());
    folder.setAutoRemove(false);
    return folder.path();
}

void move(const QString& from, const QString& to)
{
    std::error_code error;
    std::filesystem::rename(QFile::encodeName(from).toStdString(), QFile::encodeName(to).toStdString(), error);
    if (error)
        throw Error("can't move " + from + " to " + to + ": " + QString::fromStdString(error.message()));
}

// An older installation kept everything directly in the documents folder. Its preference files tell it from folders
// of the user's own that happen to have the same names; they move last, and the root appears only when it is complete.
void createRoot(const QString& documents, const QString& root, const QString& unfinished)
{
    const QStringList preferences {"PrefsBox.bak", "PrefsBox.gs"};
    const auto isHere = [&](const QString& name) { return QFileInfo::exists(documents + '/' + name); };
    if (!QFileInfo::exists(unfinished) && std::none_of(preferences.begin(), preferences.end(), isHere))
        return makeFolder(root);

    makeFolder(unfinished);
    const QStringList folders {
        "book", "content", "cover", "data", "download", "font", "image", "music", "onnx", "vocoder", "own", "theme"};
    for (const QString& name : folders + preferences) {
        // What a start before this one has moved stays: the same name here is something newer.
        if (isHere(name) && !QFileInfo::exists(unfinished + '/' + name))
            move(documents + '/' + name, unfinished + '/' + name);
    }
    move(unfinished, root);
}

// Somebody made the root while a move was unfinished, an older version of the program perhaps.
void fillRoot(const QString& root, const QString& unfinished)
{
    for (const QString& name : QDir(unfinished).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        if (!QFileInfo::exists(root + '/' + name))
            move(unfinished + '/' + name, root + '/' + name);
    }
    QDir().rmdir(unfinished);
}

}

void FsEntities::initDirs()
{
    const QString root = rootPath();
    const Note noted = Note::read();
    if (!isNoted(noted, documentsPath()))
        throw LibraryAwayError(noted.documents + '/' + kProgram, root);
    const QString unfinished = root + ".moving";
    if (!QFileInfo(root).isDir())
        createRoot(documentsPath(), root, unfinished);
    else if (QFileInfo(unfinished).isDir())
        fillRoot(root, unfinished);
    QFile::setPermissions(root, kOwnerOnly);
    if (!QFileInfo(root).isWritable())
        throw FolderError(root);

    for (const QString& folder : {supportPath(), cachePath()}) {
        guarded("making a folder", [&] {
            makeFolder(folder);
            QFile::setPermissions(folder, kOwnerOnly);
        });
    }
    s_isInUse = true;
    guarded("noting where the library lies", [&] {
        if (const Note now {documentsPath(), numberOf(root)}; now != noted)
            now.write();
    });
    qInfo().noquote().nospace() << "doc: " << root << "\ntmp: " << tempPath() << "\ncache: " << cachePath()
                                << "\nsupport: " << supportPath();
}

void FsEntities::leaveLibrary() { QFile::remove(Note::path()); }

QString FsEntities::documentsPath()
{
    static const QString path = [] {
        const QString noted = Note::read().documents;
        return hasLibrary(noted) ? noted : platformFolder(QStandardPaths::DocumentsLocation);
    }();
    return path;
}

QString FsEntities::rootPath()
{
    static const QString path = documentsPath() + '/' + kProgram;
    return path;
}

QString FsEntities::tempPath()
{
    static const QString path = privateTempFolder();
    return path;
}

QString FsEntities::libraryPath() { return {}; }

QString FsEntities::cachePath()
{
    static const QString path = platformFolder(QStandardPaths::GenericCacheLocation) + '/' + kProgram;
    return path;
}

QString FsEntities::supportPath()
{
    static const QString path = platformFolder(QStandardPaths::GenericDataLocation) + '/' + kProgram;
    return path;
}

bool FsEntities::canNetSync(const QString& path)
{
    static const QStringList folders {"book", "content", "cover", "data", "download", "font", "image", "music", "onnx", "own",
        "vocoder", "theme", "read_record"};
    static const QStringList files {"PrefsBox", "read_record"};
    const QString relative = QDir(rootPath()).relativeFilePath(QFileInfo(path).absoluteFilePath());
    // A file of a folder's name would stand in its way for ever.
    return relative.contains(u'/') ? folders.contains(relative.section(u'/', 0, 0))
                                   : relative.contains(u'.') && files.contains(relative.section(u'.', 0, 0));
}

Folder::Folder(QString name, std::optional<QString> base) : m_name(std::move(name)), m_base(std::move(base)) { }

QString Folder::directory() const
{
    QString path = m_base.value_or(FsEntities::rootPath());
    if (!m_name.isEmpty())
        path += '/' + m_name;
    // A folder that is made on the way to another would be open to others.
    if (m_base)
        makeFolder(*m_base);
    if (m_base || !isAway())
        makeFolder(path);
    return path;
}

QString Folder::filePath(const QString& fileName) const { return directory() + '/' + fileName; }

bool Folder::existsSync(const QString& fileName) const { return QFileInfo(filePath(fileName)).isFile(); }

}
