// The files in a form as browsers send it.
#pragma once

#include <QByteArray>
#include <QFile>
#include <QStringList>

namespace reader {

// Writes them below the folder, each into one of its own, and gives their paths. Throws Error, also when the form isn't whole.
QStringList saveFormFiles(QFile& form, const QByteArray& contentType, const QString& folder);

// The name under which a file can lie on any disk; empty when the sender gave none.
QString sentFileName(const QByteArray& name);

}
