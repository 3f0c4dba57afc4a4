#include "books/file_import.h"

#include "base/archive.h"
#include "base/enum_names.h"
#include "base/events.h"
#include "base/file_ext.h"
#include "base/import_types.h"
#include "base/reg_exps.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_services.h"
#include "books/file_copy.h"
#include "books/json_import.h"
#include "books/local_book_import.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"

#include <QDir>
#include <QTemporaryDir>
#include <QUrl>

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr qint64 kLargestLinkList = 102'400;

// One call of dealFiles: what it found, and what it tells the user at the end.
class ImportRun {
public:
    explicit ImportRun(bool isShown) : m_isShown(isShown) { showBusy(); }

    Task<QList<ImportResult>> deal(QString path);
    // Notes a failure, so that the files after it come in.
    Task<QList<ImportResult>> dealGuarded(QString path);
    void endBusy() { m_busy.reset(); }
    // Call it inside a catch block.
    void fail(const QString& path)
    {
        qWarning().noquote() << "--> import error:" << path << currentErrorText();
        failures.append(QFileInfo(path).fileName());
    }

    // What came in, for the user. An archive counts when something came out of it.
    QList<ImportResult> summary;
    // Files, and entries of lists.
    QStringList failures;
    // The user did not want the backup.
    bool isDeclined = false;

private:
    Task<std::optional<ImportResult>> byExtension(QString path);
    Task<std::optional<ImportResult>> byContent(QString path);
    Task<std::optional<ImportResult>> importList(QString path);
    Task<std::optional<ImportResult>> importZip(QString path);
    Task<std::optional<ImportResult>> restore(QString path, bool isReinstall);
    void showBusy() { m_busy = m_isShown ? Screen::shared().busy(Trans::tr("common_loading")) : nullptr; }

    bool m_isShown;
    std::shared_ptr<void> m_busy;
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

// Fonts, pictures and music lie in a folder of their kind.
Task<ImportResult> importMedia(QString path, ImportType type, Folder folder)
{
    const QString copy = co_await runOnPool([=] { return copyInto(folder, path); });
    Event::bus().fire(FileEvent {copy, type});
    co_return ImportResult {type, 1};
}

// Archives often hold just one folder: what lies in it is the model.
void unpackModel(const QString& path, const QString& name)
{
    const QTemporaryDir parts(Folder::onnx().filePath(QStringLiteral(".import-XXXXXX")));
    extractArchive(path, parts.path());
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
}

Task<ImportResult> importModel(QString path)
{
    const QString name = bareName(path);
    if (name.isEmpty())
        throw Error(QStringLiteral("a speech model needs a name"));
    const bool isVocoder = FileExt::extension(path) == u".onnx" && (name.startsWith(u"vocos") || name.startsWith(u"hifigan"));
    co_await runOnPool([=] { isVocoder ? void(copyInto(Folder::vocoder(), path)) : unpackModel(path, name); });
    if (!isVocoder) {
        QStringList onTrial = PrefsOther::mayCrashOnnx();
        if (onTrial.removeAll(name) > 0)
            PrefsOther::mayCrashOnnx.set(onTrial);
    }
    Event::bus().fire(FileEvent {{}, ImportType::onnx});
    co_return ImportResult {ImportType::onnx, 1};
}

// Themes name their fonts and pictures, so all keep their names.
qint64 unpackTheme(const QString& path)
{
    const QTemporaryDir parts = temporaryFolder();
    const QString archive = parts.filePath(QStringLiteral("theme.zip"));
    copyFile(path, archive);
    extractArchive(archive, parts.filePath(QStringLiteral("theme")));
    qint64 themes = 0;
    for (const QString& file : filesBelow(parts.filePath(QStringLiteral("theme")))) {
        const QString name = QFileInfo(file).fileName();
        if (FileExt::isFont(file))
            copyInto(Folder::font(), file, name);
        else if (FileExt::isImage(file))
            copyInto(Folder::image(), file, name);
        else if (FileExt::extension(file) == u".json")
            themes += !copyInto(Folder::theme(), file, name).isEmpty();
    }
    return themes > 0;
}

// The first lines of a text in UTF-8; empty for all else.
Task<QString> headOf(QString path)
{
    co_return co_await runOnPool([path] {
        try {
            return FileExt::readHeadLines(path);
        } catch (const Error&) {
            return QString();
        }
    });
}

QStringList linkedLists(const QString& text)
{
    QStringList links;
    for (const auto& match : RegExps::innerUrl().matchAll(text)) {
        if (QUrl(match.text()).path().endsWith(u".json"))
            links.append(match.text());
    }
    return links;
}

Task<QList<ImportResult>> ImportRun::deal(QString path)
{
    const QString file = existingFile(path);
    if (file.isEmpty())
        co_return QList<ImportResult>();
    const auto result = co_await byExtension(file);
    if (!result)
        co_return QList<ImportResult>();
    if (result->type != ImportType::zip && result->count > 0)
        summary.append(*result);
    co_return QList<ImportResult> {*result};
}

Task<QList<ImportResult>> ImportRun::dealGuarded(QString path)
{
    try {
        co_return co_await deal(path);
    } catch (...) {
        fail(path);
    }
    co_return QList<ImportResult>();
}

Task<std::optional<ImportResult>> ImportRun::byExtension(QString path)
{
    const QString extension = FileExt::extension(path);
    if (extension == u".epub") {
        co_await importLocalBook(path);
        co_return ImportResult {ImportType::book, 1};
    }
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
        const qint64 count = co_await runOnPool([path] { return unpackTheme(path); });
        co_return ImportResult {ImportType::theme, count};
    }
    if (extension == u".zip")
        co_return co_await importZip(path);
    co_return co_await byContent(path);
}

