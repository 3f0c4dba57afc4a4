#include "screens/account/real_name_logic.h"

#include "base/screen.h"
#include "net/account/casdoor_service.h"
#include "settings/trans.h"

#include <QRegularExpression>

namespace reader {

QString RealNameLogic::knownName()
{
    const auto signs = CasdoorService::user().value_or(User()).realName.value_or(QString()).toUcs4();
    return QString::fromUcs4(reinterpret_cast<const char32_t*>(signs.data()), std::min<qsizetype>(signs.size(), 1))
        + QString(std::max<qsizetype>(signs.size() - 1, 0), u'*');
}

QString RealNameLogic::knownIdCard()
{
    const QString number = CasdoorService::user().value_or(User()).idCard.value_or(QString());
    return number.size() < 8 ? number : number.left(4) + QString(number.size() - 8, u'*') + number.right(4);
}

QString RealNameLogic::checkName(const QString& text)
{
    return text.trimmed().isEmpty() ? QStringLiteral("account_pleaseInputRealName") : QString();
}

QString RealNameLogic::checkIdCard(const QString& text)
{
    static const QRegularExpression number("^[0-9]{17}[0-9Xx]$");
    if (text.trimmed().isEmpty())
        return QStringLiteral("account_pleaseInputIdCard");
    return number.match(text.trimmed()).hasMatch() ? QString() : QStringLiteral("account_invalidIdCard");
}

Task<bool> RealNameLogic::save()
{
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    const bool isVerified = co_await CasdoorService::instance().verifyIdentification(m_idCard.trimmed(), m_name.trimmed());
    Screen::shared().toast(Trans::tr(isVerified ? "account_verifySuccess" : "account_verifyFailed"),
        isVerified ? ToastKind::success : ToastKind::error);
    co_return isVerified;
}

}
