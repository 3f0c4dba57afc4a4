// How a sheet lies that is lifted at a corner: the points of its fold, worked out from where the corner is held.
#pragma once

#include <QPainterPath>
#include <QPointF>
#include <QSizeF>
#include <QTransform>

namespace reader {

struct SimulationPoint {
    // The touch point is where the corner is; the origin says at which height the sheet was taken, as a fraction.
    SimulationPoint(const QPointF& touch, const QSizeF& size, double origin);

    // The corner as it is held, and where it belongs.
    QPointF a, f;
    // The first edge of the fold: from the sheet's horizontal edge to the corner.
    QPointF c, d, e, b;
    // The second: from the sheet's right edge to the corner.
    QPointF j, i, h, k;
    QPointF g;
    // Beside the corner: how far its shadow reaches.
    QPointF p, p2;

    // Where the page below can be seen.
    QPainterPath open() const;
    // The back of what is folded over, which lies on the sheet.
    QPainterPath back() const;
    // The fold throws a shadow on the page below; the two edges of the back throw theirs on the sheet.
    QPainterPath foldShadow() const;
    QPainterPath firstEdgeShadow() const;
    QPainterPath secondEdgeShadow() const;
    // Leads from a point of the flat sheet to where it lies when that is folded over.
    QTransform turnedOver() const;
    // Nothing is lifted yet, or the sheet is turned.
    bool isFlat(const QSizeF& size) const { return a == f || a.x() <= -size.width(); }

    // Where the line through the first two points meets the line through the others.
    static QPointF toTwoPoint(const QPointF& p1, const QPointF& p2, const QPointF& p3, const QPointF& p4);

private:
    void fold();
    QPointF toP(double slope) const;
};

}
