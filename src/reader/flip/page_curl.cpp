#include "reader/flip/page_curl.h"

#include "reader/flip/simulation_point.h"

#include <QCoreApplication>
#include <QPainter>
#include <QQuickWindow>

#include <array>
#include <cmath>
#include <functional>

namespace reader {

namespace {

constexpr double kSoftShadow = 0x1F / 255.0;
constexpr double kFoldShadow = 0x42 / 255.0;

// From dark to nothing, as if it was laid on several times.
QBrush shadow(const QPointF& from, const QPointF& to, double darkness, int times)
{
    QLinearGradient gradient(from, to);
    for (const double place : {0.0, 0.5, 1.0})
        gradient.setColorAt(place, QColor::fromRgbF(0, 0, 0, float(1 - std::pow(1 - darkness * (1 - place), times))));
    return gradient;
}

QPainterPath polygon(std::initializer_list<QPointF> points)
{
    QPainterPath path;
    path.addPolygon(QPolygonF(QList<QPointF>(points)));
    return path;
}

// A fold that is nearly upright ends thousands of pages away, which takes the painter long.
QPainterPath trimmed(const QPainterPath& path, const QRectF& page)
{
    using Side = std::function<double(const QPointF&)>;
    const QRectF area = page.adjusted(-50, -50, 50, 50);
    const std::array<Side, 4> sides {[&](const QPointF& p) { return p.x() - area.left(); },
        [&](const QPointF& p) { return area.right() - p.x(); }, [&](const QPointF& p) { return p.y() - area.top(); },
        [&](const QPointF& p) { return area.bottom() - p.y(); }};
    QPolygonF polygon = path.toFillPolygon();
    for (const Side& inside : sides) {
        QPolygonF kept;
        for (qsizetype i = 0; i < polygon.size(); ++i) {
            const QPointF from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            const double before = inside(from), after = inside(to);
            if (before >= 0)
                kept.append(from);
            if ((before >= 0) != (after >= 0))
                kept.append(from + (to - from) * before / (before - after));
        }
        polygon = kept;
    }
    QPainterPath cut;
    cut.addPolygon(polygon);
    cut.closeSubpath();
    return cut;
}

// The window's renderer takes the picture in a thread of its own: its result lives until it is ready, wanted or not.
void keepUntilReady(const QSharedPointer<QQuickItemGrabResult>& grab)
{
    QObject::connect(grab.get(), &QQuickItemGrabResult::ready, qApp, [grab] {
        // Not while it tells the others.
        const auto release = [grab] { QObject::disconnect(grab.get(), &QQuickItemGrabResult::ready, qApp, nullptr); };
        QMetaObject::invokeMethod(qApp, release, Qt::QueuedConnection);
    });
}

}

PageCurl::PageCurl(QQuickItem* parent) : QQuickPaintedItem(parent)
{
    setVisible(false);
    setOpaquePainting(true);
}

void PageCurl::setFlip(FlipController* flip)
{
    m_flip = flip;
    connect(flip, &FlipController::moved, this, &PageCurl::follow);
    connect(flip, &FlipController::wayChanged, this, &PageCurl::follow);
}

void PageCurl::follow()
{
    if (!m_flip->curls() || m_flip->offset() == 0) {
        m_place.reset();
        m_sheet = m_below = {};
        return setVisible(false);
    }
    const int place = m_flip->isBackward() ? -1 : 0;
    if (m_place != place)
        takePictures(place);
    update();
}

void PageCurl::takePictures(int place)
{
    m_place = place;
    setVisible(false);
    m_below = {};
    take(m_sheet, place);
}

void PageCurl::take(Snapshot& picture, int place)
{
    picture = {};
    QQuickItem* view = m_flip->slotAt(place).view();
    if (view && window())
        picture.grab = view->grabToImage((view->size() * window()->effectiveDevicePixelRatio()).toSize());
    if (!picture.grab)
        return;
    keepUntilReady(picture.grab);
    connect(picture.grab.get(), &QQuickItemGrabResult::ready, this, [this, &picture, grab = picture.grab.get()] {
        if (grab != picture.grab)
            return;
        picture.image = grab->image().convertToFormat(QImage::Format_RGB32);
        // One a frame: both at once hold up the turn.
        if (&picture == &m_sheet)
            take(m_below, *m_place + 1);
        else
            setVisible(true);
    });
}

void PageCurl::paint(QPainter* painter)
{
    if (m_sheet.image.isNull() || m_below.image.isNull())
        return;
    const SimulationPoint points({m_flip->curlX() * width(), m_flip->curlY() * height()}, size(), m_flip->dragOrigin());
    painter->drawImage(boundingRect(), m_sheet.image);
    if (points.isFlat(size()))
        return;
    QBrush below(m_below.image);
    below.setTransform(QTransform::fromScale(width() / m_below.image.width(), height() / m_below.image.height()));
    painter->setRenderHint(QPainter::Antialiasing);
    painter->fillPath(trimmed(points.open(), boundingRect()), below);
    if (points.a.y() != points.f.y() && !std::isnan(points.b.x()))
        paintFold(*painter, points);
}

// The shadow on the page below is the deepest: it lies further away.
void PageCurl::paintFold(QPainter& painter, const SimulationPoint& s) const
{
    const auto fill
        = [&](const QPainterPath& path, const QBrush& brush) { painter.fillPath(trimmed(path, boundingRect()), brush); };
    const int times = m_flip->isBackward() ? 1 : 2;
    const QPointF corner = SimulationPoint::toTwoPoint(s.b + s.p - s.a, s.p, s.p2, s.k + s.p2 - s.a);
    const QBrush toP = shadow(s.a, s.p, kSoftShadow, times), toP2 = shadow(s.a, s.p2, kSoftShadow, times);
    fill(polygon({s.a, corner, s.p2}), toP2);
    fill(polygon({s.a, corner, s.p}), toP);
    fill(s.firstEdgeShadow(), toP);
    fill(s.secondEdgeShadow(), toP2);
    fill(s.foldShadow(), shadow(SimulationPoint::toTwoPoint(s.a, s.f, s.d, s.i), s.g, kFoldShadow, times + 1));
    fill(s.back(), m_backColor);
}

}
