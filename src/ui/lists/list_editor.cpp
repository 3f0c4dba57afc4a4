/*
 * Serves lists in which many records are handled at once. ListEditor puts a select-all action in
 * front of those the page supplies and rebuilds them whenever the list's selection, data or count
 * changes. exportRecords() stands apart from it: it makes the records on the pool, asks about
 * secrets in them, writes them to a temporary file and shares that, with one message at the end
 * for success or failure.
 */
#include "ui/lists/list_editor.h"

#include "base/save_file.h"
#include "base/screen.h"
#include "books/file_care.h"
#include "books/import/shared_list.h"
#include "settings/date_time_ext.h"
#include "settings/folder.h"
#include "settings/trans.h"

namespace reader {

ListEditor::ListEditor(RecordModel& list, std::function<Actions()> actions) : m_list(list), m_actions(std::move(actions))
{
    connect(&list, &RecordModel::selectionChanged, this, &ListEditor::actionsChanged);
    connect(&list, &RecordModel::dataChanged, this, &ListEditor::actionsChanged);
    connect(&list, &RecordModel::countChanged, this, &ListEditor::actionsChanged);
}

void ListEditor::setActive(bool active)
{
    if (active == m_active)
        return;
    m_active = active;
    // Runs on entering the mode as well as on leaving it, so each round begins with nothing
    // selected unless the page wants otherwise.
    if (!keepsSelection)
        m_list.clearSelection();
    emit activeChanged();
}

Actions ListEditor::actions() const
{
    const bool all = m_list.areAllSelected();
    // Selecting is disabled for an empty list. The cast is needed because this method is const and
    // toggling is not.
    Action select(
        all ? "source_deselect" : "source_select", all ? "deselect" : "select_all",
        [self = const_cast<ListEditor*>(this)] { self->toggleAll(); }, m_list.count() > 0);
    select.badge = m_list.selectedCount();
    // Asked anew each time, so the page's function can enable its actions by the current
    // selection.
    Actions actions = m_actions();
    for (Action& action : actions) {
        // Mostly it asks nothing, and takes nothing back.
        if (action.symbol == u"delete" && action.enabled)
            action.badge = m_list.selectedCount();
    }
    return Actions {select} + actions;
}

// The function that makes the records runs on the pool, so it should work on its own copies and
// not on objects of the page.
Task<> exportRecords(std::function<Json()> records, QString kind, QString what, QString more)
{
    auto busy = Screen::shared().busy();
    const QString serial
        = (more.isEmpty() ? more : Trans::tr(more) + u'-') + DateTimeExt::toSerialString(QDateTime::currentDateTime());
    // Thousands of records take longer to free than a frame: the pool does it.
    const auto kept = std::make_shared<Json>();
    const auto write = [kept, folder = Folder::temp(), kind = Trans::tr(kind), serial] {
        // Moves the records out of the shared holder, so that they are freed here on the pool when
        // this function returns.
        const Json list = std::exchange(*kept, {});
        // Twelve records of a kind titled Rules give Rules(12)-serial.json; the extra text, if
        // there is one, stands before the serial with a hyphen.
        const QString path = folder.filePath(QStringLiteral("%1(%2)-%3.json").arg(kind).arg(list.size()).arg(serial));
        saveFile(path, toUtf8(list));
        return path;
    };
    bool isSaved = false;
    QString reason;
    try {
        co_await runOnPool([records, kept] { *kept = records(); });
        // The busy sign goes away while the user is asked, and comes back for the writing.
        busy.reset();
        if (!co_await askAboutSecrets(kept)) {
            // The user declined: nothing is written and no message appears, but the records are
            // still freed on the pool.
            co_await runOnPool([kept] { *kept = {}; });
            co_return;
        }
        busy = Screen::shared().busy();
        const QString path = co_await runOnPool(write);
        busy.reset();
        isSaved = co_await shareFile(path);
    } catch (...) {
        // The error ends here: it is logged, and its reason is added to the failure message
        // instead of being thrown on.
        qWarning().noquote() << "exporting" << what + ':' << currentErrorText();
        reason = '\n' + Screen::shared().reasonOf(std::current_exception());
    }
    const QString outcome = Trans::tr(isSaved ? "common_success" : "common_failure");
    Screen::shared().toast(Trans::joined({Trans::tr("common_export"), Trans::tr(what), outcome}) + reason,
        isSaved ? ToastKind::success : ToastKind::error);
}

}
