#include "ui/forms/form_logic.h"

#include "base/screen.h"
#include "settings/trans.h"

namespace reader {

void FormLogic::touch()
{
    ++m_edits;
    emit stateChanged();
}

void FormLogic::commit() { start(runAndClose(), QStringLiteral("saving a form")); }

void FormLogic::saveOnly() { start(run(), QStringLiteral("saving a form")); }

bool FormLogic::onBack()
{
    if (!isModified() || leaveQuestion().isEmpty())
        return false;
    if (!m_asking)
        start(leave(), QStringLiteral("leaving a form"));
    return true;
}

PageTask<bool> FormLogic::run()
{
    if (m_saving)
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
        error = std::current_exception();
        Screen::shared().toast(Trans::tr("common_saveFailure") + u'\n' + Screen::shared().reasonOf(error), ToastKind::error);
    }
    m_saving = false;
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
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_save")}}});
    m_asking = false;
    // "Cancel" drops the changes.
    if (answer == 0)
        close();
    else if (answer == 1)
        co_await runAndClose();
}

}
