/*
 * Tracks unsaved changes by two counters: touch() raises one, and a successful save copies the
 * value it started from into the other. run() is the one way to save, used by both save commands
 * and by the question on leaving. That question is asked through holds(), which stops a close
 * while there are changes and keeps what is to happen afterwards.
 */
#include "ui/forms/form_logic.h"

#include "base/screen.h"
#include "settings/trans.h"
#include "ui/navigation/navigator.h"

namespace reader {

void FormLogic::touch()
{
    ++m_edits;
    emit stateChanged();
}

void FormLogic::commit() { start(runAndClose(), QStringLiteral("saving a form")); }

void FormLogic::saveOnly() { start(run(), QStringLiteral("saving a form")); }

QString FormLogic::leaveQuestion() const { return Trans::tr("form_askSave"); }

bool FormLogic::onBack() { return holds({}); }

bool FormLogic::holds(std::function<void()> goOn)
{
    // False lets the caller go on by itself; true means that the form has taken over.
    if (!isModified())
        return false;
    // While the question is already open, a further call only replaces what follows it.
    m_afterwards = std::move(goOn);
    if (!m_asking)
        start(leave(), QStringLiteral("leaving a form"));
    return true;
}

bool FormLogic::holdsBack(std::function<void()> goOn)
{
    const QList<Route*>& routes = Navigator::shared().routes();
    // From the topmost page down; the first form with changes asks, and those below it wait.
    for (auto route = routes.rbegin(); route != routes.rend(); ++route) {
        auto* form = qobject_cast<FormLogic*>((*route)->logic());
        if (form && form->holds(goOn))
            return true;
    }
    return false;
}

PageTask<bool> FormLogic::run()
{
    // The page's check runs only when no save is under way. Either obstacle gives false, which
    // keeps the page open.
    if (m_saving || (m_check.isCallable() && !m_check.call().toBool()))
        co_return false;
    m_saving = true;
    emit stateChanged();
    // What is typed meanwhile isn't in it.
    const int edits = m_edits;
    bool isSaved = false;
    std::exception_ptr error;
    try {
        isSaved = co_await save();
    } catch (...) {
        // The error is kept so that the saving state is cleared first; it is thrown on at the end.
        error = std::current_exception();
        Screen::shared().toast(Trans::tr("common_saveFailure") + u'\n' + Screen::shared().reasonOf(error), ToastKind::error);
    }
    m_saving = false;
    // If the save began at 3 edits and the user typed once more meanwhile, the counters are 4 and
    // 3: the form still counts as modified.
    if (isSaved)
        m_savedEdits = edits;
    emit stateChanged();
    if (error)
        std::rethrow_exception(error);
    co_return isSaved;
}

PageTask<> FormLogic::runAndClose()
{
    if (co_await run())
        close(true);
}

PageTask<> FormLogic::leave()
{
    m_asking = true;
    const auto answer = co_await Screen::shared().ask({Trans::tr("common_prompt"), leaveQuestion(),
        {{Trans::tr("form_dropChanges"), Question::Tone::danger}, {Trans::tr("common_cancel")}, {Trans::tr("common_save")}}});
    m_asking = false;
    // Taken out before anything else happens, so that a user who stays on the page doesn't trigger
    // it later.
    const auto afterwards = std::exchange(m_afterwards, {});
    const bool isSaved = answer == 2 && co_await run();
    // Answer 0 drops the changes and 2 saves them. Any other answer, or a save that failed, leaves
    // the page open.
    if (answer != 0 && !isSaved)
        co_return;
    close(isSaved ? QVariant(true) : QVariant());
    if (afterwards)
        afterwards();
}

}
