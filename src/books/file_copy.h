// Files of others on their way into the program's folders. These work on the calling thread, and throw Error.
#pragma once

#include "settings/folder.h"

#include <QString>

#include <functional>

namespace reader {

// Without folders and without any of its extensions: "model" of "/a/model.tar.bz2".
QString bareName(const QString& path);

bool haveSameContent(const QString& path, const QString& other);

// The copy replaces what is there when it is complete.
void copyFile(const QString& path, const QString& target);

// Copies the file into the folder, in place of what has that name there. A file that lies there already stays.
QString copyInto(const Folder& folder, const QString& path, const QString& fileName);
// The same, under the clean form of the file's own name.
QString copyInto(const Folder& folder, const QString& path);

// This name, or one like it that no file there has: "a.jpg" gives "a_1.jpg". A file that `isMeant` may have it.
QString freeName(const Folder& folder, const QString& fileName, const std::function<bool(const QString& name)>& isMeant = {});

// Copies the file into the folder, beside one of that name with another content. Gives the path of the copy, or of the file that
// holds the same.
QString addTo(const Folder& folder, const QString& path, const QString& fileName);

// Whether the program made the file itself, and may delete it.
bool isOwnFile(const QString& path);

// The files below a folder, in their order; what an operating system left there by itself is left out.
QStringList filesBelow(const QString& folder);

}
