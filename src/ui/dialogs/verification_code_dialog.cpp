/*
 * Runs the two steps of proving an address: send() has a code sent and starts a countdown,
 * confirm() has the typed code checked and closes the dialog with the address. Both go through
 * run() and settle(), which hold the busy state, so one request runs at a time. What is asked of
 * the server and what counts as a valid address come from the caller's options.
 */
#include "ui/dialogs/verification_code_dialog.h"

#include "settings/trans.h"
#include "ui/dialogs/toast.h"
#include "ui/navigation/navigator.h"

namespace reader {

VerificationCodeDialog::VerificationCodeDialog(Options options) : m_options(std::move(options))
{
    m_timer.setInterval(1000);
    m_timer.callOnTimeout([this] {
        // With a countdown of 60, the sixtieth tick brings it to 0 and stops the timer; from then
        // on send() works again.
        if (--m_remaining == 0)
            m_timer.stop();
        emit changed();
    });
}

Deferred<QVariant> VerificationCodeDialog::open(Options options)
{
    return Navigator::shared().show(Route::Dialog,
        {QStringLiteral("Ui/VerificationCodeDialog.qml"), {}, nullptr,
            std::make_unique<VerificationCodeDialog>(std::move(options))});
}

bool VerificationCodeDialog::isValid(const QString& target) const
{
    const QString message = m_options.validator(target);
    // A valid target gives an empty message, which show() ignores.
    Toast::show(message);
    return message.isEmpty();
}

void VerificationCodeDialog::run(Task<bool> request, const QString& operation, std::function<void()> accepted)
{
    m_busy = true;
    emit changed();
    start(settle(std::move(request), std::move(accepted)), operation);
}

// Keeps an error until busy is cleared, or the dialog would stay locked after a failed request. A
// request that gives false ends quietly here and leaves the dialog open for another try.
PageTask<> VerificationCodeDialog::settle(Task<bool> request, std::function<void()> accepted)
{
    bool isAccepted = false;
    std::exception_ptr error;
    try {
        isAccepted = co_await request;
    } catch (...) {
        error = std::current_exception();
    }
    m_busy = false;
    emit changed();
    if (isAccepted)
        accepted();
    // Whoever started the work prints the error.
    if (error)
        std::rethrow_exception(error);
}

void VerificationCodeDialog::send(const QString& target)
{
    // isValid() comes last because it shows a message: a tap during a request or the countdown
    // does nothing at all.
    if (!m_busy && m_remaining == 0 && isValid(target))
        run(m_options.onSend(target.trimmed()), QStringLiteral("sending a code"), [this] { startCountdown(); });
}

void VerificationCodeDialog::startCountdown()
{
    // Stays true when the countdown has ended, so a code can still be confirmed after that.
    m_sent = true;
    m_remaining = m_options.countdown;
    m_timer.start();
    emit changed();
}

void VerificationCodeDialog::confirm(const QString& target, const QString& code)
{
    if (m_busy || !isValid(target))
        return;
    const QString typed = code.trimmed();
    if (!m_sent)
        return Toast::show(Trans::tr(QStringLiteral("account_pleaseSendFirst")));
    if (typed.isEmpty())
        return Toast::show(Trans::tr(QStringLiteral("account_pleaseInputCode")));
    // The validator sees the text as typed; the request and the dialog's result get it without
    // outer spaces.
    const QString address = target.trimmed();
    run(m_options.onConfirm(address, typed), QStringLiteral("checking a code"), [this, address] { close(address); });
}

}
