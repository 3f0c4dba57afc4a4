// A page inside another one, with its own logic, as its route name would open it: RouteView { name: "/shelf" }.
// The home screen shows its tabs this way. It lives as long as the item.
#pragma once

#include "ui/navigation/route.h"

#include <qqmlregistration.h>

namespace reader {

class RouteView : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    // Set once.
    Q_PROPERTY(QString name MEMBER m_name)
    Q_PROPERTY(QVariant argument MEMBER m_argument)

public:
    ~RouteView() override;

protected:
    void componentComplete() override;
    void geometryChange(const QRectF& geometry, const QRectF& old) override;

private:
    QString m_name;
    QVariant m_argument;
    std::unique_ptr<Route> m_route;
    QPointer<QQuickItem> m_page;
};

}
