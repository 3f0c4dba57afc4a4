#include "ui/qml_module.h"

#include "ui/controls/told_items.h"
#include "ui/pictures/pictures.h"
#include "ui/prefs/qml_prefs.h"
#include "ui/text/translator.h"
#include "ui/theme/font_samples.h"
#include "ui/window/app_icon.h"

#include <QFontDatabase>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickWindow>
#include <QResource>
#include <QStyleHints>

#include <mutex>

// Made by the build: without a call of it, the linker would leave the types out.
void qml_register_types_Reader_Ui();

namespace reader {

namespace {
void addSymbols()
{
    for (const QString name : {":/assets/symbols.ttf", ":/assets/symbols_filled.ttf"}) {
        // Where it lies: Qt copies a file, and again for each thread that draws with it.
        const QResource font(name);
        const auto bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(font.data()), font.size());
        if (QFontDatabase::addApplicationFontFromData(bytes) < 0)
            qWarning().noquote() << "--> symbols can't be drawn:" << name;
    }
}
}

void ui::keepTypes(void (*registration)()) { [[maybe_unused]] void (*volatile kept)() = registration; }

void ui::loadFonts()
{
    static std::once_flag once;
    std::call_once(once, addSymbols);
}

void ui::setupQml(QQmlEngine& engine)
{
    addTypes(engine);
    loadFonts();
}

void ui::addTypes(QQmlEngine& engine)
{
    static std::once_flag types;
    std::call_once(types, [] {
        qml_register_types_Reader_Ui();
        // By hand: their properties are known only while the program runs.
        qmlRegisterSingletonType<QmlPrefs>("Reader.Ui", 1, 0, "Prefs", [](QQmlEngine*, QJSEngine*) { return new QmlPrefs; });
        qmlRegisterSingletonInstance("Reader.Ui", 1, 0, "Trans", &Translator::shared());
        toldItems::install();
    });
    // Where a graphics driver draws, Qt's own way smears small letters.
    QQuickWindow::setTextRenderType(QQuickWindow::NativeTextRendering);
    engine.addImportPath(QStringLiteral("qrc:/qml"));
    engine.addImageProvider(QStringLiteral("font"), new FontSampleProvider);
    engine.addImageProvider(QStringLiteral("picture"), new PictureProvider);
    engine.addImageProvider(QStringLiteral("appIcon"), new AppIconProvider);
    // Qt's own is longer than people hold a finger.
    QGuiApplication::styleHints()->setMousePressAndHoldInterval(500);
}

}
