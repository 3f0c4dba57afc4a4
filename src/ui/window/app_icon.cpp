/*
 * Draws a rounded tile with a white symbol, whose colour follows from the place of its name in a
 * fixed list. The window icon and the QML pictures go through the same drawing function and look
 * alike at equal size. The list is built once, and its order decides the colours.
 */
#include "ui/window/app_icon.h"

#include <QDebug>
#include <QPainter>

namespace reader {

const QStringList& appIconNames()
{
    static const QStringList names = [] {
        QStringList names;
        // Two digits with a leading zero: 2 gives "icon_02", at place 0, and 25 gives "icon_25",
        // at place 23.
        for (int number = 2; number <= 25; ++number)
            names.append(QStringLiteral("icon_%1").arg(number, 2, 10, QLatin1Char('0')));
        return names;
    }();
    return names;
}

static QImage drawAppIcon(const QString& name, int side)
{
    // An unknown or empty name has place -1 and gets the fixed colour. "icon_05" has place 3: hue
    // 45, saturation 110, lightness 80. The last place, 23, gives hue 345, still below the full
    // circle of 360.
    const qsizetype place = appIconNames().indexOf(name);
    const QColor ground
        = place < 0 ? QColor(0x67, 0x4f, 0x55) : QColor::fromHsl(int(place * 15), place % 2 ? 110 : 170, place % 3 ? 110 : 80);
    QImage picture(side, side, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(ground);
    painter.drawRoundedRect(picture.rect(), side * 0.22, side * 0.22);
    QFont font(QStringLiteral("Reader Symbols - Filled"));
    font.setPixelSize(qRound(side * 0.74));
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(picture.rect(), Qt::AlignCenter, QStringLiteral("auto_stories"));
    return picture;
}

QIcon appIcon(const QString& name)
{
    QIcon icon;
    for (const int side : {16, 18, 22, 24, 32, 48, 64, 128, 256})
        icon.addPixmap(QPixmap::fromImage(drawAppIcon(name, side)));
    return icon;
}

QImage AppIconProvider::requestImage(const QString& name, QSize* size, const QSize& requestedSize)
{
    // Only the width counts, as the pictures are square; without one the side is 64.
    const int side = requestedSize.width() > 0 ? requestedSize.width() : 64;
    *size = {side, side};
    return drawAppIcon(name, side);
}

bool switchAppIcon(const QString& identifier, const QString& name)
{
    qInfo().noquote() << "--> this desktop can't switch the program's icon to" << name;
    return false;
}

}
