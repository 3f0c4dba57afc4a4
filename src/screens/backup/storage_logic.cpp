/*
 * Measures how much room the library, its two databases and the cache take, and deletes parts of
 * that on request. load() fills m_sizes step by step and announces them together at its end; the
 * getters only add, subtract and format. Clearing and deleting go through after(), which marks the
 * page as loading, reports a failure and has everything measured again. The user is asked before
 * files are deleted, either by a question or by the dialog with the items.
 */
#include "screens/backup/storage_logic.h"

#include "base/freed_memory.h"
#include "base/user_action.h"
#include "books/backup/library_removal.h"
#include "books/file_care.h"
#include "screens/backup/clean_up_note.h"
#include "settings/folder.h"
#include "settings/num_ext.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/free_pages.h"
#include "store/quarantine.h"
#include "store/reader_database.h"
#include "ui/navigation/navigator.h"

#include <QDirIterator>

namespace reader {

namespace {

qint64 sizeOfFolder(const QString& folder)
{
    qint64 size = 0;
    // Hidden files count, symbolic links don't, so nothing outside the folder is added through a
    // link. A folder that doesn't exist has no entries and gives 0.
    QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        entries.next();
        size += entries.fileInfo().size();
    }
    return size;
}

QString textOf(qint64 size) { return IntExt::byteDescription(size); }

// How much a database would give back.
Task<qint64> unusedIn(std::shared_ptr<store::ReaderDatabase> database)
{
    try {
        co_return co_await database->run(store::FreePages::sizeOf);
    } catch (...) {
        // A database that can't be measured counts as having nothing unused, so one failure
        // doesn't stop the measuring of the rest.
        printFailure(QStringLiteral("measuring a database"), std::current_exception());
    }
    co_return 0;
}

qint64 sizeOfDamaged(const QList<LibraryFile>& files)
{
    qint64 size = 0;
    for (const LibraryFile& file : files)
        size += store::isSetAside(file.path) ? file.size : 0;
    return size;
}

Task<> clear()
{
    // Held in a variable so that it lasts until the coroutine ends; the progress set below is
    // shown meanwhile.
    const auto busy = Screen::shared().busy(u"0%"_qs);
    const auto root = std::make_shared<MyProgress>(QStringLiteral("clear_root"));
    // The callback is stored in root itself, so a shared pointer in it would form a cycle and root
    // would never be freed.
    root->setOnChange([root = std::weak_ptr(root)] {
        if (const auto all = root.lock())
            Screen::shared().showProgress(all->percentage(), all->progress());
    });
    const auto step = root->addChild(std::make_shared<MyProgress>(QStringLiteral("clear_4"), 10'000));
    co_await optimizeUserData(root);
    co_await reader::clearCache(step);
    step->setValue(1);
    co_await Dbm::repairAll();
    giveBackFreedMemory();
}

Task<bool> askToGoOn(QString text, QString answer)
{
    const Question question {Trans::tr("common_prompt"), text,
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr(answer), Question::Tone::danger}}};
    co_return co_await Screen::shared().ask(question) == 1;
}

// The sizes are a copy from the moment of the click, so the question isn't altered by a later
// measuring.
Task<> askAndClear(StorageLogic::Sizes sizes)
{
    QStringList lines {Trans::tr("mine_storage_clearFiles", {{"m", textOf(sizes.cache) + 'B'}})};
    if (sizes.unused > 0)
        lines += Trans::tr("mine_storage_clearFree", {{"m", textOf(sizes.unused) + 'B'}});
    lines += co_await cleanUpNote();
    if (co_await askToGoOn(lines.join('\n'), u"common_clean"_qs))
        co_await clear();
}

Task<> askAndRemoveDamaged(qint64 size)
{
    if (!co_await askToGoOn(Trans::tr("mine_storage_damagedTips", {{"m", textOf(size) + 'B'}}), u"common_delete"_qs))
        co_return;
    QStringList paths;
    // Files are listed again after the answer, since the question may have stood open for long;
    // the size in it comes from the earlier measuring.
    for (const LibraryFile& file : co_await runOnPool(LibraryFiles::all)) {
        if (store::isSetAside(file.path))
            paths += file.path;
    }
    co_await removeFromLibrary(paths);
}

Task<> scan()
{
    const auto busy = Screen::shared().busy(u"0%"_qs);
    co_await scanAndShiftLocalBooks();
}

Task<> askAndScan()
{
    if (!co_await askToGoOn(Trans::tr("mine_storage_repairDesc"), u"common_confirm"_qs))
        co_return;
    co_await scan();
    Screen::shared().toast(Trans::tr("common_operationSuccess"), ToastKind::success);
}

}

