// A screen that answers as a test told it before, and keeps what was said.
#pragma once

#include "base/screen.h"

#include <QList>

namespace reader {

class FakeScreen : public Screen {
public:
    // Takes the place of the shared screen, which owns it.
    static FakeScreen& install()
    {
        auto screen = std::make_unique<FakeScreen>();
        FakeScreen& installed = *screen;
        setShared(std::move(screen));
        return installed;
    }

    void toast(const QString& message, ToastKind kind, std::chrono::milliseconds) override
    {
        toasts.append((kind == ToastKind::error ? u"! "_qs : QString()) + message);
    }
    std::shared_ptr<void> busy(const QString&, std::optional<CancelToken> cancel) override
    {
        m_cancel = cancel;
        return nullptr;
    }
    void showProgress(const QString& message, double progress) override
    {
        progressText = message;
        if (m_cancel && progress >= cancelAt)
            m_cancel->cancel();
    }
    Task<bool> confirm(QString title, QString text) override
    {
        questions.append(title + ": " + text);
        co_return bool(answer.value_or(0));
    }
    Task<std::optional<int>> ask(Question question) override
    {
        questions.append(question.text);
        co_return std::optional(answer);
    }
    Task<std::optional<QString>> edit(QString, QString text) override
    {
        questions.append(text);
        co_return std::optional(edited);
    }
    Task<QStringList> pickFiles(QStringList, QString) override { co_return QStringList(files); }
    Task<QStringList> pickImages() override { co_return QStringList(pictures); }
    Task<QString> pickTarget(QString, QString fileName) override
    {
        questions.append(fileName);
        co_return QString(target);
    }
    Task<QVariant> open(QString route, QVariant, QList<std::pair<QString, QString>> parameters) override
    {
        for (const auto& [name, value] : parameters)
            route += ' ' + name + '=' + value;
        questions.append(route);
        co_return QVariant(result);
    }

    QStringList take(QStringList& texts) { return std::exchange(texts, {}); }

    QStringList toasts;
    // What the window's cover said last.
    QString progressText;
    QStringList questions;

    // The chosen button; yes and no are 1 and 0.
    std::optional<int> answer;
    std::optional<QString> edited;
    QString target;
    QStringList files;
    QStringList pictures;
    // What pages hand back.
    QVariant result;
    // How far what covers the window gets before the user cancels it.
    double cancelAt = 2;

private:
    std::optional<CancelToken> m_cancel;
};

}