Task<std::optional<ImportResult>> ImportRun::importList(QString path)
{
    const JsonImport import = co_await importJson(co_await FileExt::getFileContent(path));
    for (const QString& entry : import.failures)
        failures.append(QFileInfo(path).fileName() + u": "_qs + entry);
    co_return import.type ? std::optional(ImportResult {*import.type, import.count}) : std::nullopt;
}

// Lists of sources travel as text files, and so do lists of links to them.
Task<std::optional<ImportResult>> ImportRun::byContent(QString path)
{
    static const Regex entry(u"\"\\S+\"\\s*:"_qs);
    const QString head = co_await headOf(path);
    if ((head.startsWith(u'[') || head.startsWith(u'{')) && entry.hasMatch(head)) {
        const auto result = co_await importList(path);
        if (result && result->count > 0)
            co_return result;
    }
    if (QFileInfo(path).size() < kLargestLinkList && RegExps::innerUrl().hasMatch(head)) {
        const QStringList links = linkedLists(co_await FileExt::getFileContent(path));
        if (!links.isEmpty())
            co_await FileImport::importFromUrls(links);
    }
    if (FileExt::extension(path) != u".txt")
        co_return std::nullopt;
    co_await importLocalBook(path);
    co_return ImportResult {ImportType::book, 1};
}

Task<std::optional<ImportResult>> ImportRun::importZip(QString path)
{
    const QStringList names = co_await listArchiveFiles(path);
    const bool isReinstall = !names.filter(QStringLiteral(".reinstall")).isEmpty();
    const bool isBackup
        = std::any_of(names.begin(), names.end(), [](const QString& name) { return name.section(u'/', -1) == u"reader.sqlite"; });
    if (isReinstall || isBackup)
        co_return co_await restore(path, isReinstall);

    if (m_isShown)
        Screen::shared().toast(Trans::tr("import_unzip"));
    const auto folder = std::make_shared<QTemporaryDir>(temporaryFolder());
    try {
        co_await myExtractFileToDisk(path, folder->path());
    } catch (...) {
        // The files that are whole are there.
        fail(path);
    }
    const qsizetype before = summary.size();
    for (const QString& file : co_await runOnPool([folder] { return filesBelow(folder->path()); }))
        co_await dealGuarded(file);
    const ImportResult result {ImportType::zip, 1};
    if (summary.size() > before)
        summary.append(result);
    if (isOwnFile(path))
        QFile::remove(path);
    co_return result;
}

