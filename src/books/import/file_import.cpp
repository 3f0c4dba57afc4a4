#include "books/import/file_import.h"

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
#include "books/import/import_error.h"
#include "books/import/json_import.h"
#include "books/import/local_book_import.h"
#include "books/import/replacement.h"
#include "books/import/speech_model.h"
#include "books/import/stored_name.h"
#include "books/import/theme_file.h"
#include "books/long_job.h"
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

// What became of a file. Of those in an archive the one that stands last here counts.
enum class Fate {
    unknown,
    elsewhere, // it came in before, or is being downloaded
    left, // the user doesn't want it, or is asked at the end
    failed,
    in,
};

struct Outcome {
    Fate fate = Fate::unknown;
    std::optional<ImportResult> result;
};

Outcome outcomeOf(ImportType type, qint64 count, qint64 off = 0)
{
    return {count > 0 ? Fate::in : Fate::unknown, ImportResult {type, count, off}};
}

// Before it begins: what becomes of it may be known at once, and is said in the same place.
void tellBegin()
{
    if (Screen::shared().route() != u"/mine/download")
        Screen::shared().toast(Trans::tr("common_beginDownload"), ToastKind::info, 5s);
}

void tellListed() { Screen::shared().toast(Trans::tr("mine_download_listed"), ToastKind::info, 5s); }

// In a message words may follow right behind an address, and brackets stand around it. The name of a file may hold such marks,
// too.
QString withoutWords(QString address)
{
    static const Regex words(u"[，。；、“”\"<>].*"_qs);
    const QStringList kinds = ImportTypes::supportedExtensions();
    if (FileExt::belongTo(address, kinds))
        return address;
    // "a.txt（提取码：1234）", but "a.txt下载/7" is an address.
    static const Regex behind(
        u"(?<=%1)[^\\x00-\\x7f][^/]*(?://.*)?$"_qs.arg(Regex::escape(kinds.join(u' ')).replace(u' ', u'|')), Regex::IgnoreCase);
    address = words.replace(behind.replace(address, QString()), QString());
    for (const QString& pair : {u"()"_qs, u"（）"_qs, u"【】"_qs, u"《》"_qs}) {
        if (!address.contains(pair[0]))
            address = address.section(pair[1], 0, 0);
    }
    return address;
}

// "v1.2" looks like an address, too. It counts when there is no other.
QStringList addressesIn(const QString& text)
{
    // A computer at home has a name without a point. "V1.2：https://…" begins with its "https". The next address may follow
    // without a blank between them.
    static const Regex address(u"(?:ht|f)tps?://(?:(?![，。；、“”\"<>][^\\s，。；、“”\"<>]*(?:ht|f)tps?://)\\S)+|(?!\\S*://)"_qs
        + RegExps::innerUrl().pattern());
    QStringList addresses;
    for (const Regex::Match& match : address.matchAll(text, nullptr, kMostLinks))
        addresses.append(withoutWords(match.text()));
    const QString first = addresses.value(0, text);
    addresses.removeIf([](const QString& address) { return !address.contains(u'/'); });
    return addresses.isEmpty() ? QStringList(first) : addresses;
}

// `isChosen`: the user has given the addresses himself.
Task<> fetch(QStringList texts, bool isChosen)
{
    tellBegin();
    QStringList links;
    for (const QString& text : std::as_const(texts))
        links += addressesIn(text);
    // Who pastes a message with several hasn't chosen each of them.
    isChosen = isChosen && links.size() == 1;
    qsizetype begun = 0;
    for (const QString& link : std::as_const(links))
        begun += co_await DownloadService::shared().download(link, {}, isChosen);
    if (begun == 0)
        tellListed();
}

// A book that came in beside the user's own, of which it lacks a part.
struct SecondEdition {
    BookPtr first;
    QString bookUrl;
};

