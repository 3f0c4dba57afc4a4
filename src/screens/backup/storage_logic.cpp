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
#include "ui/navigation/navigator.h"

#include <QDirIterator>

namespace reader {

namespace {

qint64 sizeOfFolder(const QString& folder)
{
    qint64 size = 0;
    QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        entries.next();
        size += entries.fileInfo().size();
    }
    return size;
}

QString textOf(qint64 size) { return IntExt::byteDescription(size); }

Task<> clear()
{
    const auto busy = Screen::shared().busy(u"0%"_qs);
    const auto root = std::make_shared<MyProgress>(QStringLiteral("clear_root"));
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

Task<> askAndClear(qint64 cacheSize)
{
    const QString files = Trans::tr("mine_storage_clearFiles", {{"m", textOf(cacheSize) + 'B'}});
    const Question question {Trans::tr("common_prompt"), files + '\n' + co_await cleanUpNote(),
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_clean"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) == 1)
        co_await clear();
}

Task<> scan()
{
    const auto busy = Screen::shared().busy(u"0%"_qs);
    co_await scanAndShiftLocalBooks();
}

Task<> askAndScan()
{
    const Question question {Trans::tr("common_prompt"), Trans::tr("mine_storage_repairDesc"),
        {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_confirm"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) == 1)
        co_await scan();
}

}

QString StorageLogic::used() const { return textOf(m_sizes.library + m_sizes.cache) + 'B'; }
QString StorageLogic::cache() const { return textOf(m_sizes.cache) + 'B'; }
QString StorageLogic::data() const { return textOf(m_sizes.data) + 'B'; }
QString StorageLogic::content() const { return textOf(m_sizes.content) + 'B'; }
QString StorageLogic::other() const
{
    return textOf(std::max<qint64>(0, m_sizes.library - m_sizes.data - m_sizes.content)) + 'B';
}

void StorageLogic::setLoading(bool loading)
{
    m_loading = loading;
    emit changed();
}

PageTask<> StorageLogic::load()
{
    setLoading(true);
    const auto files = co_await runOnPool([] { return LibraryFiles::totals(LibraryFiles::all()); });
    m_items.setLocalFiles(files);
    m_sizes.library = DocItem::sizeOf(QString(), files);
    // A file that isn't there counts nothing.
    m_sizes.data = QFileInfo(LibraryFiles::placeOf(LibraryFiles::dataFile)).size();
    m_sizes.content = QFileInfo(LibraryFiles::placeOf(LibraryFiles::contentFile)).size();
    m_sizes.cache = co_await runOnPool([folder = FsEntities::cachePath()] { return sizeOfFolder(folder); });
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
    m_reload.now();
}

void StorageLogic::manage() { start(askWhatToDelete(), QStringLiteral("choosing what to delete")); }

PageTask<> StorageLogic::askWhatToDelete()
{
    QList<DocItem> items = m_items.items();
    for (DocItem& item : items)
        item.checked = false;
    m_items.begin(items);
    const QVariant chosen = co_await Navigator::shared().show(Route::Dialog,
        {u"Screens/DocItemsDialog.qml"_qs,
            {{"title", Trans::tr("mine_storage_removeTitle")}, {"choice", QVariant::fromValue<QObject*>(&m_items)},
                {"answers", QVariantList {QVariantMap {{"label", "common_delete"}, {"size", "localSize"}, {"bare", true}}}}}});
    if (chosen.isValid() && m_items.isAny())
        co_await after(share(removeFromLibrary(DocItem::checkedPaths(m_items.items()))));
}

void StorageLogic::clearCache()
{
    if (!m_loading)
        start(after(share(askAndClear(m_sizes.cache))), QStringLiteral("clearing the cache"));
}

void StorageLogic::repair() { startForUser(askAndScan(), u"mine_storage_repair"_qs); }

}
