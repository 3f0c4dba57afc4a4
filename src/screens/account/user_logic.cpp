#include "screens/account/user_logic.h"

#include "base/screen.h"
#include "base/user_action.h"
#include "net/account/casdoor_service.h"
#include "settings/trans.h"
#include "ui/dialogs/verification_code_dialog.h"
#include "ui/navigation/navigator.h"

#include <QRegularExpression>

namespace reader {

namespace {

CasdoorService& account() { return CasdoorService::instance(); }

QString userText(std::optional<QString> User::* field)
{
    return (CasdoorService::user().value_or(User()).*field).value_or(QString());
}

// The kind is "phone" or "email", as the service says it.
void changeBinding(const QString& kind, const char* label, const char* hint, const char* problem, Qt::InputMethodHints keyboard,
    const QRegularExpression& pattern)
{
    VerificationCodeDialog::Options options;
    options.title = Trans::tr("account_change") + u" · "_qs + Trans::tr(label);
    options.hint = Trans::tr(hint);
    options.keyboardType = keyboard;
    options.validator = [=](const QString& target) {
        if (target.trimmed().isEmpty())
            return Trans::tr(hint);
        return pattern.match(target.trimmed()).hasMatch() ? QString() : Trans::tr(problem);
    };
    // A lambda that captures is no coroutine.
    options.onSend = [kind](const QString& target) {
        const auto send = [](QString target, QString kind) -> Task<bool> {
            const bool isSent = co_await account().sendVerificationCode(target, kind);
            if (!isSent)
                Screen::shared().toast(
                    Trans::joined({Trans::tr("account_sendCode"), Trans::tr("common_failure")}), ToastKind::error);
            co_return isSent;
        };
        return send(target, kind);
    };
    options.onConfirm = [kind](const QString& target, const QString& code) {
        const auto confirm = [](QString target, QString kind, QString code) -> Task<bool> {
            const bool isRight = co_await account().resetEmailOrPhone(target, kind, code);
            Screen::shared().toast(Trans::tr(isRight ? "account_updateSuccess" : "account_verifyCodeFailed"),
                isRight ? ToastKind::success : ToastKind::error);
            co_return isRight;
        };
        return confirm(target, kind, code);
    };
    VerificationCodeDialog::open(std::move(options));
}

Task<> leaveAccount()
{
    const auto answer = co_await Screen::shared().ask({.title = Trans::tr("common_prompt"),
        .text = Trans::tr("account_logoutTips"),
        .answers = {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("account_logout"), Question::Tone::danger}}});
    if (answer != 1)
        co_return;
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    co_await account().signOut();
    Screen::shared().toast(Trans::tr("account_logoutSuccess"), ToastKind::success);
}

}

void UserLogic::onReady()
{
    keep(CasdoorService::onChange([this] {
        emit changed();
        // Signed out by the user, or because the service knows the tokens no longer.
        if (!CasdoorService::user())
            close();
    }));
    start(refresh(), QStringLiteral("loading the account"));
}

PageTask<> UserLogic::refresh()
{
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    co_await account().refreshAccount();
}

QString UserLogic::avatar() { return userText(&User::avatar); }

QString UserLogic::nickname() { return CasdoorService::nickname(); }

QString UserLogic::username() { return userText(&User::name); }

QString UserLogic::phone()
{
    const QString phone = userText(&User::phone);
    if (phone.isEmpty())
        return Trans::tr("account_unbound");
    return phone.size() < 7 ? phone : phone.left(3) + "****" + phone.right(4);
}

QString UserLogic::email()
{
    const QString email = userText(&User::email);
    if (email.isEmpty())
        return Trans::tr("account_unbound");
    const qsizetype at = email.indexOf(u'@');
    return at <= 0 ? email : email.left(at <= 2 ? 1 : 2) + "***" + email.mid(at);
}

void UserLogic::changeNickname() { start(askForNickname(), QStringLiteral("changing the nickname")); }

PageTask<> UserLogic::askForNickname()
{
    const QVariant typed = co_await Navigator::shared().show(Route::Dialog,
        {"Ui/InputDialog.qml",
            {{"title", Trans::tr("account_nickname")}, {"hint", Trans::tr("account_pleaseInputNickname")},
                {"text", nickname()}}});
    const QString name = typed.toString();
    if (name.isEmpty() || name == nickname())
        co_return;
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    if (co_await account().updateUser(Json {{"displayName", name}}))
        Screen::shared().toast(Trans::tr("account_updateSuccess"), ToastKind::success);
}

void UserLogic::changePhone()
{
    static const QRegularExpression digits("^[0-9]{6,20}$");
    changeBinding(
        "phone", "account_phone", "account_pleaseInputPhone", "account_invalidPhone", Qt::ImhDialableCharactersOnly, digits);
}

void UserLogic::changeEmail()
{
    static const QRegularExpression address("^[^@\\s]+@[^@\\s]+\\.[^@\\s]+$");
    changeBinding(
        "email", "account_email", "account_pleaseInputEmail", "account_invalidEmail", Qt::ImhEmailCharactersOnly, address);
}

void UserLogic::logout() { startForUser(leaveAccount(), QStringLiteral("account_logout")); }

}
