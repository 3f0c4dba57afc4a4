/*
 * Shows the given actions and title in a sheet, passed as properties of its QML file.
 */
#include "ui/actions/action.h"

#include "ui/navigation/navigator.h"

namespace reader {

void ActionPanel::open(const Actions& actions, const QString& title)
{
    Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Ui/ActionPanel.qml"), {{"actions", QVariant::fromValue(actions)}, {"title", title}}});
}

}
