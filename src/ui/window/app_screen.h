// Answers what the lower libraries ask of the screen with toasts, dialogs and routes.
#pragma once

#include "base/screen.h"

namespace reader {

// Runs each question as a coroutine that ends when its dialog is closed. A dialog closed without
// an answer gives false, nullopt or an empty result, which callers must tell from a real one. The
// file pickers share the folder of the last choice.
class AppScreen : public Screen {
public:
    void toast(const QString& message, ToastKind kind, std::chrono::milliseconds time) override;
    void tellFailure(const QString& action, const std::exception_ptr& error) override;
    QString reasonOf(const std::exception_ptr& error) const override;
    std::shared_ptr<void> busy(const QString& message, std::optional<CancelToken> cancel) override;
    void showProgress(const QString& message, double progress) override;
    Task<bool> confirm(QString title, QString text) override;
    Task<std::optional<int>> ask(Question question) override;
    Task<std::optional<QString>> edit(QString title, QString text) override;
    Task<QStringList> pickFiles(QStringList extensions, QString title = {}) override;
    Task<QStringList> pickImages() override;
    // The path may differ from the one typed: "Novel v1.2" becomes "Novel v1.2.epub", or "Novel
    // v1.2(1).epub" if that exists.
    Task<QString> pickTarget(QString title, QString fileName) override;
    Task<QVariant> open(QString route, QVariant argument, QList<std::pair<QString, QString>> parameters) override;
    Task<> gotoRead(QVariant book) override;
    QString route() const override;
};

}
