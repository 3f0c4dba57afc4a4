#include "books/file_import.h"

#include "base/archive.h"
#include "base/events.h"
#include "base/file_ext.h"
#include "base/freed_memory.h"
#include "base/import_types.h"
#include "base/reg_exps.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/backup/backup_kind.h"
#include "books/book_format.h"
#include "books/book_services.h"
#include "books/download_service.h"
#include "books/file_copy.h"
#include "books/import_error.h"
#include "books/json_import.h"
#include "books/local_book_import.h"
#include "books/stored_name.h"
#include "books/theme_file.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"

#include <QCollator>
#include <QDirIterator>
#include <QTemporaryDir>
#include <QUrl>

#include <numeric>

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr qint64 kLargestLinkList = 102'400;
constexpr qsizetype kMostLinks = 200;
// Whoever drops the folder that holds all his files doesn't mean that.
constexpr qsizetype kMostBooks = 10'000;
constexpr int kMostEntries = 200'000;
// Archives in archives in archives: deeper ones are made to fill the disk.
constexpr int kDeepestZip = 4;
constexpr qint64 kNoLimit = std::numeric_limits<qint64>::max();

// One call of dealFiles: what it found, and what it tells the user at the end.
class ImportRun {
public:
    explicit ImportRun(bool isShown) : m_isShown(isShown) { showBusy(); }
    ~ImportRun() { giveBackFreedMemory(); }
    Q_DISABLE_COPY_MOVE(ImportRun)

    Task<QList<ImportResult>> dealFile(QString path);
    // Notes a failure, so that the files after it come in.
    Task<QList<ImportResult>> dealGuarded(QString path);
    // What the user has given: files, and folders with books.
    Task<QList<ImportResult>> dealAll(QStringList paths);
    void endBusy() { m_busy.reset(); }
    // Call it inside a catch block.
    void fail(const QString& path)
    {
        qWarning().noquote() << "--> import error:" << path << currentErrorText();
        report.failures.append(QFileInfo(path).fileName() + u": "_qs + importFailure());
    }

    // What came in, for the user. An archive counts when something came out of it.
    ImportReport report;

private:
    // Not in an archive: something must become of it.
    Task<QList<ImportResult>> dealGiven(QString path);
    Task<QStringList> withoutFolders(QStringList paths);
    Task<std::optional<ImportResult>> byExtension(QString path);
    Task<std::optional<ImportResult>> byContent(QString path);
    Task<std::optional<ImportResult>> importList(QString path);
    Task<ImportResult> importBook(QString path);
    Task<ImportResult> importModel(QString path);
    Task<ImportResult> importMedia(QString path, ImportType type, Folder folder);
    Task<std::optional<ImportResult>> importZip(QString path);
    Task<QString> nameFor(QString path, QString (*form)(const QString&));
    Task<std::optional<ImportResult>> restore(QString path, bool isReinstall);
    void showBusy() { m_busy = m_isShown ? Screen::shared().busy(Trans::tr("common_loading"), m_cancel) : nullptr; }
    // Asked before each further file.
    bool isCancelled()
    {
        report.isCancelled |= m_cancel.isCancelled();
        return report.isCancelled;
    }

    bool m_isShown;
    CancelToken m_cancel;
    std::shared_ptr<void> m_busy;
    // Where the books, pictures and other files of this import lie now, by the names under which they came in.
    QHash<QString, QString> m_copies;
    // What the file holds came in before, or is being downloaded.
    bool m_isElsewhere = false;
    // How deep the archive lies in others, and what they may still unpack to together, themes and models included.
    int m_depth = 0;
    qint64 m_unpacking = kNoLimit;
};

QString existingFile(const QString& path)
{
    const QString file = path.startsWith(u"file://", Qt::CaseInsensitive) ? QUrl(path).toLocalFile() : path;
    for (const QString& each : {file, StringExt::urlDecoded(file)}) {
        if (QFileInfo(each).isFile())
            return each;
    }
    return {};
}

QTemporaryDir temporaryFolder()
{
    QTemporaryDir folder(Folder::temp().filePath(QStringLiteral("import-XXXXXX")));
    if (!folder.isValid())
        throw Error(folder.errorString());
    return folder;
}

