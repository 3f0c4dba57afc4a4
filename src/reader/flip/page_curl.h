// The sheet that is being turned over, with a corner lifted, and the page below it. It takes pictures of both when a turn
// begins, and lies over everything else then.
#pragma once

#include "reader/flip/flip_controller.h"

#include <QImage>
#include <QPointer>
#include <QQuickItemGrabResult>
#include <QQuickPaintedItem>

namespace reader {

struct SimulationPoint;

class PageCurl : public QQuickPaintedItem {
    Q_OBJECT
    Q_PROPERTY(reader::FlipController* flip READ flip WRITE setFlip NOTIFY flipChanged REQUIRED)
    Q_PROPERTY(QColor backColor MEMBER m_backColor)

public:
    explicit PageCurl(QQuickItem* parent = nullptr);

    FlipController* flip() const { return m_flip; }
    void setFlip(FlipController* flip);
    void paint(QPainter* painter) override;

signals:
    void flipChanged();

private:
    struct Snapshot {
        QSharedPointer<QQuickItemGrabResult> grab;
        QImage image;
    };
    void follow();
    void takePictures(int place);
    void take(Snapshot& picture, int place);
    void paintFold(QPainter& painter, const SimulationPoint& points) const;

    QPointer<FlipController> m_flip;
    QColor m_backColor;
    // The place whose page is turned: the one in view, or the one before.
    std::optional<int> m_place;
    Snapshot m_sheet;
    Snapshot m_below;
};

}
