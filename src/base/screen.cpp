#include "base/screen.h"

#include <QDebug>

namespace reader {

namespace {
std::unique_ptr<Screen>& slot()
{
    static std::unique_ptr<Screen> screen = std::make_unique<Screen>();
    return screen;
}
}

void Screen::toast(const QString& message) { qInfo().noquote() << "toast:" << message; }

void Screen::longToast(const QString& message) { toast(message); }

Task<bool> Screen::confirm(QString title, QString text) { co_return false; }

Task<Json> Screen::open(QString route, Json arguments) { co_return Json(); }

QString Screen::openBookUrl() const { return {}; }

Screen& Screen::shared() { return *slot(); }

void Screen::setShared(std::unique_ptr<Screen> screen) { slot() = std::move(screen); }

}
