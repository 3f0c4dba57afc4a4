#include "ui/qml_module.h"

#include "ui/busy_overlay.h"
#include "ui/navigator_view.h"
#include "ui/qml_navigator.h"
#include "ui/route_view.h"
#include "ui/theme.h"
#include "ui/toast.h"
#include "ui/translator.h"

#include <QFontDatabase>
#include <QQmlEngine>

namespace reader {

namespace {
constexpr auto module = "Reader.Ui";

void registerTypes()
{
    qmlRegisterUncreatableType<Theme>(module, 1, 0, "Theme", QStringLiteral("Theme is attached to items"));
    qmlRegisterUncreatableType<Route>(module, 1, 0, "Route", QStringLiteral("Routes belong to the navigator"));
    qmlRegisterType<NavigatorView>(module, 1, 0, "NavigatorView");
    qmlRegisterType<RouteView>(module, 1, 0, "RouteView");
    qmlRegisterSingletonInstance(module, 1, 0, "Toast", &Toast::shared());
    qmlRegisterSingletonInstance(module, 1, 0, "BusyOverlay", &BusyOverlay::shared());
    qmlRegisterSingletonInstance(module, 1, 0, "Trans", &Translator::shared());
    qmlRegisterSingletonType<QmlNavigator>(module, 1, 0, "Navigator", [](QQmlEngine*, QJSEngine*) { return new QmlNavigator; });
}
}

void ui::setupQml(QQmlEngine& engine)
{
    static const bool once = [] {
        registerTypes();
        for (const char* font : {":/assets/symbols.ttf", ":/assets/symbols_filled.ttf"}) {
            if (QFontDatabase::addApplicationFont(QString::fromLatin1(font)) < 0)
                qWarning().noquote() << "--> symbols can't be drawn:" << font;
        }
        return true;
    }();
    Q_UNUSED(once)
    engine.addImportPath(QStringLiteral("qrc:/qml"));
}

}
