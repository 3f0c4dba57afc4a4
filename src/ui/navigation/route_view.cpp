/*
 * Runs a whole route inside an item: the route begins once QML has set the name, then makes the
 * page, which is kept as large as the item.
 */
#include "ui/navigation/route_view.h"

#include <QQmlEngine>

namespace reader {

RouteView::~RouteView()
{
    // The route ends while its page still exists, but is itself destroyed only after this body,
    // and so after the page.
    if (m_route)
        m_route->end({});
    // The page uses its logic to the last.
    delete m_page;
}

void RouteView::componentComplete()
{
    QQuickItem::componentComplete();
    m_route = std::make_unique<Route>(m_name, m_argument);
    QQmlEngine::setObjectOwnership(m_route.get(), QQmlEngine::CppOwnership);
    m_route->begin();
    if (const Route* around = Route::qmlAttachedProperties(this)) {
        const auto follow = [this, around] { m_route->setPlace(around->isTop(), around->isCovered()); };
        connect(around, &Route::changed, m_route.get(), follow);
        follow();
    }
    m_page = m_route->createItem(this);
    if (m_page)
        m_page->setSize(size());
}

void RouteView::geometryChange(const QRectF& geometry, const QRectF& old)
{
    QQuickItem::geometryChange(geometry, old);
    if (m_page)
        m_page->setSize(geometry.size());
}

}