// In the archive they may have been sound, but what lay beside the folder isn't there any more.
void removeLinksOutOf(const QString& folder)
{
    const QString root = QDir::cleanPath(QFileInfo(folder).absoluteFilePath());
    QDirIterator entries(
        root, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QFileInfo entry(entries.next());
        if (entry.isSymLink() && !entry.symLinkTarget().startsWith(root + '/'))
            QFile::remove(entry.filePath());
    }
}

// Archives often hold just one folder: what lies in it is the model. Gives its size.
qint64 unpackModel(const QString& path, const QString& name, qint64 limit)
{
    const QTemporaryDir parts(Folder::onnx().filePath(QStringLiteral(".import-XXXXXX")));
    const qint64 size = extractArchive(path, parts.path(), limit);
    QString content = parts.path();
    for (;;) {
        const auto entries = QDir(content).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
        if (entries.size() != 1 || !entries.first().isDir() || entries.first().isSymLink())
            break;
        content = entries.first().filePath();
    }
    const QString target = Folder::onnx().filePath(name);
    QDir(target).removeRecursively();
    if (!QDir().rename(content, target))
        throw Error(target + u": not writable"_qs);
    removeLinksOutOf(target);
    return size;
}

Task<ImportResult> ImportRun::importModel(QString path)
{
    const QString name = bareName(path);
    if (name.isEmpty())
        throw ImportError("common_unsupported");
    const bool isVocoder = FileExt::extension(path) == u".onnx" && (name.startsWith(u"vocos") || name.startsWith(u"hifigan"));
    if (isVocoder)
        co_await runOnPool([=] { copyInto(Folder::vocoder(), path); });
    else
        m_unpacking -= co_await runOnPool([path, name, limit = m_unpacking] { return unpackModel(path, name, limit); });
    if (!isVocoder) {
        QStringList onTrial = PrefsOther::mayCrashOnnx();
        if (onTrial.removeAll(name) > 0)
            PrefsOther::mayCrashOnnx.set(onTrial);
    }
    Event::bus().fire(FileEvent {{}, ImportType::onnx});
    co_return ImportResult {ImportType::onnx, 1};
}

// What a text may be besides a book.
struct Hints {
    bool isJson = false;
    bool hasLinks = false;
};

// On the pool: the first line may be the whole file.
Deferred<Hints> hintsOf(QString path)
{
    return runOnPool([path] {
        static const Regex entry(u"\"\\S+\"\\s*:"_qs);
        try {
            const QString head = FileExt::readHeadLines(path);
            return Hints {(head.startsWith(u'[') || head.startsWith(u'{')) && entry.hasMatch(head),
                QFileInfo(path).size() < kLargestLinkList && RegExps::innerUrl().hasMatch(head)};
        } catch (const Error&) {
            // It isn't in UTF-8.
            return Hints();
        }
    });
}

// On the disk, where a small file takes a block too.
qint64 sizeOf(const QStringList& files)
{
    return std::accumulate(files.begin(), files.end(), qint64(0),
        [](qint64 size, const QString& file) { return size + 512 + QFileInfo(file).size(); });
}

// Of a text that holds nothing but links.
QStringList linkedLists(const QString& text)
{
    QStringList links;
    for (const QString& word : text.simplified().split(u' ')) {
        if (!RegExps::url().hasMatch(word))
            return {};
        if (QUrl(word).path().endsWith(u".json") && links.size() < kMostLinks)
            links.append(word);
    }
    return links;
}

// What else lies in a folder isn't meant for the program. Links to other folders aren't followed: they may lead back.
QStringList booksBelow(const QString& folder)
{
    QStringList books;
    QDirIterator entries(folder, QDir::Files, QDirIterator::Subdirectories);
    for (int i = 0; i < kMostEntries && entries.hasNext(); ++i) {
        const QString path = entries.next();
        if (FileExt::belongTo(path, ImportTypes::extensions(ImportType::book)))
            books.append(path);
    }
    QCollator order;
    order.setNumericMode(true);
    std::ranges::sort(books, order);
    return books;
}

