// QR codes, drawn and read.
#pragma once

#include <QImage>

#include <optional>

namespace reader::QrCode {

// Of an address. Dark on light whatever the theme, in a light frame four modules wide: many phones read no other.
QImage draw(const QString& link);
// Works on the calling thread. None when the picture can't be read, or shows no code.
std::optional<QString> read(const QString& picture);

}
