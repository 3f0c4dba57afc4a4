/*
 * Passes downloads on to the downloader and brings finished files into the library. The downloader
 * reports through update(), which starts importDownloaded() without questions once a task is
 * complete. From there importAndTell() tries three ways in turn: a web page is opened or its feed
 * downloaded, a known file is imported, and the rest is tried as a feed. A feed found in a page
 * goes through download() again and so comes back by the same path. The clearing methods work on
 * elements(), so the status filter limits what they remove.
 */
#include "books/download_service.h"

#include "base/file_ext.h"
#include "base/import_types.h"
#include "base/regex.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/book_format.h"
#include "books/head_links.h"
#include "books/import/file_import.h"
#include "books/import/import_error.h"
#include "books/progressing_service.h"
#include "books/readability.h"
#include "rules/rss_parser.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"

#include <QFileInfo>
#include <QUrl>

namespace reader {

namespace {

Task<bool> confirmDelete(QString what)
{
    return Screen::shared().confirm(Trans::tr("common_confirmDelete"), Trans::tr("mine_download_confirm", {{"m", what}}));
}

// False for what is no feed.
Task<bool> subscribeTo(QString url, QString path)
{
    constexpr qint64 kLargestFeed = 16 << 20;
    const auto title = co_await runOnPool([=] {
        // The size is checked first, so that a file above 16 MiB isn't read into memory just to
        // look for a title.
        return QFileInfo(path).size() > kLargestFeed ? std::nullopt : RssParserDefault::titleOf(FileExt::readText(path));
    });
    if (!title)
        co_return false;
    const auto known = co_await Dbm::rssSource().getAllOf({url});
    const QString name = title->isEmpty() ? QUrl(url).host() : *title;
    // A feed that is known already keeps its other fields and is only switched on again; the
    // defaults serve a new one.
    RssSourceFields feed = known.value(0, {.sourceUrl = url, .sourceName = name, .singleUrl = false});
    feed.enabled = true;
    co_await Dbm::rssSource().update(feed, known.isEmpty() ? std::nullopt : std::optional(known.first()));
    FileImport::showImportResults({{ImportType::rssSource, 1}});
    co_return true;
}

// In place of a text sites answer with one where that is for members only, or lies a click further. In place of a list it is
// none.
bool isWebPage(const QString& path)
{
    constexpr qint64 kHead = 1000;
    // HTML may leave out its first elements.
    static const Regex start(
        u"^(?:\\s|\\uFEFF|<\\?xml[^>]*>|<!--.*?-->)*<(?:!doctype\\s+html|html|head|meta|title|body)\\b"_qs, Regex::IgnoreCase);
    QFile file(path);
    const BookFormat* book = BookFormat::of(familyOfFile(path));
    // A supported extension other than plain text is taken at its word, and the file isn't opened.
    const bool mayBePage = (book && book->isPlainText) || !FileExt::belongTo(path, ImportTypes::supportedExtensions());
    // The cut after 1000 bytes may split a character; that doesn't matter, as the pattern is
    // anchored at the start.
    return mayBePage && file.open(QIODevice::ReadOnly) && start.hasMatch(QString::fromUtf8(file.read(kHead)));
}

// Empty when the page names none.
QString feedOf(const QString& path, const QString& address)
{
    constexpr qint64 kHead = 200'000;
    static const Regex feed(u"type\\s*=\\s*[\"']?application/(?:rss|atom)\\+xml"_qs, Regex::IgnoreCase);
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? headLinks(QString::fromUtf8(file.read(kHead)), address, feed).value(0) : QString();
}

Task<bool> isNovel(QString address)
{
    try {
        const Story story = co_await Readability::parseAnswer(address, address);
        co_return story.isBook;
    } catch (...) {
        qWarning().noquote() << "looking for a novel:" << currentErrorText();
    }
    // A page that can't be loaded or parsed counts as no novel, so openPage() still follows its
    // feed.
    co_return false;
}

}

DownloadService& DownloadService::shared()
{
    // Transfers may end after everything else.
    static auto& service = *new DownloadService;
    return service;
}

DownloadService::DownloadService() : m_downloader([this](const DownTaskPtr& task) { update(task); }) { }

void DownloadService::update(const DownTaskPtr& task)
{
    const bool isRunning = task->status == DownStatus::running;
    ProgressingService::instance().updateItem({task->id, task->progress, ProgressingType::download, isRunning});
    emit taskChanged(task);
    // Not awaited: update() is a plain callback, and the import goes on after it returns.
    if (task->status == DownStatus::complete)
        startForUser(importDownloaded(task, false), QStringLiteral("common_importFile"));
    // Whoever gave the link waits for what it leads to, and may be on any page.
    if (task->status == DownStatus::failed)
        Screen::shared().toast(
            QStringList {Trans::tr("common_downloadFailure"), task->fileName, task->failure}.join(u'\n'), ToastKind::error);
}

QList<DownTaskPtr> DownloadService::elements() const
{
    QList<DownTaskPtr> tasks = m_downloader.allTasks();
    if (m_statusFilter)
        tasks.removeIf([this](const DownTaskPtr& task) { return task->status != m_statusFilter; });
    return tasks;
}

void DownloadService::setStatusFilter(std::optional<DownStatus> status)
{
    m_statusFilter = status;
    emit changed();
}

Task<bool> DownloadService::download(QString url, QString fileName, bool isChosen)
{
    const bool hasBegun = co_await m_downloader.enqueue(url, fileName, isChosen);
    // The download may have come to the top of the list.
    if (hasBegun)
        emit changed();
    co_return bool(hasBegun);
}

Task<> DownloadService::processTask(DownTaskPtr task)
{
    // What is neither under way nor paused, such as a complete or failed task, goes on to the
    // question below.
    switch (task->status) {
    case DownStatus::running:
    case DownStatus::enqueued:
        co_await m_downloader.pause(task);
        co_return;
    case DownStatus::paused:
        co_await m_downloader.resume(task);
        co_return;
    default:
        break;
    }
    const QString question = Trans::tr("mine_download_restartTips", {{"m", task->fileName}});
    // `isChosen` is handed on, so that the new file is imported on the same terms as the old one.
    if (co_await Screen::shared().confirm(Trans::tr("common_prompt"), question))
        co_await download(task->url, {}, task->isChosen);
}

Task<> DownloadService::remove(DownTaskPtr task)
{
    if (co_await confirmDelete(task->fileName))
        co_await removeRecords({task});
}

Task<> DownloadService::clearDay(DownTaskPtr task)
{
    const QString title = DownTaskExt::groupTitle(*task);
    QList<DownTaskPtr> tasks = elements();
    tasks.removeIf([&](const DownTaskPtr& each) { return DownTaskExt::groupTitle(*each) != title; });
    // The list is made before the question: the count shown is what gets removed, and a task added
    // while the question is open stays.
    if (co_await confirmDelete(title + u" (%1)"_qs.arg(tasks.size())))
        co_await removeRecords(tasks);
}

Task<> DownloadService::clear(ClearRange range)
{
    // Nothing is asked here, unlike in remove() and clearDay().
    QList<DownTaskPtr> tasks = elements();
    tasks.removeIf([&](const DownTaskPtr& task) { return !ClearRanges::contains(range, task->createAt); });
    co_await removeRecords(tasks);
}

Task<> DownloadService::removeRecords(QList<DownTaskPtr> tasks)
{
    for (const DownTaskPtr& task : tasks)
        ProgressingService::instance().updateItem({.id = task->id});
    co_await m_downloader.remove(tasks);
    // Comes after the removal, so that whoever reads elements() on this signal gets the list
    // without these tasks.
    emit changed();
}

// A novel is read there. Of a blog one follows the feed.
Task<> DownloadService::openPage(DownTaskPtr task)
{
    const QString feed = co_await runOnPool([=] { return feedOf(task->filePath(), task->url); });
    // What a page calls its feed may be another page.
    if (!feed.isEmpty() && !m_named.contains(task->url) && !co_await isNovel(task->url)) {
        // Noted before the download starts, as its import looks here: if the supposed feed turns
        // out to be a page, it is opened instead of leading to yet another feed.
        m_named.insert(feed);
        if (co_await download(feed))
            co_return;
    }
    // Reached without a feed, for a novel, for a page that was itself named as a feed, and when
    // the feed's download didn't begin.
    co_await Screen::shared().open(
        u"/web"_qs, {}, {{u"url"_qs, task->url}, {u"transcode"_qs, u"true"_qs}, {u"page"_qs, u"true"_qs}});
}

// False when the program knows no such file.
Task<bool> DownloadService::importAndTell(DownTaskPtr task)
{
    // Checked before the import, which might otherwise take a page saved under a plain text name
    // for a book.
    if (isWebPage(task->filePath())) {
        co_await openPage(task);
        co_return true;
    }
    const ImportReport report = co_await FileImport::dealQuietly({task->filePath()}, true, task->isChosen);
    // What the import doesn't know may still be a feed; if not, the false makes importDownloaded()
    // go on to its questions.
    if (!report.unknown.isEmpty())
        co_return co_await subscribeTo(task->url, task->filePath());
    FileImport::showReport(report);
    co_return true;
}

Task<> DownloadService::importDownloaded(DownTaskPtr task, bool confirm)
{
    const auto toast = [](const char* key) { Screen::shared().toast(Trans::tr(key), ToastKind::error); };
    if (task->status != DownStatus::complete)
        co_return toast("mine_download_incompleted");
    // The record outlives the file, which may have been moved or deleted since.
    if (!QFileInfo(task->filePath()).isFile())
        co_return toast("status_download_notFound");
    // The first try comes before any question, even with `confirm`; questions follow only when it
    // fails.
    if (co_await importAndTell(task))
        co_return;

    const bool isMeant = ImportTypes::supportedExtensions().contains(FileExt::extension(task->fileName));
    // Whoever loads a list or a book counts on its coming in, and so does whoever types an address.
    if (!confirm) {
        // Anything else fails silently here, since this runs unasked after a download.
        if (isMeant || task->isChosen)
            FileImport::showReport({.unknown = {task->fileName}});
        co_return;
    }
    // A supported extension needs no other name, so only the second try is offered.
    if (!isMeant) {
        const QString question = Trans::tr("mine_download_renameTips", {{"m", task->fileName}});
        if (!co_await Screen::shared().confirm(Trans::tr("book_rename"), question))
            co_return;
        const auto name = co_await Screen::shared().edit(Trans::tr("book_rename"), task->fileName);
        // Cancelling the edit or leaving the name as it is doesn't end the import; the next
        // question still comes.
        if (name && *name != task->fileName) {
            if (!co_await m_downloader.rename(task, name->trimmed()))
                co_return toast("mine_download_renameFail");
            emit taskChanged(task);
        }
    }
    const QString question = Trans::joined({Trans::tr("common_importFile"), task->fileName});
    if (!co_await Screen::shared().confirm(Trans::tr("common_prompt"), question))
        co_return;
    // After a renaming the path has a new extension, by which the file may now be recognised.
    if (!co_await importAndTell(task))
        toast("mine_download_importUnsupported");
}

QString DownTaskExt::groupTitle(const DownTask& task, const QDateTime& now)
{
    // Full spans of 24 hours, not calendar days. A task of 2026-07-24 is listed as "2026-07-24" up
    // to 6 days, as "2026-07" from 7 to 29 and as "2026" from 30.
    const qint64 days = (now.toMSecsSinceEpoch() - task.createAt) / 86'400'000;
    // Parts of "2026-07-24", which is written without reading a format: lists ask for thousands.
    const int length = days <= 6 ? 10 : days > 29 ? 4 : 7;
    return QDateTime::fromMSecsSinceEpoch(task.createAt).date().toString(Qt::ISODate).left(length);
}

QString DownTaskExt::networkSpeedAsString(const DownTask& task)
{
    // In millions: 2,600,000 gives 2.6 and is shown as "3 MB/s", 400,000 gives 0.4 and "400 kB/s".
    // Zero or less shows dashes.
    const double speed = task.speed / 1e6;
    if (speed <= 0)
        return QStringLiteral("-- MB/s");
    return speed >= 1 ? QString::number(qRound64(speed)) + u" MB/s"_qs : QString::number(qRound64(speed * 1000)) + u" kB/s"_qs;
}

}
