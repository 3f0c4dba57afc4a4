// Tells when a second finger comes down on it while one is down already. Whatever lies in it gets its touches as always.
#pragma once

#include <qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>
#include <QSet>

namespace reader {

class TwoFingerTapDetector : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    using QQuickItem::QQuickItem;

signals:
    void twoFingerTap();

protected:
    void itemChange(ItemChange change, const ItemChangeData& value) override;
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    QPointer<QQuickWindow> m_window;
    QSet<int> m_fingers;
};

}