Task<std::optional<ImportResult>> ImportRun::restore(QString path, bool isReinstall)
{
    if (!BookServices::restoreZipFile)
        throw Error(Trans::tr("common_unsupported"));
    endBusy();
    const Question question {Trans::tr("backup_restore_detected"), Trans::tr("backup_restore_tips"),
        {{Trans::tr("common_cancel")}, {Trans::tr("backup_restore_confirm"), Question::Tone::danger}}, true, false};
    const ImportResult result {ImportType::zip, 1};
    if (co_await Screen::shared().ask(question) == 1) {
        co_await BookServices::restoreZipFile(path, isReinstall);
        summary.append(result);
    } else {
        isDeclined = true;
    }
    showBusy();
    co_return result;
}

Task<> tellRulesAreOff()
{
    co_await Screen::shared().ask(
        {Trans::tr("common_prompt"), Trans::tr("mine_replaceRule_importTips"), {{Trans::tr("common_iSee")}}});
}

Task<> showFailures(QStringList failures, std::chrono::seconds delay)
{
    constexpr qsizetype kNamed = 4;
    co_await sleepFor(delay);
    QStringList lines = QStringList(Trans::tr("error_import")) + failures.first(std::min(failures.size(), kNamed));
    if (failures.size() > kNamed)
        lines += u"… +"_qs + QString::number(failures.size() - kNamed);
    Screen::shared().toast(lines.join('\n'), ToastKind::error, 8s);
}

}

QString FileImport::messageOfResults(const QList<ImportResult>& results)
{
    QStringList lines {Trans::tr("shelf_importSuccess")};
    using enum ImportType;
    for (const ImportType type :
        {book, source, rule, txtTocRule, rssSource, font, image, music, tts, role, onnx, theme, bookList, zip, other}) {
        qint64 count = 0;
        bool isPresent = false;
        for (const ImportResult& result : results) {
            isPresent |= result.type == type;
            count += result.type == type ? result.count : 0;
        }
        if (isPresent)
            lines += '[' + Trans::tr("import_type_" + enumName(type)) + u"]: "_qs + QString::number(count);
    }
    return lines.join('\n');
}

void FileImport::showImportResults(const QList<ImportResult>& results, bool alert, bool toast)
{
    const bool hasRules = std::ranges::count(results, ImportType::rule, &ImportResult::type) > 0;
    if (alert && hasRules)
        start(tellRulesAreOff(), QStringLiteral("telling that rules are off"));
    if (toast && results.isEmpty())
        Screen::shared().toast(Trans::tr("error_import"), ToastKind::error);
    else if (toast)
        Screen::shared().toast(messageOfResults(results), ToastKind::success, 5s);
}

Task<QList<ImportResult>> FileImport::dealFiles(QStringList paths, bool alert, bool toast)
{
    if (paths.isEmpty())
        co_return QList<ImportResult>();
    ImportRun run(toast);
    QList<ImportResult> results;
    for (const QString& path : paths)
        results += co_await run.dealGuarded(path);
    run.endBusy();
    const bool hasFailures = toast && !run.failures.isEmpty();
    if (!run.summary.isEmpty() || !(hasFailures || run.isDeclined))
        showImportResults(run.summary, alert, toast);
    // The summary is read first.
    if (hasFailures)
        start(showFailures(run.failures, run.summary.isEmpty() ? 0s : 3s), QStringLiteral("naming what wasn't imported"));
    co_return QList<ImportResult>(results);
}

Task<QList<ImportResult>> FileImport::dealFile(QString path)
{
    ImportRun run(false);
    co_return co_await run.deal(path);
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

Task<> FileImport::importFromUrls(QStringList texts)
{
    if (!BookServices::download) {
        Screen::shared().toast(Trans::tr("common_unsupported"));
        co_return;
    }
    if (Screen::shared().route() != u"/mine/download")
        Screen::shared().toast(Trans::tr("common_beginDownload"), ToastKind::info, 5s);
    for (const QString& text : texts) {
        const auto link = RegExps::innerUrl().match(text);
        start(BookServices::download(link ? link->text() : text), QStringLiteral("download"));
    }
}

}
