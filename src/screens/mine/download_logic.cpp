/*
 * Shows the downloads under headings of time, with a tab for each status of interest, and passes
 * the user's actions to the shared service. The service holds the tasks and the chosen filter;
 * this class keeps only the sorted rows and headings, which show() makes from them. load() fetches
 * the records first, and the service's signals later lead to a new list or to a change in one row.
 * Actions find their task by id and do nothing without one.
 */
#include "screens/mine/download_logic.h"

#include "base/enum_names.h"
#include "base/file_ext.h"
#include "base/import_types.h"
#include "base/user_action.h"
#include "books/import/file_import.h"
#include "settings/num_ext.h"
#include "settings/trans.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/lists/dated_list.h"

#include <QClipboard>
#include <QGuiApplication>

namespace reader {

namespace {

// The place in this array is the number of the tab: 0 is all, 1 running, 2 complete, 3 failed.
// tabs(), tab() and changeTab() all rely on that order.
const std::optional<DownStatus> statuses[] {std::nullopt, DownStatus::running, DownStatus::complete, DownStatus::failed};

// The key is put together from the status's name, so a new tab needs a translation under such a
// key.
QString textOf(DownStatus status) { return Trans::tr("status_download_" + enumName(status)); }

// The symbol of the file's kind.
QString iconOf(const DownTask& task)
{
    using enum ImportType;
    constexpr std::pair<ImportType, const char*> icons[] {{book, "menu_book"}, {source, "data_object"}, {font, "font_download"},
        {image, "image"}, {music, "audio_file"}, {onnx, "folder_zip"}, {zip, "folder_zip"}, {theme, "palette"}};
    // The first match wins, so the order decides for an extension that belongs to two kinds.
    for (const auto& [type, icon] : icons) {
        if (FileExt::belongTo(task.fileName, ImportTypes::extensions(type)))
            return QString::fromLatin1(icon);
    }
    return QStringLiteral("draft");
}

// Empty while nobody knows it.
QString sizeOf(const DownTask& task)
{
    // The total may be unknown or too small while data comes in: a total of 0 with 500 bytes
    // received counts as 500. With neither above 0 the text stays empty.
    const qint64 size = std::max(task.totalUnitCount, task.completedUnitCount);
    return size > 0 ? IntExt::byteDescription(size) : QString();
}

Task<> importAddress()
{
    if (const auto address = co_await ImportDialog::showUrlImportDialog())
        co_await FileImport::importFromUrls({*address}, true);
}

}

// The columns are worked out from the task itself, so a changed task needs no new record. "period"
// comes from the same groupTitle() as the headings in show(), which lets rows and headings match.
DownloadLogic::DownloadLogic()
    : m_tasks({{"taskId", &DownTaskFields::id}, {"name", &DownTaskFields::fileName},
          {"period", [](const DownTaskPtr& task) { return DownTaskExt::groupTitle(*task); }},
          {"symbol", [](const DownTaskPtr& task) { return iconOf(*task); }},
          {"status", [](const DownTaskPtr& task) { return enumName(task->status); }},
          {"statusText", [](const DownTaskPtr& task) { return textOf(task->status); }},
          {"size", [](const DownTaskPtr& task) { return sizeOf(*task); }},
          {"speed",
              [](const DownTaskPtr& task) { return task->speed > 0 ? DownTaskExt::networkSpeedAsString(*task) : QString(); }},
          {"progress", [](const DownTaskPtr& task) { return task->progress.value(); }},
          {"unfinished", [](const DownTaskPtr& task) { return isNotFinalState(task->status); }}})
{
}

void DownloadLogic::onReady()
{
    // load() ends in show(), so the first list does not depend on the signals connected below.
    m_reload.now();
    connect(&m_service, &DownloadService::changed, this, &DownloadLogic::show);
    // Without a filter, value_or() gives the task's own status, so only a task not yet listed
    // causes a rebuild. With the filter at running, a task that turns complete no longer matches,
    // and show() runs.
    connect(&m_service, &DownloadService::taskChanged, this, [this](const DownTaskPtr& task) {
        // Another status may belong to another tab.
        if (m_tasks.rowOf(task->id) < 0 || m_service.statusFilter().value_or(task->status) != task->status)
            show();
        else
            m_tasks.change(task->id, [](const DownTaskPtr&) { });
    });
}

PageTask<> DownloadLogic::load()
{
    co_await m_service.loadRecords();
    show();
}

void DownloadLogic::show()
{
    QList<DownTaskPtr> tasks = m_service.elements();
    // Newest first. The id settles equal times, as this sort would otherwise leave their order
    // open and rows could jump between two calls.
    std::ranges::sort(tasks, std::greater(), [](const DownTaskPtr& task) { return std::tie(task->createAt, task->id); });
    // The time is taken once, so that all tasks are measured against the same moment even around
    // midnight. The title is also the key, which clearDay() relies on.
    m_periods = periodsOf(tasks, [now = QDateTime::currentDateTime()](const DownTaskPtr& task) {
        const QString title = DownTaskExt::groupTitle(*task, now);
        return Period {title, title};
    });
    m_tasks.setRecords(tasks);
    emit changed();
}

QStringList DownloadLogic::tabs()
{
    QStringList texts;
    for (const auto& status : statuses)
        texts += status ? textOf(*status) : Trans::tr("group_all");
    return texts;
}

// The filter in the service is the only record of the tab: complete gives 2, no filter gives 0.
int DownloadLogic::tab() const { return int(std::ranges::find(statuses, m_service.statusFilter()) - std::begin(statuses)); }

// The tab must be from 0 to 3.
void DownloadLogic::changeTab(int tab) { m_service.setStatusFilter(statuses[tab]); }

void DownloadLogic::add() { startForUser(importAddress(), u"common_download"_qs); }

void DownloadLogic::process(const QString& id)
{
    // Needs "this->", as the new variable already hides the method of that name.
    if (const DownTaskPtr task = this->task(id))
        startForUser(m_service.processTask(task), u"common_download"_qs);
}

void DownloadLogic::remove(const QString& id)
{
    if (const DownTaskPtr task = this->task(id))
        startForUser(m_service.remove(task), u"common_delete"_qs);
}

void DownloadLogic::importDownloaded(const QString& id)
{
    if (const DownTaskPtr task = this->task(id))
        startForUser(m_service.importDownloaded(task), u"common_importFile"_qs);
}

void DownloadLogic::copyToClipboard(const QString& id)
{
    if (const DownTaskPtr task = this->task(id)) {
        QGuiApplication::clipboard()->setText(task->url);
        Screen::shared().toast(Trans::tr("common_copyLinkSuccess"));
    }
}

void DownloadLogic::clearDay(const QString& key)
{
    // The service takes a task to tell which period is meant, so the first one under the heading
    // stands for all. If no listed task has this title now, nothing is cleared.
    for (const DownTaskPtr& task : m_tasks.records()) {
        if (DownTaskExt::groupTitle(*task) == key)
            return startForUser(m_service.clearDay(task), u"common_clean"_qs);
    }
}

// As with the tabs, the number must fit: it is cast to ClearRange unchecked.
void DownloadLogic::clear(int range) { startForUser(m_service.clear(ClearRange(range)), u"common_clean"_qs); }

}
