// The navigator in QML. What is left out at the end of a call may be missing; `done` gets what was handed back, or
// undefined.
//
//   Navigator.open("/book", book, {hasExtra: "true"}, result => …)
//   Navigator.openDialog("Ui/ConfirmDialog.qml", {message: Trans.tr("…")}, yes => …)
//   Navigator.openSheet(component, {title: "…"})              // a file as in routes.h, or a Component
//   Navigator.openPopover(component, button, {items: …})      // points at the item `button`
//   Navigator.close(result)                                   // the topmost
#pragma once

#include "ui/navigation/navigator.h"

#include <QJSValue>
#include <qqmlregistration.h>

namespace reader {

class QmlNavigator : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(Navigator)
    QML_SINGLETON
    Q_PROPERTY(QString current READ current NOTIFY changed)
    // Neither a dialog nor a sheet nor a panel of its own lies over the page.
    Q_PROPERTY(bool bare READ isBare NOTIFY changed)

public:
    explicit QmlNavigator(QObject* parent = nullptr);

    QString current() const { return Navigator::shared().current(); }
    bool isBare() const;
    // Whether the topmost page has the name, whatever its parameters.
    Q_INVOKABLE bool isRoute(const QString& name) const;
    // Whether the name has a page of its own: what leads to others isn't shown.
    Q_INVOKABLE static bool exists(const QString& name);

    Q_INVOKABLE void open(
        const QString& name, const QVariant& argument = {}, const QJSValue& parameters = {}, const QJSValue& done = {});
    Q_INVOKABLE void openDialog(const QVariant& view, const QVariantMap& properties = {}, const QJSValue& done = {});
    Q_INVOKABLE void openSheet(const QVariant& view, const QVariantMap& properties = {}, const QJSValue& done = {});
    Q_INVOKABLE void openPopover(
        const QVariant& view, QQuickItem* anchor, const QVariantMap& properties = {}, const QJSValue& done = {});
    Q_INVOKABLE void close(const QVariant& result = {});
    Q_INVOKABLE static void openDrawer();

signals:
    void changed();

private:
    void show(Route::Kind kind, const QVariant& view, const QVariantMap& properties, const QJSValue& done,
        QQuickItem* opener = nullptr, const QRectF& anchor = {});
    void whenDone(Deferred<QVariant> result, const QJSValue& done);
};

}