Task<QList<ImportResult>> ImportRun::dealFile(QString path)
{
    if (m_depth == 0)
        m_unpacking = kNoLimit;
    const QString file = existingFile(path);
    if (file.isEmpty())
        co_return QList<ImportResult>();
    const auto result = co_await byExtension(file);
    if (!result)
        co_return QList<ImportResult>();
    if (result->type != ImportType::zip && result->count > 0)
        report.results.append(*result);
    co_return QList<ImportResult> {*result};
}

Task<QList<ImportResult>> ImportRun::dealGuarded(QString path)
{
    try {
        co_return co_await dealFile(path);
    } catch (const UnpackingError&) {
        // Others like it beside it would take for ever.
        m_unpacking = 0;
        fail(path);
    } catch (...) {
        fail(path);
    }
    co_return QList<ImportResult>();
}

Task<QList<ImportResult>> ImportRun::dealGiven(QString path)
{
    const qsizetype before = report.results.size() + report.failures.size();
    const bool wasDeclined = std::exchange(report.isDeclined, false);
    m_isElsewhere = false;
    const auto results = co_await dealGuarded(path);
    if (report.results.size() + report.failures.size() == before && !report.isDeclined && !report.isCancelled && !m_isElsewhere)
        report.unknown.append(QFileInfo(path).fileName());
    report.isDeclined |= wasDeclined;
    co_return QList<ImportResult>(results);
}

Task<QStringList> ImportRun::withoutFolders(QStringList paths)
{
    QStringList files;
    for (const QString& path : paths) {
        if (!QFileInfo(path).isDir()) {
            files.append(path);
            continue;
        }
        const QString name = QDir(path).dirName();
        const QStringList books = co_await runOnPool([path] { return booksBelow(path); });
        if (books.isEmpty())
            report.unknown.append(name);
        if (books.size() > kMostBooks) {
            const QString reason = Trans::tr("import_failure_many", {{"n", QString::number(kMostBooks)}});
            report.failures.append(name + u": "_qs + reason);
        }
        files += books.first(std::min(books.size(), kMostBooks));
    }
    co_return QStringList(files);
}

Task<QList<ImportResult>> ImportRun::dealAll(QStringList paths)
{
    const QStringList files = co_await withoutFolders(paths);
    QList<ImportResult> results;
    for (qsizetype i = 0; i < files.size() && !isCancelled(); ++i) {
        if (m_isShown && files.size() > 1) {
            const QString message = u"%1 %2/%3"_qs.arg(Trans::tr("common_loading")).arg(i + 1).arg(files.size());
            Screen::shared().showProgress(message, double(i) / double(files.size()));
        }
        results += co_await dealGiven(files[i]);
    }
    co_return QList<ImportResult>(results);
}

Task<std::optional<ImportResult>> ImportRun::byExtension(QString path)
{
    const QString extension = FileExt::extension(path);
    const BookFormat* book = BookFormat::of(familyOfFile(path));
    if (book && !book->isPlainText)
        co_return co_await importBook(path);
    if (extension == u".json")
        co_return co_await importList(path);
    if (FileExt::isFont(path))
        co_return co_await importMedia(path, ImportType::font, Folder::font());
    if (FileExt::isImage(path))
        co_return co_await importMedia(path, ImportType::image, Folder::image());
    if (FileExt::isMusic(path))
        co_return co_await importMedia(path, ImportType::music, Folder::music());
    if (extension == u".onnx" || FileExt::belongTo(path, ImportTypes::extensions(ImportType::onnx)))
        co_return co_await importModel(path);
    if (extension == u".theme") {
        // Some hold only fonts or pictures.
        const ThemeParts parts = co_await runOnPool([path, limit = m_unpacking] { return unpackTheme(path, limit); });
        m_unpacking -= parts.size;
        if (parts.themes > 0)
            co_return ImportResult {ImportType::theme, 1};
        co_return parts.fonts > 0 ? ImportResult {ImportType::font, parts.fonts}
                                  : ImportResult {ImportType::image, parts.pictures};
    }
    if (extension == u".zip")
        co_return co_await importZip(path);
    co_return co_await byContent(path);
}

