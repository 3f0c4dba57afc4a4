// Shows the navigator's stack: one frame (RouteFrame.qml) for each entry, until its view has taken its leave.
// Escape and the mouse's back button leave the topmost. Tab stays inside it.
#pragma once

#include <QQmlComponent>
#include <QQuickItem>

namespace reader {

class Route;

class NavigatorView : public QQuickItem {
    Q_OBJECT

public:
    explicit NavigatorView(QQuickItem* parent = nullptr);

protected:
    void componentComplete() override;
    void itemChange(ItemChange change, const ItemChangeData& data) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    void show(Route* route);

    std::unique_ptr<QQmlComponent> m_frame;
};

}