QString StorageLogic::used() const { return textOf(m_sizes.library + m_sizes.cache) + 'B'; }
QString StorageLogic::cache() const { return textOf(m_sizes.cache + m_sizes.unused) + 'B'; }
QString StorageLogic::data() const { return textOf(m_sizes.data) + 'B'; }
QString StorageLogic::content() const { return textOf(m_sizes.content) + 'B'; }
QString StorageLogic::other() const
{
    // Unused pages are shown as part of the cache, so they are taken off here to count once. With
    // library 100, cache 20, data 50, content 30, unused 5 and nothing damaged, other is 15 and
    // cache() shows 25; 50 + 30 + 15 + 25 gives the 120 of used(). The lower bound keeps figures
    // taken at different moments from showing a negative size.
    const qint64 known = m_sizes.data + m_sizes.content + m_sizes.unused + m_sizes.damaged;
    return textOf(std::max<qint64>(0, m_sizes.library - known)) + 'B';
}
QString StorageLogic::damaged() const { return m_sizes.damaged > 0 ? textOf(m_sizes.damaged) + 'B' : QString(); }

void StorageLogic::setLoading(bool loading)
{
    m_loading = loading;
    emit changed();
}

PageTask<> StorageLogic::load()
{
    setLoading(true);
    const qint64 inData = co_await unusedIn(Dbm::dataDatabase()), inContent = co_await unusedIn(Dbm::contentDatabase());
    const auto files = co_await runOnPool(LibraryFiles::all);
    const auto totals = co_await runOnPool([files] { return LibraryFiles::totals(files); });
    m_items.setLocalFiles(totals);
    m_sizes.library = DocItem::sizeOf(QString(), totals);
    m_sizes.damaged = co_await runOnPool([files] { return sizeOfDamaged(files); });
    m_sizes.unused = inData + inContent;
    // A file that isn't there counts nothing.
    m_sizes.data = std::max<qint64>(0, QFileInfo(LibraryFiles::placeOf(LibraryFiles::dataFile)).size() - inData);
    m_sizes.content = std::max<qint64>(0, QFileInfo(LibraryFiles::placeOf(LibraryFiles::contentFile)).size() - inContent);
    m_sizes.cache = co_await runOnPool([folder = FsEntities::cachePath()] { return sizeOfFolder(folder); });
    // The fields above were set without a signal; this emits the one changed that makes the page
    // read them all.
    setLoading(false);
}

PageTask<> StorageLogic::after(Deferred<> work)
{
    setLoading(true);
    try {
        co_await work;
    } catch (...) {
        Screen::shared().tellFailure(u"error_clear"_qs, std::current_exception());
    }
    // Stands after the catch because work that failed halfway may have deleted something already.
    // load() is also what ends the loading state set above.
    m_reload.now();
}

void StorageLogic::manage() { start(askWhatToDelete(), QStringLiteral("choosing what to delete")); }

PageTask<> StorageLogic::askWhatToDelete()
{
    // Each opening starts with nothing ticked, so an earlier choice can't be deleted by a hasty
    // confirmation.
    QList<DocItem> items = m_items.items();
    for (DocItem& item : items)
        item.checked = false;
    m_items.begin(items);
    const QVariant chosen = co_await Navigator::shared().show(Route::Dialog,
        {u"Screens/DocItemsDialog.qml"_qs,
            {{"title", Trans::tr("mine_storage_removeTitle")}, {"choice", QVariant::fromValue<QObject*>(&m_items)},
                {"answers", QVariantList {QVariantMap {{"label", "common_delete"}, {"size", "localSize"}, {"bare", true}}}}}});
    // Confirming without a tick does nothing: an empty list of paths isn't passed on to the
    // removal.
    if (chosen.isValid() && m_items.isAny())
        co_await after(share(removeFromLibrary(DocItem::checkedPaths(m_items.items()))));
}

void StorageLogic::clearCache()
{
    // m_loading is true from the start, so a click is ignored until the first measuring has ended
    // and m_sizes holds real figures. It also keeps a second clearing from starting while after()
    // is at work.
    if (!m_loading)
        start(after(share(askAndClear(m_sizes))), QStringLiteral("clearing the cache"));
}

void StorageLogic::removeDamaged()
{
    if (!m_loading)
        start(after(share(askAndRemoveDamaged(m_sizes.damaged))), QStringLiteral("deleting a damaged library"));
}

void StorageLogic::repair() { startForUser(askAndScan(), u"mine_storage_repair"_qs); }

}
