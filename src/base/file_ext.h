// What a path tells of its file, and operations on files that give an answer where others would fail.
#pragma once

#include "base/task.h"

#include <QDir>
#include <QString>

namespace reader {

// With the platform's own separators.
inline QString platformPath(const QString& path) { return QDir::toNativeSeparators(path); }

namespace FileExt {

// In lower case, with the dot.
QString extension(const QString& path);
bool belongTo(const QString& path, const QStringList& extensions);
bool isImage(const QString& path);
bool isFont(const QString& path);
bool isMusic(const QString& path);

// In bytes; 0 when the file can't be read.
Task<qint64> fileSize(QString path);

// False when the file could not be deleted.
Task<bool> deleteWithoutException(QString path);

// The file's text in whatever charset it is written; empty when there is no such file. Any thread.
QString readText(const QString& path);
Task<QString> getFileContent(QString path);
// The first 20 lines of a text in UTF-8. Throws Error when it is none. Any thread.
QString readHeadLines(const QString& path);

}

}
