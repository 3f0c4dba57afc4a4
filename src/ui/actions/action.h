// One thing that the user can do, shown by ActionButtons, ActionPanel or ActionMenu in QML:
//
//   Actions actions {{"common_edit", "edit", [this] { edit(); }}};
//   if (book->shelf)
//       actions.append({"shelf_moveTo", "drive_file_move", [book] { return BookUtils::moveBookToGroup(book); }});
//
// A task that the function gives is started, and what fails in it is said with the action's label.
#pragma once

#include "base/user_action.h"

#include <qqmlregistration.h>
#include <QObject>

namespace reader {

class Action {
    Q_GADGET
    QML_ANONYMOUS
    // The key of its text.
    Q_PROPERTY(QString label MEMBER label)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(bool enabled MEMBER enabled)
    // How the symbol is drawn.
    Q_PROPERTY(bool filled MEMBER filled)
    // A number on the symbol; none when it is 0.
    Q_PROPERTY(int badge MEMBER badge)
    // The action is under way: a ring turns around the symbol.
    Q_PROPERTY(bool busy MEMBER busy)

public:
    Action() = default;
    template <typename F>
    Action(const char* label, const char* symbol, F function, bool enabled = true)
        : label(QString::fromLatin1(label))
        , symbol(QString::fromLatin1(symbol))
        , enabled(enabled)
    {
        if constexpr (std::is_void_v<std::invoke_result_t<F>>)
            act = std::move(function);
        else
            act = [function = std::move(function), label = this->label] { startForUser(function(), label); };
    }

    QString label;
    QString symbol;
    bool enabled = true;
    bool filled = false;
    int badge = 0;
    bool busy = false;
    std::function<void()> act;

    Q_INVOKABLE void run() const
    {
        if (enabled && act)
            act();
    }
};

using Actions = QList<Action>;

// A sheet with the actions, which closes before the chosen one begins. The title names what they are about.
namespace ActionPanel {
void open(const Actions& actions, const QString& title = {});
}

}
