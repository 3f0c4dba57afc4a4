#include "screens/account/deactivate_logic.h"

#include "base/screen.h"
#include "net/account/casdoor_service.h"
#include "settings/trans.h"
#include "ui/navigation/navigator.h"

namespace reader {

QString DeactivateLogic::username() { return CasdoorService::user().value_or(User()).name.value_or(QString()); }

bool DeactivateLogic::canConfirm(const QString& typed)
{
    const QString name = username();
    return !name.isEmpty() && typed.trimmed() == name;
}

void DeactivateLogic::submit(const QString& typed)
{
    if (canConfirm(typed))
        start(deleteAccount(), QStringLiteral("deleting the account"));
    else
        Screen::shared().toast(Trans::tr("account_deactivateInputError"), ToastKind::error);
}

Task<> DeactivateLogic::deleteAccount()
{
    const auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    if (!co_await CasdoorService::instance().deleteUserAccount())
        co_return;
    Screen::shared().toast(Trans::tr("account_deactivateSuccess"), ToastKind::success);
    Navigator::shared().closeUntil([](const Route& route) { return RouteName::path(route.name()) == u"/"; });
}

}
