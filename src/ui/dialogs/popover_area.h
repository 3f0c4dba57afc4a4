// The ground of Popover.qml: it fills the window, places its frame beside the anchor, and closes the popover after a tap
// on anything inside. Drags and long presses leave it open.
#pragma once

#include <qqmlregistration.h>
#include <QQuickItem>

namespace reader {

class PopoverArea : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    // Measured once, after its first layout.
    Q_PROPERTY(QQuickItem* frame MEMBER m_frame)
    Q_PROPERTY(bool placed MEMBER m_placed NOTIFY placedChanged)
    // See PopoverPlacement.
    Q_PROPERTY(bool above MEMBER m_above NOTIFY placedChanged)
    Q_PROPERTY(qreal maximumHeight MEMBER m_maximumHeight NOTIFY placedChanged)
    Q_PROPERTY(qreal frameX MEMBER m_frameX NOTIFY placedChanged)
    Q_PROPERTY(qreal arrowX MEMBER m_arrowX NOTIFY placedChanged)
    Q_PROPERTY(QPointF scaleOrigin MEMBER m_scaleOrigin NOTIFY placedChanged)

public:
    explicit PopoverArea(QQuickItem* parent = nullptr);

    // What was chosen inside calls this before it acts, so that a dialog that it opens stays open.
    Q_INVOKABLE void leave();

signals:
    void placedChanged();

protected:
    void itemChange(ItemChange change, const ItemChangeData& data) override;
    bool childMouseEventFilter(QQuickItem* item, QEvent* event) override;
    void geometryChange(const QRectF& geometry, const QRectF& old) override;

private:
    void place();
    void released(bool tap);

    QQuickItem* m_frame = nullptr;
    QMetaObject::Connection m_layout;
    bool m_placed = false;
    bool m_above = false;
    qreal m_maximumHeight = 0;
    qreal m_frameX = 0;
    qreal m_arrowX = 0;
    QPointF m_scaleOrigin;

    // Where and when the pointer went down; none between presses.
    std::optional<std::pair<QPointF, quint64>> m_press;
    // While what was held down for long, or dragged, is told of its release.
    bool m_held = false;
};

}
