// What Qt doesn't do with the files of fonts.
#pragma once

#include <QByteArray>
#include <QString>

namespace reader {

// The font with another family name. Of a collection the first font gets it. What is no font stays as it is.
QByteArray withFamily(QByteArray font, const QString& family);

}
