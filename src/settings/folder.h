// Where the program keeps its files: the data root in the user's documents folder, the platform's folders, and the
// named folders below them.
#pragma once

#include <QFile>
#include <QString>

#include <optional>

namespace reader {

namespace FsEntities {

// Creates the data root, and moves into it what an older installation kept in the documents folder. Called once at
// start-up, before anything else touches the files. Throws when the root can't be made or a move fails; the next
// start then goes on with the move. Throws LibraryAwayError, too: after `leaveLibrary` it begins in the other place.
void initDirs();
void leaveLibrary();

QString documentsPath();
QString rootPath();
// Private to this user, so that several users of one machine don't meet in it.
QString tempPath();
// Empty: desktops have no such folder.
QString libraryPath();
QString cachePath();
QString supportPath();

// Whether the file takes part in the synchronisation with the user's cloud folder.
bool canNetSync(const QString& path);

}

// A folder of the program, created when it is first used.
class Folder {
public:
    // Below the data root when no base is given; the empty name means the base itself.
    explicit Folder(QString name, std::optional<QString> base = std::nullopt);

    // Throws when the folder can't be created.
    QString directory() const;
    QString filePath(const QString& fileName) const;
    QFile file(const QString& fileName) const { return QFile(filePath(fileName)); }
    bool existsSync(const QString& fileName) const;

    static Folder doc() { return Folder(QString()); }
    static Folder book() { return Folder(QStringLiteral("book")); }
    static Folder content() { return Folder(QStringLiteral("content")); }
    static Folder cover() { return Folder(QStringLiteral("cover")); }
    static Folder data() { return Folder(QStringLiteral("data")); }
    static Folder font() { return Folder(QStringLiteral("font")); }
    static Folder image() { return Folder(QStringLiteral("image")); }
    static Folder music() { return Folder(QStringLiteral("music")); }
    static Folder onnx() { return Folder(QStringLiteral("onnx")); }
    static Folder vocoder() { return Folder(QStringLiteral("vocoder")); }
    static Folder theme() { return Folder(QStringLiteral("theme")); }
    static Folder avatar() { return Folder(QStringLiteral("avatar")); }
    static Folder reinstall() { return Folder(QStringLiteral(".reinstall")); }
    static Folder temp() { return Folder(QStringLiteral("reader"), FsEntities::tempPath()); }
    static Folder voice() { return Folder(QStringLiteral("voice"), FsEntities::cachePath()); }

private:
    QString m_name;
    std::optional<QString> m_base;
};

// The user's own picture.
inline QString kAvatarFile() { return Folder::avatar().filePath(QStringLiteral("avatar.png")); }

}
