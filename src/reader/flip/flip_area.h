// Where the user turns pages: a plain drag moves them, a tap and a key do what the reader makes of them, and a long press
// selects text. Views inside pages get their presses first; a drag along the pages' way is taken from them, and a long press
// on their text.
#pragma once

#include "reader/flip/wheel_turns.h"
#include "reader/reader3rd_logic.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QQuickItem>
#include <QSet>
#include <QTimer>
#include <qqmlregistration.h>

namespace reader {

class FlipArea : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reader3rdLogic* logic MEMBER m_logic NOTIFY logicChanged REQUIRED)

public:
    explicit FlipArea(QQuickItem* parent = nullptr);

signals:
    void logicChanged();
    // A long press, and where the pointer goes before it is let go.
    void held(const QPointF& point);
    void heldMoved(const QPointF& point);
    void heldEnded();
    void menuWanted(const QPointF& point);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseUngrabEvent() override;
    bool childMouseEventFilter(QQuickItem* child, QEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void geometryChange(const QRectF& geometry, const QRectF& old) override;
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;

private:
    enum class Press { none, undecided, drag, hold, other };

    void press(const QPointF& point, QQuickItem* child);
    // True once the press belongs to this item.
    bool move(const QPointF& point);
    bool release(const QPointF& point);
    void cancel();
    QPointF velocity() const;
    void follow(QQuickWindow* window);
    // Whether what is below the pointer scrolls further when it is dragged up (negative) or down.
    bool scrolls(double way) const;

    QPointer<Reader3rdLogic> m_logic;
    Press m_press = Press::none;
    QPointF m_start;
    // What scrolls by itself below the pointer.
    QPointer<QQuickItem> m_scroller;
    QTimer m_hold;
    WheelTurns m_wheel;
    QElapsedTimer m_clock;
    struct Sample {
        qint64 time;
        QPointF point;
    };
    QList<Sample> m_samples;
    // Keys that were pressed here: they act when they are let go.
    QSet<int> m_keys;
};

}
