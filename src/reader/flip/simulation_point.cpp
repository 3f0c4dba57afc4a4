#include "reader/flip/simulation_point.h"

#include <algorithm>
#include <cmath>

namespace reader {

namespace {

constexpr double kShadowWidth = 5;

double slopeOf(const QPointF& from, const QPointF& to)
{
    const double dx = to.x() - from.x();
    return (to.y() - from.y()) / (dx == 0 ? -1 : dx);
}

QPointF between(const QPointF& one, const QPointF& other) { return (one + other) / 2; }

}

QPointF SimulationPoint::toTwoPoint(const QPointF& p1, const QPointF& p2, const QPointF& p3, const QPointF& p4)
{
    const double s1 = slopeOf(p1, p2), s2 = slopeOf(p3, p4);
    const double t1 = p1.y() - s1 * p1.x(), t2 = p3.y() - s2 * p3.x();
    const double x = (t2 - t1) / (s1 - s2);
    return {x, s1 * x + t1};
}

// The middle between the corner's two places, and where the fold meets the horizontal edge.
void SimulationPoint::fold()
{
    g = between(a, f);
    e = {g.x() - (f.y() - g.y()) * (f.y() - g.y()) / (f.x() - g.x()), f.y()};
}

SimulationPoint::SimulationPoint(const QPointF& touch, const QSizeF& size, double origin)
{
    const double width = size.width(), height = size.height();
    // Taken in the middle, the sheet turns by its lower edge.
    const bool isMiddle = origin > 1.0 / 3 && origin < 2.0 / 3;
    a = {std::max(1 - width, std::min(touch.x(), width - 0.01)),
        isMiddle ? height - 0.01 : std::min(std::max(touch.y(), 0.01), height - 0.01)};
    f = {width, origin <= 1.0 / 3 ? 0 : height};
    fold();

    double cx = e.x() - (f.x() - e.x()) / 2;
    // A fold never reaches past the spine: the corner is held back.
    if (a.x() > 0 && cx <= 0) {
        const double way = f.x() - a.x();
        const double shorter = width * way / (f.x() - cx);
        a = {f.x() - shorter, f.y() - (f.y() - a.y()) * shorter / way};
        fold();
        cx = 0;
    }
    c = {cx, f.y()};
    h = {f.x(), g.y() - (f.x() - g.x()) * (f.x() - g.x()) / (f.y() - g.y())};
    j = {f.x(), h.y() - (f.y() - h.y()) / 2};
    b = toTwoPoint(c, j, a, e);
    k = toTwoPoint(c, j, a, h);
    d = between(between(c, b), e);
    i = between(between(j, k), h);
    p = toP(slopeOf(a, h));
    p2 = toP(slopeOf(a, e));
}

QPointF SimulationPoint::toP(double slope) const
{
    const double r = kShadowWidth / std::sqrt(slope * slope + 1);
    const QPointF way(r, r * slope);
    return slope <= 0 && a.y() < h.y() ? a + way : a - way;
}

// The edges are curves from c to b and from j to k; d and i halve them, and the fold runs between these.
QPainterPath SimulationPoint::open() const
{
    QPainterPath path(c);
    path.quadTo(between(c, e), d);
    path.lineTo(i);
    path.quadTo(between(h, j), j);
    path.lineTo(f);
    return path;
}

QPainterPath SimulationPoint::back() const
{
    QPainterPath path(d);
    path.quadTo(between(e, b), b);
    path.lineTo(a);
    path.lineTo(k);
    path.quadTo(between(k, h), i);
    return path;
}

// A reflection at the fold, which runs through g and is upright to the corner's way.
QTransform SimulationPoint::turnedOver() const
{
    const QPointF way = (a - f) / std::hypot(a.x() - f.x(), a.y() - f.y());
    const double distance = QPointF::dotProduct(g, way);
    return {1 - 2 * way.x() * way.x(), -2 * way.x() * way.y(), -2 * way.x() * way.y(), 1 - 2 * way.y() * way.y(),
        2 * distance * way.x(), 2 * distance * way.y()};
}

QPainterPath SimulationPoint::foldShadow() const
{
    QPainterPath path(c);
    path.quadTo(between(c, e), d);
    path.lineTo(i);
    path.quadTo(between(h, j), j);
    path.lineTo(h);
    path.lineTo(e);
    return path;
}

QPainterPath SimulationPoint::firstEdgeShadow() const
{
    const QPointF way = p - a;
    QPainterPath path(c);
    path.quadTo(e, b);
    path.lineTo(a);
    path.lineTo(p);
    path.lineTo(b + way);
    path.quadTo(e + way, {c.x() + way.x(), c.y()});
    return path;
}

QPainterPath SimulationPoint::secondEdgeShadow() const
{
    const QPointF way = p2 - a;
    QPainterPath path(j);
    path.quadTo(h, k);
    path.lineTo(a);
    path.lineTo(p2);
    path.lineTo(k + way);
    path.quadTo(h + way, {j.x(), j.y() + way.y()});
    return path;
}

}