// One call of dealFiles: what it found, and what it tells the user at the end.
class ImportRun {
public:
    ImportRun(bool isShown, bool isChosen) : m_isShown(isShown), m_isChosen(isChosen) { showBusy(); }
    ~ImportRun() { giveBackFreedMemory(); }
    Q_DISABLE_COPY_MOVE(ImportRun)

    Task<Outcome> dealFile(QString path);
    // Notes a failure, so that the files after it come in.
    Task<Outcome> dealGuarded(QString path);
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
    Task<Outcome> byExtension(QString path);
    Task<Outcome> byContent(QString path);
    Task<bool> wantsLists(QString path, QStringList links);
    Task<Outcome> importList(QString path, bool isChosen);
    Task<Outcome> importBook(QString path);
    Task<Outcome> importModel(QString path);
    Task<Outcome> importMedia(QString path, ImportType type, Folder folder);
    Task<Outcome> importZip(QString path);
    Task<QString> nameFor(QString path, QString (*form)(const QString&));
    Task<Outcome> restore(QString path, bool isReinstall);
    Task<> offer(QList<Replacement> replacements);
    QList<Replacement> replacedBooks();
    Task<> replaceBooks();
    void showBusy() { m_busy = m_isShown ? Screen::shared().busy(Trans::tr("common_loading"), m_cancel) : nullptr; }
    // Asked before each further file.
    bool isCancelled()
    {
        report.isCancelled |= m_cancel.isCancelled();
        return report.isCancelled;
    }

    bool m_isShown;
    // The user knows what these files are.
    bool m_isChosen;
    CancelToken m_cancel;
    std::shared_ptr<void> m_busy;
    // Where the books, pictures and other files of this import lie now, by the names under which they came in.
    QHash<QString, QString> m_copies;
    // What lists would change of the user's own.
    QList<Replacement> m_replacements;
    QList<SecondEdition> m_editions;
    // The user wants no backup out of this file.
    bool m_isDeclined = false;
    // Whether the user wants the lists to which texts link: the answer is for all of them.
    std::optional<bool> m_wantsLists;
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

Task<Outcome> ImportRun::importModel(QString path)
{
    const QString name = bareName(path);
    if (name.isEmpty())
        throw ImportError("common_unsupported");
    const bool isVocoder = FileExt::extension(path) == u".onnx" && (name.startsWith(u"vocos") || name.startsWith(u"hifigan"));
    if (isVocoder)
        co_await runOnPool([=] { addTo(Folder::vocoder(), path, storedFileName(path)); });
    else
        m_unpacking -= co_await runOnPool([path, name, limit = m_unpacking] { return unpackModel(path, name, limit); });
    if (!isVocoder) {
        QStringList onTrial = PrefsOther::mayCrashOnnx();
        if (onTrial.removeAll(name) > 0)
            PrefsOther::mayCrashOnnx.set(onTrial);
    }
    Event::bus().fire(FileEvent {{}, ImportType::onnx});
    co_return outcomeOf(ImportType::onnx, 1);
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
        const bool isShort = QFileInfo(path).size() < kLargestLinkList;
        try {
            const QString head = isShort ? FileExt::readText(path) : FileExt::readHeadLines(path);
            return Hints {(head.startsWith(u'[') || head.startsWith(u'{')) && entry.hasMatch(head),
                isShort && RegExps::innerUrl().hasMatch(head)};
        } catch (const Error&) {
            // A long file isn't in UTF-8.
            return Hints();
        }
    });
}

// Beside others in an archive much is left out that nobody looks for. These are taken for books.
bool isMissed(const QString& path)
{
    static const QStringList kinds {u".pdf"_qs, u".mobi"_qs, u".azw"_qs, u".azw3"_qs, u".umd"_qs, u".chm"_qs, u".fb2"_qs,
        u".doc"_qs, u".docx"_qs, u".rar"_qs, u".7z"_qs};
    return FileExt::belongTo(path, kinds);
}

