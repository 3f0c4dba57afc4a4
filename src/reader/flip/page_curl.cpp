#include "reader/flip/page_curl.h"

#include "reader/flip/simulation_point.h"
#include "reader/flip/straight_node.h"
#include "reader/theme/ground_pictures.h"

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

// The colour that a picture has from further away, on a ground that may show through.
QColor colorOf(const QImage& picture, const QColor& ground)
{
    constexpr int side = 16, count = side * side;
    QImage spots(side, side, QImage::Format_RGB32);
    spots.fill(ground);
    QPainter(&spots).drawImage(spots.rect(), picture);
    int red = 0, green = 0, blue = 0;
    for (int i = 0; i < count; ++i) {
        const QRgb spot = spots.pixel(i % side, i / side);
        red += qRed(spot);
        green += qGreen(spot);
        blue += qBlue(spot);
    }
    return {red / count, green / count, blue / count};
}

// The picture as it lies on a page of that size.
QBrush brushOf(const QImage& picture, const QSizeF& size, const QTransform& way = {})
{
    QBrush brush(picture);
    brush.setTransform(QTransform::fromScale(size.width() / picture.width(), size.height() / picture.height()) * way);
    return brush;
}

// The window's renderer takes the picture in a thread of its own: its result lives until it is ready, wanted or not.
void keepUntilReady(const QSharedPointer<QQuickItemGrabResult>& grab)
{
    QObject::connect(grab.get(), &QQuickItemGrabResult::ready, qApp, [grab] {
        // The result isn't let go while it tells the others.
        const auto release = [grab] { QObject::disconnect(grab.get(), &QQuickItemGrabResult::ready, qApp, nullptr); };
        QMetaObject::invokeMethod(qApp, release, Qt::QueuedConnection);
    });
}

}

PageCurl::PageCurl(QQuickItem* parent) : QQuickPaintedItem(parent)
{
    setVisible(false);
    setOpaquePainting(true);
    m_later.setSingleShot(true);
    m_later.setInterval(100);
    m_later.callOnTimeout(this, &PageCurl::takeNext);
}

void PageCurl::setLogic(Reader3rdLogic* logic)
{
    m_logic = logic;
    FlipController& flip = logic->flip;
    connect(&flip, &FlipController::moved, this, &PageCurl::follow);
    connect(&flip, &FlipController::scrollingChanged, this, &PageCurl::takeNext);
    for (QObject* place : flip.places()) {
        const auto* slot = static_cast<FlipSlot*>(place);
        connect(slot, &FlipSlot::pageChanged, this, [this, slot] { drop(slot); });
        connect(slot, &FlipSlot::atEndChanged, this, [this, slot] {
            if (!slot->page().columns)
                drop(slot);
        });
    }
    // What else the pages show.
    connect(&flip, &FlipController::wayChanged, this, &PageCurl::takeAgain);
    connect(&flip, &FlipController::resized, this, &PageCurl::takeAgain);
    connect(&logic->frame, &Read3rdFrame::changed, this, &PageCurl::takeAgain);
    connect(&logic->system, &Read3rdSystem::statusChanged, this, &PageCurl::takeAgain);
    connect(&flip, &FlipController::remarked, this, [this](const ReaderPageData& page) {
        for (const auto& [slot, picture] : m_pictures.asKeyValueRange()) {
            if (slot->hasPage() && slot->page() == page)
                picture.isFresh = false;
        }
        m_later.start();
    });
    connect(&flip, &FlipController::sightChanged, this, &PageCurl::takeNext);
    // A chapter that is one long page scrolls, and its view marks what is selected.
    const auto takeCurrent = [this] {
        m_pictures[&m_logic->flip.slotAt(0)].isFresh = false;
        m_later.start();
    };
    connect(&logic->selection, &Read3rdSelection::changed, this, takeCurrent);
    connect(&logic->place, &Read3rdPlace::moved, this, takeCurrent);
    connect(logic, &Reader3rdLogic::bookChanged, this, &PageCurl::takeAgain);
}

void PageCurl::drop(const FlipSlot* slot)
{
    Picture& picture = m_pictures[slot];
    picture.isFresh = false;
    // What is being turned is shown as it was until there is another picture.
    if (!m_logic->flip.isMoving() || std::abs(slot->relative()) > 1)
        picture.image = {};
    m_later.start();
}

void PageCurl::takeAgain()
{
    for (Picture& picture : m_pictures)
        picture.isFresh = false;
    m_later.start();
}

void PageCurl::follow()
{
    const bool isTurning = m_logic->flip.curls() && m_logic->flip.offset() != 0;
    m_place = m_logic->flip.isBackward() ? -1 : 0;
    setVisible(isTurning && !pictureAt(m_place).isNull() && !pictureAt(m_place + 1).isNull());
    if (isVisible())
        update();
    else if (isTurning)
        takeNext();
}

QImage PageCurl::pictureAt(int place) const { return m_pictures.value(&m_logic->flip.slotAt(place)).image; }

