/*
 * Shows the routes of the shared Navigator, each in a frame made from one QML component, and turns
 * Escape and the back key or button into a step back. Frame and route end in a fixed order: the
 * frame says it is gone and is deleted, and only then its route.
 */
#include "ui/navigator_view.h"

#include "ui/navigator.h"
#include "ui/routes.h"

#include <QQmlContext>
#include <QQmlEngine>

namespace reader {

NavigatorView::NavigatorView(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemIsFocusScope);
    // No other button arrives here, so mousePressEvent needn't ask which one it was.
    setAcceptedMouseButtons(Qt::BackButton);
}

void NavigatorView::componentComplete()
{
    QQuickItem::componentComplete();
    m_frame = std::make_unique<QQmlComponent>(qmlEngine(this), routes::viewUrl(QStringLiteral("Ui/RouteFrame.qml")));
    Navigator& navigator = Navigator::shared();
    // Routes opened before this view existed sent their signal to nobody, so they are shown by
    // hand.
    for (Route* route : navigator.routes())
        show(route);
    connect(&navigator, &Navigator::opened, this, &NavigatorView::show);
    // Keeps closed entries alive for their frames.
    connect(&navigator, &Navigator::closed, this, [] { });
}

void NavigatorView::show(Route* route)
{
    QObject* frame
        = m_frame->createWithInitialProperties({{QStringLiteral("route"), QVariant::fromValue(route)},
                                                   {QStringLiteral("parent"), QVariant::fromValue<QQuickItem*>(this)},
                                                   {QStringLiteral("animated"), route != Navigator::shared().routes().first()}},
            qmlContext(this));
    if (!frame) {
        qWarning().noquote() << m_frame->errorString();
        return;
    }
    frame->setParent(this);
    QQmlEngine::setObjectOwnership(frame, QQmlEngine::CppOwnership);
    // The signal is declared in QML, so it can be connected only by its name.
    connect(frame, SIGNAL(gone()), frame, SLOT(deleteLater()));
    // The frame holds the route as a property, so the route has to outlast it.
    connect(frame, &QObject::destroyed, route, &QObject::deleteLater);
}

void NavigatorView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape || event->key() == Qt::Key_Back)
        Navigator::shared().back();
    else
        event->ignore();
}

void NavigatorView::mousePressEvent(QMouseEvent* event) { Navigator::shared().back(); }

}
