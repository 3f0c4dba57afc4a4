/*
 * Shows a dialog for a given list of sources and carries out what the user picks there. The
 * actions are free coroutines that first change the store, then bring the dialog's list up to
 * date, if the dialog still exists. They hold a QPointer and copies of the URLs, so they don't
 * depend on the page while they wait.
 */
#include "screens/source/source_crash_logic.h"

#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

Task<> removeSource(QPointer<SourceCrashLogic> self, QString url)
{
    co_await Dbm::bookSource().remove(url);
    if (!self)
        co_return;
    // Read after the wait, so what changed in the list meanwhile isn't overwritten with an older
    // state.
    QList<SourceFace> left = self->list()->records();
    left.removeIf([&](const SourceFace& source) { return source.url == url; });
    self->list()->setRecords(left);
}

Task<> disable(QPointer<SourceCrashLogic> self, QStringList urls)
{
    co_await Dbm::bookSource().toggleMulti(urls, false);
    if (!self)
        co_return;
    QList<SourceFace> sources = self->list()->records();
    for (SourceFace& source : sources)
        source.enabled = false;
    self->list()->setRecords(sources);
}

Task<> exportSources(QStringList urls)
{
    // The list has only the faces, so the full sources are read for the export.
    const QList<BookSourceFields> sources = co_await Dbm::bookSource().getAllOf(urls);
    // Owns its copy of the sources, so it can be called at any time during the export.
    const auto toJson = [sources] {
        Json list = Json::array();
        for (const BookSourceFields& source : sources)
            list.push_back(source.toJson());
        return list;
    };
    co_await exportRecords(
        toJson, QStringLiteral("import_type_source"), QStringLiteral("home_source"), QStringLiteral("common_error"));
}

}

Task<> showSourceCrashDialog(QList<SourceFace> sources)
{
    if (sources.isEmpty())
        co_return;
    Overlay overlay {QStringLiteral("Screens/SourceCrashDialog.qml")};
    // The overlay owns the logic, and is moved into the navigator with it.
    overlay.logic = std::make_unique<SourceCrashLogic>(sources);
    const Deferred<QVariant> closed = Navigator::shared().show(Route::Dialog, std::move(overlay));
    co_await closed;
}

void SourceCrashLogic::remove(const QString& url) { startForUser(removeSource(this, url), QStringLiteral("common_delete")); }

void SourceCrashLogic::disableAll() { startForUser(disable(this, urls()), QStringLiteral("common_disableAll")); }

void SourceCrashLogic::exportAll() { startForUser(exportSources(urls()), QStringLiteral("common_export")); }

void SourceCrashLogic::forget()
{
    start(Dbm::crashSource().deleteAll(), QStringLiteral("forgetting the sources that may have crashed"));
    close();
}

// The URLs as they are at the time of the click; a source removed before is no longer among them.
QStringList SourceCrashLogic::urls() const
{
    QStringList urls;
    for (const SourceFace& source : m_list.records())
        urls.append(source.url);
    return urls;
}

}
