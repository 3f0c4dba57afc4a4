// QR codes, drawn and read. Filled by a module: src/modules/qr_codes.cpp.
#pragma once

#include <QImage>
#include <QtPlugin>

#include <optional>

namespace reader {

class QrCodes {
public:
    virtual ~QrCodes() = default;

    // Of an address. Dark on light whatever the theme, in a light frame four modules wide: many phones read no other.
    virtual QImage draw(const QString& link) const = 0;
    // Works on the calling thread, for a few seconds at most. None when the picture shows no code.
    virtual std::optional<QString> read(const QImage& picture) const = 0;
};

}

Q_DECLARE_INTERFACE(reader::QrCodes, "reader.QrCodes")