// On the disk, where a small file takes a block too.
qint64 sizeOf(const QStringList& files)
{
    return std::accumulate(files.begin(), files.end(), qint64(0),
        [](qint64 size, const QString& file) { return size + 512 + QFileInfo(file).size(); });
}

// The addresses of lists in a text.
struct ListLinks {
    QStringList links;
    // The text holds nothing but addresses.
    bool isAll = true;
};

ListLinks linkedLists(const QString& text)
{
    // Labels and other words may stand right beside them.
    static const Regex list(u"(?:(?:ht|f)tps?://[^\\s/]+|[\\w-]+(?:\\.[\\w-]+)+(?::\\d+)?)/[^\\s?#，。；、：“”\"'<>]*?"
                            "\\.json(?!\\.?[\\w-])(?:\\?[\\w%&=.~+/:-]+)?"_qs);
    ListLinks found;
    for (const Regex::Match& match : list.matchAll(text, nullptr, kMostLinks))
        found.links.append(match.text());
    for (const QString& word : text.simplified().split(u' '))
        found.isAll &= RegExps::url().hasMatch(word);
    return found;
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

Task<Outcome> ImportRun::dealFile(QString path)
{
    if (m_depth == 0) {
        m_unpacking = kNoLimit;
        m_isDeclined = false;
    }
    const QString file = existingFile(path);
    if (file.isEmpty())
        co_return Outcome();
    const Outcome outcome = co_await byExtension(file);
    if (outcome.fate == Fate::in)
        report.results.append(*outcome.result);
    co_return Outcome(outcome);
}

Task<Outcome> ImportRun::dealGuarded(QString path)
{
    try {
        co_return co_await dealFile(path);
    } catch (const UnpackingError&) {
        // Further archives like this one would take for ever.
        m_unpacking = 0;
        fail(path);
    } catch (...) {
        fail(path);
    }
    co_return Outcome {Fate::failed, {}};
}

Task<QList<ImportResult>> ImportRun::dealGiven(QString path)
{
    const Outcome outcome = co_await dealGuarded(path);
    if (outcome.fate == Fate::unknown)
        report.unknown.append(QFileInfo(path).fileName());
    co_return outcome.result ? QList {*outcome.result} : QList<ImportResult>();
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
    co_await offer(m_replacements);
    co_await offer(replacedBooks());
    co_return QList<ImportResult>(results);
}

Task<> ImportRun::offer(QList<Replacement> replacements)
{
    if (replacements.isEmpty() || isCancelled())
        co_return;
    endBusy();
    const bool isWanted = co_await confirmReplacements(replacements);
    showBusy();
    report.isKept |= !isWanted;
    if (isWanted)
        report.results += co_await replaceAll(replacements);
}

// Several editions of one book that come in together are to stand beside each other.
QList<Replacement> ImportRun::replacedBooks()
{
    QHash<QString, int> counts;
    for (const QString& bookUrl : std::as_const(report.books))
        ++counts[bookUrl];
    for (const SecondEdition& edition : std::as_const(m_editions))
        ++counts[edition.first->bookUrl];
    m_editions.removeIf([&](const SecondEdition& edition) { return counts[edition.first->bookUrl] > 1; });
    if (m_editions.isEmpty())
        return {};
    Replacement books {.type = ImportType::book, .run = [this] { return replaceBooks(); }};
    for (const SecondEdition& edition : std::as_const(m_editions))
        books.names += edition.first->name;
    return {books};
}

Task<> ImportRun::replaceBooks()
{
    for (const SecondEdition& edition : std::as_const(m_editions)) {
        if (co_await replaceLocalBook(edition.first->bookUrl, edition.bookUrl))
            report.books.replace(report.books.indexOf(edition.bookUrl), edition.first->bookUrl);
    }
}

Task<Outcome> ImportRun::byExtension(QString path)
{
    const QString extension = FileExt::extension(path);
    const BookFormat* book = BookFormat::of(familyOfFile(path));
    if (book && !book->isPlainText)
        co_return co_await importBook(path);
    if (extension == u".json")
        co_return co_await importList(path, m_isChosen && m_depth == 0);
    if (extension == u".ttc" || extension == u".otc")
        throw ImportError("import_failure_fontCollection");
    if (FileExt::isFont(path))
        co_return co_await importMedia(path, ImportType::font, Folder::font());
    if (FileExt::isImage(path))
        co_return co_await importMedia(path, ImportType::image, Folder::image());
    if (FileExt::isMusic(path))
        co_return co_await importMedia(path, ImportType::music, Folder::music());
    if (extension == u".onnx" || FileExt::belongTo(path, ImportTypes::extensions(ImportType::onnx)))
        co_return co_await importModel(path);
    if (extension == u".theme") {
        // Some themes hold only fonts or pictures.
        const ThemeParts parts = co_await runOnPool([path, limit = m_unpacking] { return unpackTheme(path, limit); });
        m_unpacking -= parts.size;
        if (parts.themes > 0) {
            Event::bus().fire(FileEvent {{}, ImportType::theme});
            co_return outcomeOf(ImportType::theme, 1);
        }
        co_return parts.fonts > 0 ? outcomeOf(ImportType::font, parts.fonts) : outcomeOf(ImportType::image, parts.pictures);
    }
    if (extension == u".zip")
        co_return co_await importZip(path);
    co_return co_await byContent(path);
}

// When nobody has chosen the file as a list, what it would change of the user's own stays until he is asked.
Task<Outcome> ImportRun::importList(QString path, bool isChosen)
{
    const QString text = co_await FileExt::getFileContent(path);
    const JsonImport import = co_await (isChosen ? importJson(text) : addFromJson(text));
    for (const QString& entry : import.failures)
        report.failures.append(QFileInfo(path).fileName() + u": "_qs + entry);
    for (Replacement replacement : import.replacements) {
        replacement.file = QFileInfo(path).fileName();
        m_replacements.append(replacement);
    }
    if (!import.type)
        co_return Outcome();
    Outcome outcome = outcomeOf(*import.type, import.count, import.off);
    if (import.count == 0 && !import.replacements.isEmpty())
        outcome.fate = Fate::left;
    else if (import.count == 0 && !import.failures.isEmpty())
        outcome.fate = Fate::failed;
    co_return Outcome(outcome);
}

// Lists of sources travel as text files, and so do lists of links to them.
Task<Outcome> ImportRun::byContent(QString path)
{
    const Hints hints = co_await hintsOf(path);
    if (hints.isJson) {
        const Outcome outcome = co_await importList(path, false);
        if (outcome.fate == Fate::in || outcome.fate == Fate::left)
            co_return Outcome(outcome);
    }
    if (hints.hasLinks) {
        const ListLinks lists = co_await runOnPool([path] { return linkedLists(FileExt::readText(path)); });
        if (!lists.links.isEmpty() && (lists.isAll || co_await wantsLists(path, lists.links))) {
            co_await fetch(lists.links, false);
            co_return Outcome {Fate::elsewhere, {}};
        }
    }
    if (familyOfFile(path) == BookFamily::unsupported)
        co_return Outcome();
    co_return co_await importBook(path);
}

// A novel may name some, too. When another device sends it, nobody may be there to answer.
Task<bool> ImportRun::wantsLists(QString path, QStringList links)
{
    if (!m_isShown)
        co_return false;
    if (m_wantsLists)
        co_return *m_wantsLists;
    endBusy();
    const QString tips = Trans::tr(
        "import_links_tips", {{"name", QFileInfo(path).fileName()}, {"n", QString::number(links.size())}, {"m", someOf(links)}});
    const Question question {.title = Trans::tr("import_links_title"),
        .text = tips,
        .answers = {{Trans::tr("import_links_book")}, {Trans::tr("import_links_fetch")}},
        .dismissible = false};
    m_wantsLists = co_await Screen::shared().ask(question) == 1;
    showBusy();
    co_return *m_wantsLists;
}

// Folders that come in together may each hold a "正文.txt". The second one's folder goes in front of its name, so that the
// same import finds it again. Empty when the file came in already.
Task<QString> ImportRun::nameFor(QString path, QString (*form)(const QString&))
{
    const QFileInfo info(path);
    QString name = info.fileName();
    for (QDir folder = info.dir(); m_copies.contains(form(name)); folder.cdUp()) {
        if (co_await runOnPool([path, copy = m_copies[form(name)]] { return haveSameContent(path, copy); }))
            co_return QString();
        name = folder.dirName() + '_' + name;
    }
    co_return form(name);
}

Task<Outcome> ImportRun::importBook(QString path)
{
    const QString name = co_await nameFor(path, StringExt::urlDecoded);
    if (name.isEmpty())
        co_return Outcome {Fate::elsewhere, {}};
    const ImportedBook book = co_await importLocalBook(path, name, report.books);
    m_copies[name] = Folder::book().filePath(book.bookUrl);
    report.books.append(book.bookUrl);
    // When another device sends the book, nobody may be there to answer.
    if (book.other && m_isShown)
        m_editions.append({book.other, book.bookUrl});
    co_return outcomeOf(ImportType::book, 1);
}

// Fonts, pictures and music lie in a folder of their kind. A font takes the place of its older version.
Task<Outcome> ImportRun::importMedia(QString path, ImportType type, Folder folder)
{
    const QString name = co_await nameFor(path, storedFileName);
    if (name.isEmpty())
        co_return Outcome {Fate::elsewhere, {}};
    const QString copy
        = co_await runOnPool([=] { return type == ImportType::font ? copyInto(folder, path, name) : addTo(folder, path, name); });
    m_copies[name] = copy;
    Event::bus().fire(FileEvent {copy, type});
    co_return outcomeOf(type, 1);
}

Task<Outcome> ImportRun::importZip(QString path)
{
    const BackupKind kind = backupKindOf(co_await listArchiveFiles(path));
    if (kind != BackupKind::none)
        co_return co_await restore(path, kind == BackupKind::reinstall);

    if (m_depth == kDeepestZip)
        throw ImportError("import_failure_size");
    if (m_isShown && m_depth == 0)
        Screen::shared().toast(Trans::tr("import_unzip"));
    const auto folder = std::make_shared<QTemporaryDir>(temporaryFolder());
    // The archive's name may tell apart what lies in it.
    const QString content = folder->filePath(storedName(QFileInfo(path).completeBaseName()));
    if (m_depth == 0)
        m_unpacking = unpackingLimit(path);
    const qsizetype failures = report.failures.size();
    Fate fate = Fate::unknown;
    try {
        co_await myExtractFileToDisk(path, content, m_unpacking, m_cancel);
    } catch (const CancelledError&) {
        report.isCancelled = true;
        fate = Fate::left;
    } catch (const UnpackingError&) {
        m_unpacking = 0;
        fail(path);
        fate = Fate::failed;
    } catch (...) {
        // The files that are whole are there.
        fail(path);
        fate = Fate::failed;
    }
    const QStringList files = co_await runOnPool([content] { return filesBelow(content); });
    m_unpacking -= co_await runOnPool([files] { return sizeOf(files); });
    ++m_depth;
    for (const QString& file : files) {
        if (isCancelled()) {
            fate = std::max(fate, Fate::left);
            break;
        }
        const Outcome outcome = co_await dealGuarded(file);
        fate = std::max(fate, outcome.fate);
        if (outcome.fate == Fate::unknown && isMissed(file)) {
            report.failures.append(QFileInfo(file).fileName() + u": "_qs + Trans::tr("import_failure_unknown"));
            fate = std::max(fate, Fate::failed);
        }
    }
    --m_depth;
    // A download of which something is missing can still be used otherwise, or once more.
    const bool isAllIn
        = (fate == Fate::in || fate == Fate::elsewhere) && report.failures.size() == failures && !report.isCancelled;
    // Thousands of files take a while to go.
    co_await runOnPool([folder, path, isNeeded = !isAllIn || !isOwnFile(path)] {
        folder->remove();
        if (!isNeeded)
            QFile::remove(path);
    });
    co_return Outcome {fate, ImportResult {ImportType::zip, 1}};
}

Task<Outcome> ImportRun::restore(QString path, bool isReinstall)
{
    if (!BookServices::restoreZipFile)
        throw Error(Trans::tr("common_unsupported"));
    // An archive may hold thousands.
    if (m_isDeclined && m_depth > 0)
        co_return Outcome {Fate::left, {}};
    endBusy();
    const Question question {Trans::tr("backup_restore_detected"), Trans::tr("backup_restore_tips"),
        {{Trans::tr("common_cancel")}, {Trans::tr("backup_restore_confirm"), Question::Tone::danger}}, true, false};
    const bool isWanted = co_await Screen::shared().ask(question) == 1;
    if (isWanted)
        co_await BookServices::restoreZipFile(path, isReinstall);
    else
        report.isDeclined = m_isDeclined = true;
    showBusy();
    co_return Outcome {isWanted ? Fate::in : Fate::left, ImportResult {ImportType::zip, 1}};
}

// A message may say something before its list and after it, whose addresses aren't files.
QString listIn(const QString& text)
{
    static const Regex start(u"\\[\\s*\\{\\s*\"|^\\s*\\{\\s*\""_qs, Regex::Multiline);
    const auto begin = start.match(text);
    if (!begin)
        return {};
    const qsizetype end = text.lastIndexOf(begin->text().startsWith(u'[') ? u']' : u'}');
    const QString list = text.mid(begin->start(), std::max<qsizetype>(end + 1 - begin->start(), 0));
    return parseJson(list.toUtf8()) ? list : QString();
}

Task<> importText(QString text, bool isChosen)
{
    auto busy = Screen::shared().busy(Trans::tr("common_loading"));
    const JsonImport import = co_await (isChosen ? importJson(text) : addFromJson(text));
    busy.reset();
    ImportReport report {.failures = import.failures};
    if (import.type && import.count > 0)
        report.results.append({*import.type, import.count, import.off});
    else if (import.failures.isEmpty() && import.replacements.isEmpty())
        report.unknown.append(text.left(40));
    if (!import.replacements.isEmpty() && co_await confirmReplacements(import.replacements))
        report.results += co_await replaceAll(import.replacements);
    FileImport::showReport(report);
}

}

