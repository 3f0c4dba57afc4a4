// Asks for an e-mail address or a phone number and for the code that is sent to it. Gives the address or number once the
// code was accepted:
//   const QVariant email = co_await VerificationCodeDialog::open({title, hint, Qt::ImhEmailCharactersOnly, …});
#pragma once

#include "base/page_task.h"
#include "ui/navigation/logic.h"

#include <QTimer>
#include <qqmlregistration.h>

namespace reader {

class VerificationCodeDialog : public Logic {
    Q_OBJECT
    QML_NAMED_ELEMENT(VerificationCodeDialogLogic)
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString hint READ hint CONSTANT)
    Q_PROPERTY(int keyboardType READ keyboardType CONSTANT)
    // While a code is being sent or checked.
    Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
    // A code was sent before.
    Q_PROPERTY(bool sent READ isSent NOTIFY changed)
    // Seconds until another code may be sent.
    Q_PROPERTY(int remaining READ remaining NOTIFY changed)

public:
    struct Options {
        QString title;
        QString hint;
        Qt::InputMethodHints keyboardType;
        // What is wrong with the text as it was typed; empty when it will do.
        std::function<QString(const QString& target)> validator;
        // Whether it was sent, and whether the code is right. Both say themselves what went wrong.
        std::function<Task<bool>(QString target)> onSend;
        std::function<Task<bool>(QString target, QString code)> onConfirm;
        int countdown = 60;
    };

    explicit VerificationCodeDialog(Options options);
    static Deferred<QVariant> open(Options options);

    const QString& title() const { return m_options.title; }
    const QString& hint() const { return m_options.hint; }
    int keyboardType() const { return m_options.keyboardType; }
    bool isBusy() const { return m_busy; }
    bool isSent() const { return m_sent; }
    int remaining() const { return m_remaining; }

    Q_INVOKABLE void send(const QString& target);
    Q_INVOKABLE void confirm(const QString& target, const QString& code);

signals:
    void changed();

private:
    bool isValid(const QString& target) const;
    void run(Task<bool> request, const QString& operation, std::function<void()> accepted);
    PageTask<> settle(Task<bool> request, std::function<void()> accepted);
    void startCountdown();

    Options m_options;
    QTimer m_timer;
    bool m_busy = false;
    bool m_sent = false;
    int m_remaining = 0;
};

}
