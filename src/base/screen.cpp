/*
 * Answers each request at once as if the user had dismissed it, and holds the one shared screen
 * that callers reach. Failures pass through the virtual toast(), so a subclass that overrides only
 * that gets them too.
 */
#include "base/screen.h"

#include <QDebug>

namespace reader {

namespace {
// Made on the first call, so it is there even for code that runs before main().
std::unique_ptr<Screen>& slot()
{
    static std::unique_ptr<Screen> screen = std::make_unique<Screen>();
    return screen;
}
}

void Screen::toast(const QString& message, ToastKind, std::chrono::milliseconds) { qInfo().noquote() << "toast:" << message; }

void Screen::tellFailure(const QString& action, const std::exception_ptr&) { toast(action, ToastKind::error, {}); }

QString Screen::reasonOf(const std::exception_ptr& error) const
{
    try {
        // Thrown again because currentErrorText() takes no argument and needs the exception in
        // flight. `error` must not be null.
        std::rethrow_exception(error);
    } catch (...) {
        return currentErrorText();
    }
}

std::shared_ptr<void> Screen::busy(const QString&, std::optional<CancelToken>) { return nullptr; }

void Screen::showProgress(const QString&, double) { }

Task<bool> Screen::confirm(QString, QString) { co_return false; }

Task<std::optional<int>> Screen::ask(Question) { co_return std::nullopt; }

Task<std::optional<QString>> Screen::edit(QString, QString) { co_return std::nullopt; }

Task<QStringList> Screen::pickFiles(QStringList, QString) { co_return QStringList(); }

Task<QStringList> Screen::pickImages() { co_return QStringList(); }

Task<QString> Screen::pickTarget(QString, QString) { co_return QString(); }

Task<QVariant> Screen::open(QString, QVariant, QList<std::pair<QString, QString>>) { co_return QVariant(); }

Task<> Screen::gotoRead(QVariant) { co_return; }

QString Screen::route() const { return {}; }

Screen& Screen::shared() { return *slot(); }

// The former screen is destroyed here, so references from shared() must not be kept across this
// call. A null pointer would break the next shared().
void Screen::setShared(std::unique_ptr<Screen> screen) { slot() = std::move(screen); }

}
