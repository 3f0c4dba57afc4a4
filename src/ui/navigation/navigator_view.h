// Shows the navigator's stack: one frame (RouteFrame.qml) for each entry, until its view has taken its leave.
// Escape and the mouse's back button leave the topmost. Tab stays inside it. While something covers them all, no key gets there.
#pragma once

#include <QQmlComponent>
#include <QQuickItem>
#include <QVariantAnimation>
#include <qqmlregistration.h>

namespace reader {

class Route;

class NavigatorView : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    // Holds what covers the window while something runs (BusyView.qml).
    Q_PROPERTY(QQuickItem* veil MEMBER m_veil)

public:
    explicit NavigatorView(QQuickItem* parent = nullptr);

    // Nobody can have read the question on top yet.
    bool isReading() const { return m_reading.state() == QAbstractAnimation::Running; }

protected:
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    void show(Route* route);
    void onChange();
    bool isHasty(quint64 now, quint64 last);
    bool isLateClick(const QPointerEvent& event);
    bool isHastyKey(const QKeyEvent& event);
    bool isKeptByVeil(QEvent& event);

    std::unique_ptr<QQmlComponent> m_frame;
    QQuickItem* m_veil = nullptr;
    QVariantAnimation m_reading;
    // The last press, when it ended, and whether something has opened or closed since.
    quint64 m_clickTime = 0;
    quint64 m_clickEnd = 0;
    quint64 m_keyTime = 0;
    QPointF m_clickPlace;
    bool m_hasChanged = false;
    bool m_dropsClick = false;
};

}
