/*
 * Lays a month out as a calendar with weeks from Monday to Sunday and paints it. measures()
 * derives the sizes from the month, the room and the day numbers; fit() makes the implicit size of
 * them and paint() the positions, so the two agree only while both use it. Squares with a level
 * are copied from pictures that are kept per thread, the others are drawn directly.
 */
#include "ui/charts/heat_grid.h"

#include "ui/theme/theme.h"

#include <QPainter>

#include <cmath>
#include <map>
#include <tuple>

namespace reader {

namespace {

constexpr QColor kHeat(0x21, 0x96, 0xF3);

QColor colorOf(int level, const QColor& none)
{
    if (level <= 0)
        return none;
    QColor color = kHeat;
    // Level 1 gives an opacity of 0.4, and from level 7 on it stays at 1.
    color.setAlphaF(float(0.3 + std::min(level / 10.0, 0.7)));
    return color;
}

// A square with its shadow, which takes longer to draw than a picture of it.
QImage drawnBlock(double size, double scale, const QColor& color)
{
    constexpr int margin = HeatGrid::margin;
    // Below there are two pixels more than the margin, because the shadow is shifted down by 2.
    QImage image(QSize(int(std::ceil(size)) + 2 * margin, int(std::ceil(size)) + 2 * margin + 2) * scale,
        QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(scale);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    const QRectF block(margin, margin, size, size);
    const double radius = std::clamp(size / 10, 2.0, 6.0);
    QColor shadow = color;
    shadow.setAlphaF(color.alphaF() * 0.08F);
    painter.setBrush(shadow);
    // Each layer is faint; they overlap near the square and thin out towards the edge, which makes
    // the shadow soft.
    for (int spread = margin - 1; spread >= 0; --spread)
        painter.drawRoundedRect(block.adjusted(-spread, 2 - spread, spread, 2 + spread), radius + spread, radius + spread);
    // Colours that let the ground through don't lie on their own shadow.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setBrush(color);
    painter.drawRoundedRect(block, radius, radius);
    return image;
}

// Pages may be drawn on a thread of their own.
const QImage& blockWithShadow(double size, double scale, const QColor& color)
{
    thread_local std::map<std::tuple<double, double, QRgb>, QImage> drawn;
    // Resizing brings new keys again and again, so the map is emptied once it has grown. A
    // reference returned earlier ends with that: use it before the next call.
    if (drawn.size() > 100)
        drawn.clear();
    QImage& image = drawn[{size, scale, color.rgba()}];
    if (image.isNull())
        image = drawnBlock(size, scale, color);
    return image;
}

}

HeatGrid::HeatGrid(QQuickItem* parent) : QQuickPaintedItem(parent) { }

void HeatGrid::componentComplete()
{
    QQuickPaintedItem::componentComplete();
    // Connected after QML has set the first values, so these don't cause a fit each; the call
    // below makes up for them.
    connect(this, &HeatGrid::changed, this, &HeatGrid::fit);
    connect(Theme::of(this), &Theme::changed, this, [this] { update(); });
    fit();
}

HeatGrid::Measures HeatGrid::measures() const
{
    const QDate first(m_year, m_month, 1);
    // The initial year and month of 0 end here: without days nothing is painted.
    if (!first.isValid())
        return {};
    Measures measures;
    measures.before = first.dayOfWeek() - 1;
    measures.days = first.daysInMonth();
    // Rounded up to whole weeks: 31 days that begin on a Saturday have 5 empty squares before
    // them, and (31 + 5 + 6) / 7 gives 6.
    measures.weeks = (measures.days + measures.before + 6) / 7;
    const double most = m_room / (measures.weeks + (measures.weeks - 1) / 5.0);
    // 8.2 stands for seven squares and six gaps of a fifth: a room of 360 gives (360 - 32) / 8.2 =
    // 40. The minimum of 10 goes before the room, so the grid can be wider than it.
    measures.block = std::max(10.0, std::min((m_room - 32) / 8.2, most));
    measures.gap = std::max(measures.block / 5, 2.0);
    measures.band = m_hasDayNumbers ? 0.3 * measures.block + 8 : 0;
    return measures;
}

void HeatGrid::fit()
{
    const Measures m = measures();
    // The last week has no gap below it.
    setImplicitSize(7 * m.block + 6 * m.gap + 2 * margin, m.weeks * (m.band + m.block + m.gap) - m.gap + 2 * margin + 2);
    update();
}

void HeatGrid::paint(QPainter* painter)
{
    const Theme& theme = *Theme::of(this);
    const Measures m = measures();
    // Goes into the pictures, so that they are as sharp as the device allows.
    const double scale = painter->deviceTransform().m11();
    const double radius = std::clamp(m.block / 10, 2.0, 6.0);
    QFont font(theme.fontFamily());
    font.setPixelSize(std::max(1, int(0.25 * m.block)));
    painter->setRenderHint(QPainter::Antialiasing);

    for (int day = 1; day <= m.days; ++day) {
        // With 5 empty squares the 1st gets cell 5, and the 3rd gets cell 7, the first of the
        // second row.
        const int cell = m.before + day - 1;
        const double x = margin + cell % 7 * (m.block + m.gap);
        const double top = margin + cell / 7 * (m.band + m.block + m.gap);
        const auto level = m_levels.constFind(QDate(m_year, m_month, day));
        const bool hasData = level != m_levels.cend();
        if (m_hasDayNumbers) {
            font.setBold(hasData);
            painter->setFont(font);
            painter->setPen(hasData ? kHeat : theme.secondary());
            painter->drawText(QRectF(x, top, m.block, 0.3 * m.block), Qt::AlignCenter | Qt::TextDontClip, QString::number(day));
        }
        const QPointF place(x, top + m.band);
        if (hasData) {
            // The picture includes its margin; moved back by that, its square lies exactly at the
            // place.
            painter->drawImage(
                place - QPointF(margin, margin), blockWithShadow(m.block, scale, colorOf(*level, theme.secondaryContainer())));
        } else {
            painter->setPen(Qt::NoPen);
            painter->setBrush(theme.secondaryContainer());
            painter->drawRoundedRect(QRectF(place, QSizeF(m.block, m.block)), radius, radius);
        }
    }
}

}
