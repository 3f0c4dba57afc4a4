// Names of files as others have written them.
#pragma once

#include <QByteArray>
#include <QString>

namespace reader {

// The name in the charset of its country, which no more than a few characters tell.
QString fileNameOf(const QByteArray& bytes);

// The same of a name that was read as if it were in a western charset, as browsers do.
QString repairedFileName(const QString& name);

}
