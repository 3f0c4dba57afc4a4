// What a theme consists of: the colours of its scheme and its font. A value: QML reads it as `data.primary`, and sets it
// for a part of the screen with `Theme.data: …`.
#pragma once

#include "ui/theme/color_roles.h"

#include <qqmlregistration.h>
#include <QColor>
#include <QObject>

namespace reader {

struct ThemeData {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(bool dark MEMBER dark)
    Q_PROPERTY(QString fontFamily MEMBER fontFamily)
#define X(role) Q_PROPERTY(QColor role MEMBER role)
    READER_COLOR_ROLES(X)
#undef X

public:
    bool dark = false;
    // As Qt knows it.
    QString fontFamily;
#define X(role) QColor role;
    READER_COLOR_ROLES(X)
#undef X

    bool operator==(const ThemeData&) const = default;
};

}
