/*
 * Paints a cover in layers, each on top of the one before: a plain cloth colour, the weave, the
 * light and shadow of the binding, then two golden frames and two ornaments. Places are fractions
 * of the width and height, and line widths are multiples of one unit taken from the shorter side,
 * so the proportions hold at different sizes. The same size and cloth give the same picture, since
 * the random threads start from a fixed seed.
 */
#include "ui/books/drawn_cover.h"

#include <QLinearGradient>
#include <QPainter>
#include <QRandomGenerator>

namespace reader {

namespace {

// Dark enough for white letters.
constexpr QRgb cloths[drawnCoverCount] = {
    0xff2f4a6d, // ink
    0xff8a3a33, // cinnabar
    0xff2e5c4e, // pine
    0xff5a3b60, // plum
    0xff6a4a36, // umber
    0xff44525f, // slate
    0xff22606a, // teal
    0xff6c5a2c, // ochre
};
constexpr QColor gold(0xf2, 0xe3, 0xbc);

// Threads that are a little lighter or darker than their neighbours, as woven cloth has them.
void weave(QImage& cover)
{
    // The fixed seed keeps a cover from changing between two paintings. The order of the draws
    // matters as well: rows, columns, then pixels.
    QRandomGenerator random(1);
    const auto threads = [&](int count) {
        std::vector<int> shades(count);
        for (int& shade : shades)
            shade = random.bounded(-4, 5);
        return shades;
    };
    const std::vector<int> rows = threads(cover.height());
    const std::vector<int> columns = threads(cover.width());
    for (int y = 0; y < cover.height(); ++y) {
        // A line may be read as QRgb because the image has 32 bits a pixel; another format would
        // break this.
        auto* line = reinterpret_cast<QRgb*>(cover.scanLine(y));
        for (int x = 0; x < cover.width(); ++x) {
            // The upper bounds are exclusive, so the sum lies between -11 and 11: a channel of 47
            // ends up between 36 and 58. All three channels get the same shift.
            const int shade = rows[y] + columns[x] + random.bounded(-3, 4);
            const auto channel = [shade](int value) { return std::clamp(value + shade, 0, 255); };
            line[x] = qRgb(channel(qRed(line[x])), channel(qGreen(line[x])), channel(qBlue(line[x])));
        }
    }
}

// The spine's edge, the groove beside it in which the cover bends, and the light that falls on the board.
void shade(QPainter& painter, double width, double height)
{
    // The stops are fractions of the width: on 300 pixels the groove is darkest at 0.09, which is
    // 27 pixels from the left.
    QLinearGradient light(0, 0, width, 0);
    light.setColorAt(0, QColor(0, 0, 0, 70));
    light.setColorAt(0.035, QColor(255, 255, 255, 34));
    light.setColorAt(0.07, QColor(0, 0, 0, 18));
    light.setColorAt(0.09, QColor(0, 0, 0, 90));
    light.setColorAt(0.11, QColor(255, 255, 255, 46));
    light.setColorAt(0.17, QColor(255, 255, 255, 16));
    light.setColorAt(0.6, QColor(0, 0, 0, 0));
    light.setColorAt(0.975, QColor(0, 0, 0, 26));
    light.setColorAt(1, QColor(0, 0, 0, 80));
    painter.fillRect(QRectF(0, 0, width, height), light);
}

// A line that ends in points, with a lozenge in its middle.
void ornament(QPainter& painter, QPointF centre, double length, double unit)
{
    // Only x counts for this gradient. The middle, from 0.35 to 0.65 of the length, is full gold.
    QLinearGradient fade(centre.x() - length / 2, 0, centre.x() + length / 2, 0);
    QColor clear = gold;
    clear.setAlpha(0);
    fade.setColorAt(0, clear);
    fade.setColorAt(0.35, gold);
    fade.setColorAt(0.65, gold);
    fade.setColorAt(1, clear);
    painter.fillRect(QRectF(centre.x() - length / 2, centre.y() - unit * 0.25, length, unit * 0.5), fade);
    const double side = unit * 2;
    painter.setPen(Qt::NoPen);
    painter.setBrush(gold);
    painter.drawPolygon(QPolygonF(
        {centre + QPointF(-side, 0), centre + QPointF(0, -side), centre + QPointF(side, 0), centre + QPointF(0, side)}));
}

void frame(QPainter& painter, const QRectF& rect, double thickness)
{
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(gold, thickness, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.drawRect(rect);
}

}

QImage drawCover(QSize size, int cloth)
{
    // An empty size becomes one pixel, so that there is an image to paint on.
    QImage cover(size.expandedTo({1, 1}), QImage::Format_RGB32);
    // The remainder keeps any number in range: 8 gives cloth 0 again, and -1 becomes a huge
    // unsigned value that gives 7.
    cover.fill(cloths[std::size_t(cloth) % std::size(cloths)]);
    // Writes pixels directly, so it runs before the painter begins, and the gold stays free of
    // threads.
    weave(cover);

    const double width = cover.width();
    const double height = cover.height();
    // A cover of 300 by 400 has a unit of 5; below 60 pixels it stays 1, so that lines don't
    // vanish.
    const double unit = std::max(1.0, std::min(width, height) / 60);
    QPainter painter(&cover);
    painter.setRenderHint(QPainter::Antialiasing);
    shade(painter, width, height);

    painter.setOpacity(0.8);
    // At 300 by 400 the frame runs from 43.5 to 280.5 across. Its centre is 162, not 150: it is
    // centred on the board beside the groove, and the ornaments follow it.
    const QRectF outer = QRectF(0, 0, width, height).adjusted(width * 0.145, height * 0.06, -width * 0.065, -height * 0.06);
    frame(painter, outer, unit);
    painter.setOpacity(0.45);
    const double gap = unit * 2.5;
    frame(painter, outer.adjusted(gap, gap, -gap, -gap), unit * 0.5);
    painter.setOpacity(0.8);
    for (const double place : {0.17, 0.83})
        ornament(painter, {outer.center().x(), height * place}, outer.width() * 0.62, unit);
    return cover;
}

}
