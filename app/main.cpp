#include "route_table.h"
#include "settings/folder.h"
#include "settings/prefs_system.h"
#include "ui/algorithm_theme_data.h"
#include "ui/app_screen.h"
#include "ui/navigator.h"
#include "ui/qml_module.h"
#include "ui/routes.h"
#include "ui/theme.h"

#include <QApplication>
#include <QQuickView>

using namespace reader;

namespace {

Task<> startUp(QQuickView& view)
{
    FsEntities::initDirs();
    co_await Prefs::setup();
    Theme::setApplication(AlgorithmThemeData(
        PrefsSystem::algorithm(), Brightness::light, PrefsSystem::globalFontFamily(), PrefsSystem::lightSeedColor()));
    Screen::setShared(std::make_unique<AppScreen>());
    registerRoutes();
    ui::setupQml(*view.engine());
    Navigator::shared().open(QStringLiteral("/"));
    view.setSource(routes::viewUrl(QStringLiteral("Ui/RootView.qml")));
    view.show();
}

}

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    QCoreApplication::setApplicationName(QStringLiteral("reader"));
    QQuickView view;
    view.setResizeMode(QQuickView::SizeRootObjectToView);
    view.resize(1024, 768);
    start(startUp(view), QStringLiteral("starting"));
    return application.exec();
}
