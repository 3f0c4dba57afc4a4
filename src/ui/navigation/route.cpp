/*
 * Carries one entry through its life: its logic begins when the navigator puts it on the stack, a
 * frame then has it make its view, and closing ends the logic and resolves the result. The object
 * outlives its closing for as long as frames hold it. A table from root items to routes lets
 * anything inside a view find the entry it belongs to.
 */
#include "ui/navigation/route.h"

#include "ui/navigation/navigator.h"
#include "ui/navigation/route_name.h"
#include "ui/navigation/routes.h"
#include "ui/theme/theme.h"

#include <QQmlContext>
#include <QQmlEngine>

namespace reader {

namespace {

// The views' root items, by which everything inside them finds its route.
QHash<const QObject*, Route*>& views()
{
    static QHash<const QObject*, Route*> views;
    return views;
}

void print(const QQmlComponent& component)
{
    for (const QQmlError& error : component.errors())
        qWarning().noquote() << error.toString();
}

}

Route::Route(QString name, QVariant argument) : m_kind(Page), m_name(std::move(name)), m_argument(std::move(argument))
{
    const RoutePage& page = routes::find(m_name);
    m_overlay.view = page.view;
    if (page.logic)
        m_logic = page.logic();
}

// The logic is moved out of m_overlay, which works because m_overlay is declared before m_logic
// and so is initialized first.
Route::Route(Kind kind, Overlay overlay) : m_kind(kind), m_overlay(std::move(overlay)), m_logic(std::move(m_overlay.logic)) { }

Route::~Route()
{
    // Otherwise a lookup could still return the deleted route.
    views().removeIf([this](const auto& entry) { return entry.value() == this; });
}

Route* Route::qmlAttachedProperties(QObject* attachee)
{
    QObject* object = attachee;
    while (object) {
        if (Route* route = views().value(object))
            return route;
        // The visual parent comes first; objects that aren't items, or have no visual parent, go
        // by their QObject parent. The nearest registered root wins, and outside all views the
        // answer is null.
        const auto* item = qobject_cast<QQuickItem*>(object);
        object = item && item->parentItem() ? item->parentItem() : object->parent();
    }
    return nullptr;
}

std::optional<QString> Route::parameter(const QString& name) const
{
    for (const auto& [key, value] : RouteName::parameters(m_name)) {
        if (key == name)
            return value;
    }
    return std::nullopt;
}

// The first page has index 0, and a route that isn't on the stack has -1; neither can be closed.
bool Route::isClosable() const { return Navigator::shared().routes().indexOf(this) > 0; }

void Route::setShown(qreal shown)
{
    if (shown == m_shown)
        return;
    m_shown = shown;
    emit shownChanged();
    // At 1 a page hides what lies below it, and under 1 that must be visible again, so each step
    // is passed on.
    Navigator::shared().arrange();
}

void Route::setHasPanel(bool has)
{
    if (std::exchange(m_hasPanel, has) != has)
        emit Navigator::shared().panelsChanged();
}

void Route::close(const QVariant& result) { Navigator::shared().close(this, result); }

void Route::back()
{
    bool stays = false;
    if (m_logic)
        guarded("leaving a page", [&] { stays = m_logic->onBack(); });
    // Without logic nothing objects. On the first page the navigator ignores the close.
    if (!stays)
        close();
}

void Route::begin()
{
    if (!m_logic)
        return;
    // Set before onInit(), so that the logic can already reach its route there.
    m_logic->m_route = this;
    QQmlEngine::setObjectOwnership(m_logic.get(), QQmlEngine::CppOwnership);
    guarded("opening a page", [this] { m_logic->onInit(); });
    // By the time this runs the route may have been closed or deleted, even by onInit() itself;
    // onReady() is then left out.
    post([self = QPointer<Route>(this)] {
        if (self && self->m_open)
            guarded("opening a page", [&] { self->m_logic->onReady(); });
    });
}

void Route::end(const QVariant& result)
{
    // Marked closed before anything else, so that the logic and whoever reacts to the result
    // already see it so.
    m_open = false;
    if (m_logic)
        m_logic->end();
    m_result.resolve(result);
    emit changed();
}

void Route::release()
{
    --m_held;
    // Deletion falls to whichever comes last, the closing or the final release. An open route
    // stays even when nobody holds it.
    if (!m_open && m_held == 0)
        deleteLater();
}

void Route::setPlace(bool top, bool covered)
{
    if (top == m_top && covered == m_covered)
        return;
    m_top = top;
    m_covered = covered;
    emit changed();
}

QQuickItem* Route::createItem(QQuickItem* parent)
{
    QVariantMap properties = m_overlay.properties;
    if (m_logic)
        properties.insert(QStringLiteral("logic"), QVariant::fromValue<QObject*>(m_logic.get()));
    // The error page below stands in only for a view from a file; a component that fails gives
    // null.
    if (m_overlay.component)
        return create(*m_overlay.component, parent, properties);

    QQmlComponent component(qmlEngine(parent), routes::viewUrl(m_overlay.view));
    if (QQuickItem* item = create(component, parent, properties))
        return item;
    QQmlComponent errorPage(qmlEngine(parent), routes::viewUrl(QStringLiteral("Ui/ErrorPage.qml")));
    return create(errorPage, parent, {});
}

QQuickItem* Route::create(QQmlComponent& component, QQuickItem* parent, const QVariantMap& properties)
{
    QQmlContext* context = component.creationContext();
    // Creation is split in two so that the item can be registered, given its parents, theme and
    // initial properties before its bindings are evaluated. A component without a context of its
    // own gets the engine's root context.
    QObject* object = component.beginCreate(context ? context : qmlContext(parent)->engine()->rootContext());
    auto* item = qobject_cast<QQuickItem*>(object);
    if (!item) {
        print(component);
        delete object;
        return nullptr;
    }
    // Before the bindings run: they ask for the theme and the route around them.
    views().insert(item, this);
    item->setParent(parent);
    item->setParentItem(parent);
    if (m_overlay.opener)
        Theme::of(item)->setData(Theme::of(m_overlay.opener)->data());
    QQmlEngine::setObjectOwnership(item, QQmlEngine::CppOwnership);
    component.setInitialProperties(item, properties);
    component.completeCreate();
    if (component.isError())
        print(component);
    const QVariant asks = item->property("asks");
    // The view's own `asks` decides if it has one. Without it a dialog counts as unread, while a
    // page, sheet or popover doesn't.
    m_isUnread = asks.isValid() ? asks.toBool() : m_kind == Dialog;
    // The keys go to what has the focus inside it. Where nothing has, a screen reader still says what has opened.
    const QQuickItem* scope = parent;
    while (scope && !scope->isFocusScope())
        scope = scope->parentItem();
    // A view that is no focus scope gets the focus only if nothing in the nearest scope around it
    // has taken it already.
    if (item->isFocusScope() || (scope && !scope->scopedFocusItem()))
        item->setFocus(true);
    return item;
}

}