// One a frame: more at once would hold up a turn.
void PageCurl::takeNext()
{
    const FlipController& flip = m_logic->flip;
    if (!flip.curls())
        return m_pictures.clear();
    // Whoever comes back to the pages wants them as they are then.
    if (m_grab || !window() || !flip.isInSight())
        return;
    m_pictures.removeIf([](const auto& entry) { return std::abs(entry.key()->relative()) > 1; });
    for (const int place : {0, 1, -1}) {
        const FlipSlot& slot = flip.slotAt(place);
        const Picture picture = m_pictures.value(&slot);
        const bool isWanted = flip.isMoving() ? picture.image.isNull() : !picture.isFresh;
        if (isWanted && slot.hasPage() && slot.view())
            return take(slot);
    }
}

void PageCurl::take(const FlipSlot& slot)
{
    QQuickItem* view = slot.view();
    m_grab = view->grabToImage((view->size() * window()->effectiveDevicePixelRatio()).toSize());
    if (!m_grab)
        return;
    m_pictures[&slot].isFresh = true;
    keepUntilReady(m_grab);
    connect(m_grab.get(), &QQuickItemGrabResult::ready, this, [this, &slot] {
        const QImage image = std::exchange(m_grab, nullptr)->image();
        // Another page may stand there by now.
        if (Picture& picture = m_pictures[&slot]; picture.isFresh)
            picture.image = image.convertToFormat(QImage::Format_RGB32);
        follow();
        takeNext();
    });
}

// Between two turns it needs no canvas.
QSGNode* PageCurl::updatePaintNode(QSGNode* node, UpdatePaintNodeData* data)
{
    if (!isVisible()) {
        delete node;
        return nullptr;
    }
    if (window()->rendererInterface()->graphicsApi() != QSGRendererInterface::Software)
        return QQuickPaintedItem::updatePaintNode(node, data);
    // A canvas would be made anew for each turn, and its first painting copies it: that held up the turn's first frame.
    if (!node)
        node = new StraightNode(*this, QSGRenderNode::OpaqueRendering, [this](QPainter* painter) { paint(painter); });
    node->markDirty(QSGNode::DirtyMaterial);
    return node;
}

void PageCurl::itemChange(ItemChange change, const ItemChangeData& data)
{
    QQuickPaintedItem::itemChange(change, data);
    if (change == ItemVisibleHasChanged)
        update();
}

void PageCurl::paint(QPainter* painter)
{
    const QImage sheet = pictureAt(m_place), next = pictureAt(m_place + 1);
    if (sheet.isNull() || next.isNull())
        return;
    const FlipController& flip = m_logic->flip;
    const SimulationPoint points({flip.curlX() * width(), flip.curlY() * height()}, size(), flip.dragOrigin());
    painter->drawImage(boundingRect(), sheet);
    if (points.isFlat(size()))
        return;
    painter->setRenderHint(QPainter::Antialiasing);
    painter->fillPath(trimmed(points.open(), boundingRect()), brushOf(next, size()));
    if (points.a.y() != points.f.y() && !std::isnan(points.b.x()))
        paintFold(*painter, points);
}

// The shadow on the page below is the deepest: it lies further away.
void PageCurl::paintFold(QPainter& painter, const SimulationPoint& s) const
{
    const auto fill
        = [&](const QPainterPath& path, const QBrush& brush) { painter.fillPath(trimmed(path, boundingRect()), brush); };
    const int times = m_logic->flip.isBackward() ? 1 : 2;
    const QPointF corner = SimulationPoint::toTwoPoint(s.b + s.p - s.a, s.p, s.p2, s.k + s.p2 - s.a);
    const QBrush toP = shadow(s.a, s.p, kSoftShadow, times), toP2 = shadow(s.a, s.p2, kSoftShadow, times);
    fill(polygon({s.a, corner, s.p2}), toP2);
    fill(polygon({s.a, corner, s.p}), toP);
    fill(s.firstEdgeShadow(), toP);
    fill(s.secondEdgeShadow(), toP2);
    fill(s.foldShadow(), shadow(SimulationPoint::toTwoPoint(s.a, s.f, s.d, s.i), s.g, kFoldShadow, times + 1));
    const PageGround ground = m_logic->frame.decorationOf(false, m_logic->flip.slotAt(m_place).page().pageIdx);
    const double ratio = window()->effectiveDevicePixelRatio();
    const QImage picture
        = ground.image.isEmpty() ? QImage() : GroundPictures::shared().picture(ground.image, (size() * ratio).toSize());
    fill(s.back(), picture.isNull() ? m_backColor : colorOf(picture, ground.color));
    if (picture.isNull())
        return;
    // What is printed on the sheet shines through.
    constexpr double print = 0.25;
    painter.setOpacity(print);
    fill(s.back(), brushOf(pictureAt(m_place), size(), s.turnedOver()));
    painter.setOpacity(1);
}

}
