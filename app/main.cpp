#include <QGuiApplication>
#include <QQuickView>

int main(int argc, char** argv)
{
    QGuiApplication application(argc, argv);
    QQuickView view;
    view.resize(1024, 768);
    view.show();
    return application.exec();
}