Task<std::optional<ImportResult>> ImportRun::importList(QString path)
{
    const JsonImport import = co_await importJson(co_await FileExt::getFileContent(path));
    for (const QString& entry : import.failures)
        report.failures.append(QFileInfo(path).fileName() + u": "_qs + entry);
    co_return import.type ? std::optional(ImportResult {*import.type, import.count}) : std::nullopt;
}

// Lists of sources travel as text files, and so do lists of links to them.
Task<std::optional<ImportResult>> ImportRun::byContent(QString path)
{
    const Hints hints = co_await hintsOf(path);
    if (hints.isJson) {
        const auto result = co_await importList(path);
        if (result && result->count > 0)
            co_return result;
    }
    if (hints.hasLinks) {
        const QStringList links = co_await runOnPool([path] { return linkedLists(FileExt::readText(path)); });
        if (!links.isEmpty()) {
            m_isElsewhere = true;
            co_await FileImport::importFromUrls(links);
            co_return std::nullopt;
        }
    }
    if (familyOfFile(path) == BookFamily::unsupported)
        co_return std::nullopt;
    co_return co_await importBook(path);
}

// Folders that come in together may each hold a "正文.txt". The second one's folder goes in front of its name, so that the
// same import finds it again. Empty when the file came in already.
Task<QString> ImportRun::nameFor(QString path, QString (*form)(const QString&))
{
    const QFileInfo info(path);
    QString name = info.fileName();
    for (QDir folder = info.dir(); m_copies.contains(form(name)); folder.cdUp()) {
        if (co_await runOnPool([path, copy = m_copies[form(name)]] { return haveSameContent(path, copy); })) {
            m_isElsewhere = true;
            co_return QString();
        }
        name = folder.dirName() + '_' + name;
    }
    co_return form(name);
}

Task<ImportResult> ImportRun::importBook(QString path)
{
    const QString name = co_await nameFor(path, StringExt::urlDecoded);
    if (name.isEmpty())
        co_return ImportResult {ImportType::book, 0};
    const QString copy = co_await importLocalBook(path, name, report.books);
    m_copies[name] = copy;
    report.books.append(QFileInfo(copy).fileName());
    co_return ImportResult {ImportType::book, 1};
}

// Fonts, pictures and music lie in a folder of their kind.
Task<ImportResult> ImportRun::importMedia(QString path, ImportType type, Folder folder)
{
    const QString name = co_await nameFor(path, storedFileName);
    if (name.isEmpty())
        co_return ImportResult {type, 0};
    const QString copy = co_await runOnPool([=] { return copyInto(folder, path, name); });
    m_copies[name] = copy;
    Event::bus().fire(FileEvent {copy, type});
    co_return ImportResult {type, 1};
}

Task<std::optional<ImportResult>> ImportRun::importZip(QString path)
{
    const BackupKind kind = backupKindOf(co_await listArchiveFiles(path));
    if (kind != BackupKind::none)
        co_return co_await restore(path, kind == BackupKind::reinstall);

    if (m_depth == kDeepestZip)
        throw ImportError("import_failure_size");
    if (m_isShown && m_depth == 0)
        Screen::shared().toast(Trans::tr("import_unzip"));
    const auto folder = std::make_shared<QTemporaryDir>(temporaryFolder());
    // Its name may tell apart what lies in it.
    const QString content = folder->filePath(storedName(QFileInfo(path).completeBaseName()));
    if (m_depth == 0)
        m_unpacking = unpackingLimit(path);
    try {
        co_await myExtractFileToDisk(path, content, m_unpacking, m_cancel);
    } catch (const CancelledError&) {
        report.isCancelled = true;
    } catch (const UnpackingError&) {
        m_unpacking = 0;
        fail(path);
    } catch (...) {
        // The files that are whole are there.
        fail(path);
    }
    const QStringList files = co_await runOnPool([content] { return filesBelow(content); });
    m_unpacking -= co_await runOnPool([files] { return sizeOf(files); });
    const qsizetype before = report.results.size();
    ++m_depth;
    for (const QString& file : files) {
        if (isCancelled())
            break;
        co_await dealGuarded(file);
    }
    --m_depth;
    const ImportResult result {ImportType::zip, 1};
    if (report.results.size() > before)
        report.results.append(result);
    // Thousands of files take a while to go.
    co_await runOnPool([folder, path, isOwn = isOwnFile(path) && !report.isCancelled] {
        folder->remove();
        if (isOwn)
            QFile::remove(path);
    });
    co_return result;
}

