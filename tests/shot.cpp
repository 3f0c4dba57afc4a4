// Shows one view offscreen and saves a picture of it; tools/shot says how.
#include "route_table.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "settings/trans.h"
#include "ui/algorithm_theme_data.h"
#include "ui/fonts.h"
#include "ui/navigator.h"
#include "ui/qml_module.h"
#include "ui/routes.h"
#include "ui/theme.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QTemporaryDir>
#include <QTimer>

using namespace reader;

namespace {

Task<> run(QCommandLineParser& options, QQuickView& view)
{
    FsEntities::initDirs();
    co_await Prefs::setup();

    const Locale locale = Stored<Locale>::read(Json(options.value(QStringLiteral("locale")))).value();
    Trans::setLocale(locale);
    Fonts::setLanguage(locale.language, locale.country.value_or(QString()));
    const bool dark = options.isSet(QStringLiteral("dark"));
    const QColor seed(options.value(QStringLiteral("seed")));
    Theme::setApplication(AlgorithmThemeData(PksAlgorithm::chroma, dark ? Brightness::dark : Brightness::light,
        QStringLiteral("system"), Color::fromArgb(seed.rgba())));

    ui::setupQml(*view.engine());
    registerRoutes();

    const QString what = options.positionalArguments().value(0);
    if (what.startsWith(QLatin1Char('/')) && !QFileInfo(what).isFile()) {
        Navigator::shared().open(what);
        view.setSource(routes::viewUrl(QStringLiteral("Ui/RootView.qml")));
    } else if (QFile::exists(what)) {
        view.setSource(QUrl::fromLocalFile(QFileInfo(what).absoluteFilePath()));
    } else {
        view.setSource(routes::viewUrl(what));
    }
    view.setColor(Theme::application().surface);
    view.show();

    co_await sleepFor(std::chrono::milliseconds(options.value(QStringLiteral("wait")).toInt()));
    // Otherwise whatever lies in the corner counts as hovered.
    QMouseEvent away(QEvent::MouseMove, QPointF(-9, -9), QPointF(-9, -9), Qt::NoButton, Qt::NoButton, {});
    QCoreApplication::sendEvent(&view, &away);
    co_await sleepFor(std::chrono::milliseconds(150));
    const QString file = options.positionalArguments().value(1, QStringLiteral("shot.png"));
    const bool saved = view.grabWindow().save(file);
    qInfo().noquote() << (saved ? "saved" : "can't save") << file;
    QCoreApplication::exit(saved && view.status() == QQuickView::Ready ? 0 : 1);
}

}

int main(int argc, char** argv)
{
    const QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(argc, argv);
    QCoreApplication::setApplicationName(QStringLiteral("reader"));

    QCommandLineParser options;
    options.addOptions({
        {QStringLiteral("size"), {}, QStringLiteral("WIDTHxHEIGHT"), QStringLiteral("1024x768")},
        {QStringLiteral("dark"), {}},
        {QStringLiteral("seed"), {}, QStringLiteral("COLOUR"), QStringLiteral("#674F55")},
        {QStringLiteral("locale"), {}, QStringLiteral("LOCALE"), QStringLiteral("zh_CN")},
        {QStringLiteral("wait"), {}, QStringLiteral("MILLISECONDS"), QStringLiteral("600")},
    });
    options.process(application);

    QQuickView view;
    const QStringList size = options.value(QStringLiteral("size")).split(QLatin1Char('x'));
    view.setResizeMode(QQuickView::SizeRootObjectToView);
    view.resize(size.value(0).toInt(), size.value(1).toInt());
    start(run(options, view), QStringLiteral("taking a picture"));
    return application.exec();
}