Task<QList<ImportResult>> FileImport::dealFiles(QStringList paths, bool alert, bool toast)
{
    if (paths.isEmpty())
        co_return QList<ImportResult>();
    ImportRun run(toast, true);
    const QList<ImportResult> results = co_await run.dealAll(paths);
    run.endBusy();
    if (toast)
        showReport(run.report, alert);
    else
        showImportResults(run.report.results, alert, false);
    co_return QList<ImportResult>(results);
}

Task<ImportReport> FileImport::dealQuietly(QStringList paths, bool busy, bool isChosen)
{
    ImportRun run(busy, isChosen);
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
    // "[name](https://…)" is a link.
    static const Regex list(u"^\\s*(?:\\{|\\[\\s*[\\[{\\]])"_qs);
    return list.hasMatch(text.left(100));
}

Task<> FileImport::importFromUrls(QStringList texts, bool isChosen)
{
    for (QString& text : texts) {
        if (!isList(text)) {
            const QString list = co_await runOnPool([text] { return listIn(text); });
            text = list.isEmpty() ? text : list;
        }
        if (isList(text))
            co_await importText(text, isChosen);
    }
    texts.removeIf(isList);
    if (!texts.isEmpty())
        co_await fetch(texts, isChosen);
}

Task<> FileImport::importFromUrl(QString url, QString fileName)
{
    tellBegin();
    if (!co_await DownloadService::shared().download(url, fileName))
        tellListed();
}

}
