// The least that a program with Qt Quick Controls does: a window with a button.
#include <QGuiApplication>
#include <QQmlApplicationEngine>
#include <QQuickWindow>

#include <iostream>

int main(int argc, char** argv)
{
    QGuiApplication application(argc, argv);
    QQmlApplicationEngine engine;
    engine.loadData(R"(
        import QtQuick
        import QtQuick.Controls
        ApplicationWindow { width: 1024; height: 768; visible: true; Button { text: "Start" } }
    )");
    auto* window = qobject_cast<QQuickWindow*>(engine.rootObjects().value(0));
    QObject::connect(window, &QQuickWindow::frameSwapped, window, [] { std::cerr << "first frame" << std::endl; });
    return application.exec();
}
