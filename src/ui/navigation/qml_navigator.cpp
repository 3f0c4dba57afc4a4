/*
 * Passes calls from QML on to the shared navigator and brings the results back. Arguments are
 * unwrapped from JavaScript on the way in, and a coroutine waits for the result and hands it to
 * the caller's function. Changes of the stack and of a page's panels both arrive here as one
 * changed signal, which refreshes the bindings.
 */
#include "ui/navigation/qml_navigator.h"

#include "ui/dialogs/share_position.h"
#include "ui/navigation/drawer.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/routes.h"

#include <QJSValueIterator>
#include <QQmlEngine>

namespace reader {

namespace {

// JavaScript's own objects come wrapped.
QVariant plain(const QVariant& value)
{
    return value.metaType() == QMetaType::fromType<QJSValue>() ? value.value<QJSValue>().toVariant() : value;
}

// Takes its parameters by value, because it goes on long after the call that started it has
// returned. The engine may be gone by the time the view closes, and then nobody is called.
Task<> callBack(Deferred<QVariant> result, QJSValue done, QPointer<QJSEngine> engine)
{
    const QVariant value = co_await result;
    if (!engine)
        co_return;
    // An invalid result becomes undefined. An exception in the function comes back as an error
    // value, so it would go unnoticed if it weren't printed.
    const QJSValue answer = done.call({value.isValid() ? engine->toScriptValue(value) : QJSValue()});
    if (answer.isError())
        qWarning().noquote() << answer.property(QStringLiteral("fileName")).toString() + QLatin1Char(':')
                + answer.property(QStringLiteral("lineNumber")).toString() + QStringLiteral(": ") + answer.toString();
}

}

QmlNavigator::QmlNavigator(QObject* parent) : QObject(parent)
{
    connect(&Navigator::shared(), &Navigator::changed, this, &QmlNavigator::changed);
    // Whether the page is bare also depends on its panel, which can change while the stack stays
    // the same.
    connect(&Navigator::shared(), &Navigator::panelsChanged, this, &QmlNavigator::changed);
}

bool QmlNavigator::isBare() const
{
    const Route* page = Navigator::shared().page();
    return page && page == Navigator::shared().top() && !page->hasPanel();
}

bool QmlNavigator::isRoute(const QString& name) const { return GetNavigationExt::isRoute(name); }

bool QmlNavigator::exists(const QString& name) { return routes::exists(name); }

void QmlNavigator::open(const QString& name, const QVariant& argument, const QJSValue& parameters, const QJSValue& done)
{
    const RoutePage& page = routes::find(name);
    // Where the page refuses, nothing opens and `done` is never called.
    if (page.mayOpen && !page.mayOpen())
        return;
    RouteParameters list;
    // Each value turns into text: {hasExtra: true} gives the pair "hasExtra", "true". Parameters
    // left out are undefined, no object, and leave the list empty.
    if (parameters.isObject()) {
        for (QJSValueIterator each(parameters); each.hasNext();) {
            each.next();
            list.append({each.name(), each.value().toString()});
        }
    }
    whenDone(Navigator::shared().open(name, plain(argument), list), done);
}

void QmlNavigator::openDialog(const QVariant& view, const QVariantMap& properties, const QJSValue& done)
{
    show(Route::Dialog, view, properties, done);
}

void QmlNavigator::openSheet(const QVariant& view, const QVariantMap& properties, const QJSValue& done)
{
    show(Route::Sheet, view, properties, done);
}

void QmlNavigator::openPopover(const QVariant& view, QQuickItem* anchor, const QVariantMap& properties, const QJSValue& done)
{
    // Without a rectangle for the anchor there is nothing to point at: no popover opens and `done`
    // isn't called.
    if (const auto rect = rectOfWidgetKey(anchor))
        show(Route::Popover, view, properties, done, anchor, *rect);
}

void QmlNavigator::show(Route::Kind kind, const QVariant& view, const QVariantMap& properties, const QJSValue& done,
    QQuickItem* opener, const QRectF& anchor)
{
    // Anything that isn't a component gives null here and is taken as the name of a file.
    auto* component = qobject_cast<QQmlComponent*>(view.value<QObject*>());
    whenDone(
        Navigator::shared().show(kind, {component ? QString() : view.toString(), properties, component, nullptr, opener, anchor}),
        done);
}

void QmlNavigator::whenDone(Deferred<QVariant> result, const QJSValue& done)
{
    // The view is already open at this point; without a function its result is simply not awaited.
    if (done.isCallable())
        start(callBack(result, done, qjsEngine(this)), QStringLiteral("closing a view"));
}

void QmlNavigator::openDrawer()
{
    if (auto* drawer = Logic::find<Drawer>())
        drawer->setDrawerOpen(true);
}

// Unwrapped, so that C++ code waiting for the result doesn't get a QJSValue.
void QmlNavigator::close(const QVariant& result) { Navigator::shared().close(plain(result)); }

}
