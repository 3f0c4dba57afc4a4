/*
 * Draws the turning sheet from a picture of the page instead of the page itself. Each move of the
 * flip comes to follow(), which takes a picture when the turned place changes, asks for a repaint,
 * and drops everything once the offset is back at 0. The picture arrives later through a signal,
 * and the item stays hidden until then. paint() works out the fold from the flip's curl and lays
 * down the flat part of the sheet, then the shadows, then the back.
 */
#include "reader/page_curl.h"

#include "reader/simulation_point.h"

#include <QPainter>
#include <QQuickWindow>

#include <cmath>

namespace reader {

namespace {

constexpr double kSoftShadow = 0x1F / 255.0;
constexpr double kFoldShadow = 0x42 / 255.0;

// From dark to nothing, as if it was laid on several times.
QBrush shadow(const QPointF& from, const QPointF& to, double darkness, int times)
{
    QLinearGradient gradient(from, to);
    // Each layer lets 1 - darkness * (1 - place) of the light through, and layers multiply. Two of
    // kSoftShadow, 31/255, give 1 - 0.878 * 0.878 = 0.23 at the start.
    for (const double place : {0.0, 0.5, 1.0})
        gradient.setColorAt(place, QColor::fromRgbF(0, 0, 0, float(1 - std::pow(1 - darkness * (1 - place), times))));
    return gradient;
}

QPainterPath polygon(std::initializer_list<QPointF> points)
{
    QPainterPath path;
    path.addPolygon(QPolygonF(QList<QPointF>(points)));
    path.closeSubpath();
    return path;
}

}

PageCurl::PageCurl(QQuickItem* parent) : QQuickPaintedItem(parent) { setVisible(false); }

void PageCurl::setFlip(FlipController* flip)
{
    m_flip = flip;
    connect(flip, &FlipController::moved, this, &PageCurl::follow);
    connect(flip, &FlipController::wayChanged, this, &PageCurl::follow);
}

void PageCurl::show(bool lifted)
{
    setVisible(lifted);
    if (lifted == m_isLifted)
        return;
    m_isLifted = lifted;
    emit liftedChanged();
}

void PageCurl::follow()
{
    if (m_flip->way().mode != FlipMode::simulation || m_flip->offset() == 0) {
        m_place.reset();
        m_grab.reset();
        m_picture = {};
        return show(false);
    }
    const int place = m_flip->isBackward() ? -1 : 0;
    // A turn that changes its way needs the other page, while further moves of the same turn keep
    // the picture.
    if (m_place != place)
        takePicture(place);
    update();
}

void PageCurl::takePicture(int place)
{
    // Noted before the picture is there, so that moves in the meantime don't ask for another.
    m_place = place;
    show(false);
    QQuickItem* sheet = m_flip->slotAt(place).view();
    if (!sheet || !window())
        return;
    m_grab = sheet->grabToImage((sheet->size() * window()->effectiveDevicePixelRatio()).toSize());
    if (!m_grab)
        return;
    // The lambda holds a plain pointer, as a shared one would keep the result alive through its
    // own connection. A result that a newer one or a reset has replaced is dropped.
    connect(m_grab.get(), &QQuickItemGrabResult::ready, this, [this, grab = m_grab.get()] {
        if (grab != m_grab)
            return;
        m_picture = grab->image().convertToFormat(QImage::Format_RGB32);
        show(true);
        update();
    });
}

void PageCurl::paint(QPainter* painter)
{
    if (m_picture.isNull())
        return;
    const SimulationPoint points({m_flip->curlX() * width(), m_flip->curlY() * height()}, size(), m_flip->dragOrigin());
    QPainterPath sheet;
    sheet.addRect(boundingRect());
    QBrush print(m_picture);
    // Undoes the device pixel ratio: 1600 pixels across for a width of 800 are scaled by 0.5.
    print.setTransform(QTransform::fromScale(width() / m_picture.width(), height() / m_picture.height()));
    painter->setRenderHint(QPainter::Antialiasing);
    if (points.isFlat(size()))
        return painter->fillRect(boundingRect(), print);

    const QPainterPath lifted = points.lifted();
    painter->fillPath(sheet.subtracted(lifted), print);
    if (points.a.y() == points.f.y() || std::isnan(points.b.x()))
        return;
    painter->setClipRect(boundingRect());
    const QPainterPath back = points.back();
    paintShadows(*painter, points, lifted, back);
    painter->fillPath(back, m_backColor);
}

// Shadows fall on the sheet and, deeper, on what lies below it.
void PageCurl::paintShadows(
    QPainter& painter, const SimulationPoint& s, const QPainterPath& lifted, const QPainterPath& back) const
{
    // With two layers on the sheet, three of kFoldShadow fall below it: 1 - 0.741 * 0.741 * 0.741
    // = 0.59 at the start.
    const int onSheet = m_flip->isBackward() ? 1 : 2, below = onSheet + 1;
    const QPointF u = s.a - s.p, v = s.a - s.p2;
    const QPointF m = SimulationPoint::toTwoPoint(s.b - u, s.p, s.p2, s.k - v);
    const QBrush toP = shadow(s.a, s.p, kSoftShadow, onSheet), toP2 = shadow(s.a, s.p2, kSoftShadow, onSheet);
    painter.fillPath(polygon({s.a, m, s.p2}), toP2);
    painter.fillPath(polygon({s.a, m, s.p}), toP);

    QPainterPath first({s.c.x() - u.x(), s.c.y()});
    first.quadTo(s.e - u, s.b - u);
    first.lineTo(s.p);
    first.lineTo(s.k);
    first.lineTo(s.f);
    first.closeSubpath();
    painter.fillPath(first.subtracted(lifted), toP);

    QPainterPath second({s.j.x(), s.j.y() - v.y()});
    second.quadTo(s.i - v, s.k - v);
    second.lineTo(s.p2);
    second.lineTo(s.b);
    second.lineTo(s.f);
    second.closeSubpath();
    painter.fillPath(second.subtracted(lifted), toP2);

    // Only what neither the flat sheet nor the back covers: here the page below shows.
    const QPainterPath fold = polygon({s.c, s.j, s.h, s.e}).intersected(lifted).subtracted(back);
    painter.fillPath(fold, shadow(SimulationPoint::toTwoPoint(s.a, s.f, s.d, s.i), s.g, kFoldShadow, below));
}

}
