// Keeps what has the focus in sight while the user goes through a Flickable by keyboard: FollowFocus { area: list }
// Dragging the Flickable puts the on-screen keyboard away.
#pragma once

#include <qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>

namespace reader {

class FollowFocus : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem* area READ area WRITE setArea NOTIFY areaChanged)
    Q_PROPERTY(bool enabled MEMBER m_enabled NOTIFY areaChanged)

public:
    using QObject::QObject;

    QQuickItem* area() const { return m_area; }
    void setArea(QQuickItem* area);
    // Gives the item the focus as the keyboard does, so that it shows it.
    Q_INVOKABLE void leadTo(QQuickItem* item);

signals:
    void areaChanged();

private:
    void setWindow(QQuickWindow* window);
    Q_SLOT void follow();

    bool m_enabled = true;
    // The focus was last in something over the page.
    bool m_covered = false;
    QPointer<QQuickItem> m_area;
    QPointer<QQuickWindow> m_window;
};

}
