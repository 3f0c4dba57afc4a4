// The sheet that is being turned over: a picture of its page with a corner lifted, its back, and the shadows around them.
// The page below shows through where it is lifted. It takes the picture when a turn begins.
#pragma once

#include "reader/flip_controller.h"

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
    // Whether it shows the page in view, which must be hidden then.
    Q_PROPERTY(bool lifted READ isLifted NOTIFY liftedChanged)

public:
    explicit PageCurl(QQuickItem* parent = nullptr);

    FlipController* flip() const { return m_flip; }
    void setFlip(FlipController* flip);
    bool isLifted() const { return m_isLifted; }
    void paint(QPainter* painter) override;

signals:
    void flipChanged();
    void liftedChanged();

private:
    void follow();
    void takePicture(int place);
    void show(bool lifted);
    void paintFold(QPainter& painter, const SimulationPoint& points) const;

    QPointer<FlipController> m_flip;
    QColor m_backColor;
    bool m_isLifted = false;
    // The place whose page is turned: the one in view, or the one before.
    std::optional<int> m_place;
    QSharedPointer<QQuickItemGrabResult> m_grab;
    QImage m_picture;
};

}
