// The program's own icon, and the ones that users may choose instead.
#pragma once

#include <QIcon>
#include <QQuickImageProvider>
#include <QStringList>

namespace reader {

// "icon_02" to "icon_25".
const QStringList& appIconNames();

// The picture of one of them; of the default one for every other name.
QIcon appIcon(const QString& name = {});

// The same pictures in QML: Image { source: "image://appIcon/icon_02" }
class AppIconProvider : public QQuickImageProvider {
public:
    AppIconProvider() : QQuickImageProvider(Image) { }
    QImage requestImage(const QString& name, QSize* size, const QSize& requestedSize) override;
};

// Changes the icon under which the desktop lists the program. Desktops offer no such thing to programs, so this answers
// whether it did.
bool switchAppIcon(const QString& identifier, const QString& name);

}