Task<std::optional<ImportResult>> ImportRun::restore(QString path, bool isReinstall)
{
    if (!BookServices::restoreZipFile)
        throw Error(Trans::tr("common_unsupported"));
    // An archive may hold thousands.
    if (report.isDeclined && m_depth > 0)
        co_return std::nullopt;
    endBusy();
    const Question question {Trans::tr("backup_restore_detected"), Trans::tr("backup_restore_tips"),
        {{Trans::tr("common_cancel")}, {Trans::tr("backup_restore_confirm"), Question::Tone::danger}}, true, false};
    const ImportResult result {ImportType::zip, 1};
    if (co_await Screen::shared().ask(question) == 1) {
        co_await BookServices::restoreZipFile(path, isReinstall);
        report.results.append(result);
    } else {
        report.isDeclined = true;
    }
    showBusy();
    co_return result;
}

// Before it begins: what becomes of it may be known at once, and is said in the same place.
void tellBegin()
{
    if (Screen::shared().route() != u"/mine/download")
        Screen::shared().toast(Trans::tr("common_beginDownload"), ToastKind::info, 5s);
}

void tellListed() { Screen::shared().toast(Trans::tr("mine_download_listed"), ToastKind::info, 5s); }

Task<> importText(QString text)
{
    auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    const JsonImport import = co_await importJson(text);
    busy.reset();
    ImportReport report {.failures = import.failures};
    if (import.type && import.count > 0)
        report.results.append({*import.type, import.count});
    else if (import.failures.isEmpty())
        report.unknown.append(text.left(40));
    FileImport::showReport(report);
}

}

Task<QList<ImportResult>> FileImport::dealFiles(QStringList paths, bool alert, bool toast)
{
    if (paths.isEmpty())
        co_return QList<ImportResult>();
    ImportRun run(toast);
    const QList<ImportResult> results = co_await run.dealAll(paths);
    run.endBusy();
    if (toast)
        showReport(run.report, alert);
    else
        showImportResults(run.report.results, alert, false);
    co_return QList<ImportResult>(results);
}

Task<ImportReport> FileImport::dealQuietly(QStringList paths, bool busy)
{
    ImportRun run(busy);
    co_await run.dealAll(paths);
    co_return ImportReport(run.report);
}

Task<QList<ImportResult>> FileImport::localImportFiles(QStringList extensions)
{
    const QStringList paths = co_await Screen::shared().pickFiles(extensions);
    if (paths.isEmpty())
        Screen::shared().toast(Trans::tr("status_download_canceled"));
    co_return co_await dealFiles(paths);
}

Task<QList<ImportResult>> FileImport::localImportImages()
{
    const QStringList paths = co_await Screen::shared().pickImages();
    co_return co_await dealFiles(paths);
}

bool FileImport::isList(const QString& text)
{
    const QString start = text.left(100).trimmed();
    return start.startsWith(u'[') || start.startsWith(u'{');
}

Task<> FileImport::importFromUrls(QStringList texts)
{
    for (const QString& text : std::as_const(texts)) {
        if (isList(text))
            co_await importText(text);
    }
    texts.removeIf(isList);
    if (texts.isEmpty())
        co_return;
    tellBegin();
    qsizetype begun = 0;
    for (const QString& text : std::as_const(texts)) {
        const auto match = RegExps::innerUrl().match(text);
        const QString link = match ? match->text() : text;
        // What follows in the address could make a list of links of it, which leads to others without end.
        const QString name = QUrl(link).fileName();
        begun += co_await DownloadService::shared().download(link, name.endsWith(u".json") ? name : QString());
    }
    if (begun == 0)
        tellListed();
}

Task<> FileImport::importFromUrl(QString url, QString fileName)
{
    tellBegin();
    if (!co_await DownloadService::shared().download(url, fileName))
        tellListed();
}

}
