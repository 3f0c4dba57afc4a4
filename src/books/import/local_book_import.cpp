#include "books/import/local_book_import.h"

#include "base/executors.h"
#include "base/regex.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/file_chapters.h"
#include "books/file_copy.h"
#include "books/import/import_error.h"
#include "books/import/stored_name.h"
#include "model/book_names.h"
#include "model/book_props.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/tables.h"

namespace reader {

namespace {

using FilePtr = std::shared_ptr<const BookFile>;

Deferred<FilePtr> open(QString path)
{
    return runOnPool([path] { return BookFormat::ofFile(path).open(path); });
}

// What a text is to an older one.
enum class Edition { other, lacking, newer };

// Blanks around lines count as nothing.
QSet<QStringView> linesOf(const QString& text)
{
    QSet<QStringView> lines;
    for (const QStringView line : QStringView(text).tokenize(u'\n'))
        lines += line.trimmed();
    lines.remove({});
    return lines;
}

// A newer edition lacks no line of the old one. Another book may be called the same, and has headings and phrases in common with
// it, but not half of the lines. Where there are none, as in comics, nothing tells.
Edition editionOf(const QString& text, const QString& old)
{
    const QSet<QStringView> lines = linesOf(text), oldLines = linesOf(old);
    const auto found = std::ranges::count_if(oldLines, [&](QStringView line) { return lines.contains(line); });
    if (found == 0 || found * 2 < oldLines.size())
        return Edition::other;
    return found < oldLines.size() ? Edition::lacking : Edition::newer;
}

// The text of the library's own file; none when that is gone or damaged.
std::optional<QString> textOf(const QString& path)
{
    try {
        return BookFormat::ofFile(path).open(path)->text();
    } catch (...) {
        return std::nullopt;
    }
}

// The chapters' titles with their lengths, each on a line. Many books have a "第十二章", but hardly two have it equally long.
QString contentsOf(const QList<ChapterPtr>& chapters)
{
    QString contents;
    for (const ChapterPtr& chapter : chapters)
        contents += chapter->title + u' ' + QString::number(chapter->end - chapter->start) + u'\n';
    return contents;
}

// What the file is to a book that has lost its own. The texts in the library tell, or else the chapters.
Task<Edition> editionOf(FilePtr file, BookPtr book)
{
    const auto texts = co_await Dbm::content().gets(book->bookUrl);
    const QList<ChapterPtr> chapters = co_await Dbm::chapter().gets(book->bookUrl);
    // Nothing but a place was there: it goes on in the file of that name.
    if (texts.isEmpty() && chapters.isEmpty())
        co_return Edition::newer;
    // The library's texts are those of chapters.
    const BookPtr cut = book->copyWith();
    // The file may be another book's: it leaves no cover.
    cut->bookUrl.clear();
    co_await BookFormat::ofFile(file->path).cut(cut, file);
    co_return co_await runOnPool([=] {
        QString now, stored;
        for (const ChapterPtr& chapter : std::as_const(cut->chapters))
            now += chapter->title + u'\n' + chapter->content.value_or(QString()) + u'\n';
        for (const ChapterContent& text : texts)
            stored += text.content + u'\n';
        if (!stored.trimmed().isEmpty())
            return editionOf(now, stored);
        // Whatever the contents rule: the text is as long, and one of the headings stands where it stood.
        const QString text = file->text();
        const auto isThere = [&](const ChapterPtr& chapter) {
            const QStringView before = QStringView(text).first(std::clamp<qint64>(chapter->start, 0, text.size())).trimmed();
            return !chapter->title.isEmpty() && before.size() > chapter->title.size() && before.endsWith(chapter->title);
        };
        if (!chapters.isEmpty() && text.size() == chapters.last()->end && std::ranges::any_of(chapters, isThere))
            return Edition::newer;
        return editionOf(contentsOf(cut->chapters), contentsOf(chapters)) == Edition::other ? Edition::other : Edition::newer;
    });
}

// A file on its way into the library.
struct Arrival {
    QString path;
    // The file's names as the user knows them, also without the number of a second download.
    QStringList fileNames;
    // What the book is to be called: the name of its folder may stand in front.
    QString name;
};

// The name under which the library keeps a file, and its row if it has one.
struct Place {
    QString fileName;
    BookPtr known;
};

// A novel that isn't finished may count its chapters there: "（1-1282章）".
bool differInNumbers(const QString& name, const QString& other)
{
    static const Regex number(u"\\d+"_qs);
    return name != other && number.replace(name, u"0"_qs) == number.replace(other, u"0"_qs);
}

// Volumes are called so, too, and only their texts tell them apart: comics have none, and neither has a book without its file.
// Where nobody has read there is no place to go on at: hundreds of files called "001.txt" needn't be compared.
Task<QStringList> otherNumbersOf(Arrival file)
{
    QStringList urls;
    if (!BookFormat::ofFile(file.path).isPlainText)
        co_return urls;
    static const Regex sign(u"[*?\\[]"_qs), number(u"\\d+"_qs);
    const QString pattern = number.replace(sign.replace(file.name, u"?"_qs), u"[0-9]*"_qs);
    const auto books = co_await Dbm::dataDatabase()->run(
        [=](store::Connection& c) { return c.select<Book>(store::tables::books, store::where("origin GLOB ?", pattern)); });
    for (const BookPtr& book : books) {
        if (!BookProps::isUntouched(*book) && differInNumbers(book->origin, file.name)
            && Folder::book().existsSync(book->bookUrl))
            urls += book->bookUrl;
    }
    co_return urls;
}

// All that may hold an older edition of the file: those of its very name first, and of these the one that is read furthest.
Task<QList<Place>> placesLike(Arrival file)
{
    QStringList names {storedFileName(file.name)};
    for (const QString& fileName : file.fileNames)
        names.append(storedFileName(fileName));
    names += co_await otherNumbersOf(file);
    QList<Place> places;
    for (const QString& url : co_await Dbm::book().getFiles(file.fileNames, names)) {
        // A damaged row gives no file.
        if (!BookProps::file(BookFields {.bookUrl = url}).isEmpty())
            places.append({url, co_await Dbm::book().get(url)});
    }
    std::ranges::sort(places, std::greater(), [&](const Place& place) {
        return place.known ? std::pair(place.known->origin == file.name, place.known->durChapterIndex)
                           : std::pair(false, qint64(0));
    });
    // Files without a row.
    for (const QString& name : names) {
        if (std::ranges::count(places, name, &Place::fileName) == 0 && Folder::book().existsSync(name))
            places.append({name, nullptr});
    }
    co_return QList<Place>(places);
}

Task<Edition> editionOf(FilePtr file, Place place)
{
    const auto old = co_await runOnPool([path = Folder::book().filePath(place.fileName)] { return textOf(path); });
    if (old)
        co_return co_await runOnPool([=] { return editionOf(file->text(), *old); });
    co_return place.known ? co_await editionOf(file, place.known) : Edition::other;
}

// The shelf shows the numbers of the edition that is there now.
Task<> takeNumbers(QString bookUrl, QString fileName)
{
    const BookPtr book = co_await Dbm::book().get(bookUrl);
    if (!book || !differInNumbers(book->origin, fileName))
        co_return;
    const BookFields before = *book;
    BookNames::takeFromSite(*book, QFileInfo(fileName).completeBaseName());
    co_await Dbm::book().updateBookInfo(book, before);
}

Task<QString> freeNameFor(QString fileName)
{
    const QFileInfo name(fileName);
    QString free = name.fileName();
    for (int i = 1; Folder::book().existsSync(free) || co_await Dbm::book().get(free); ++i)
        free = name.completeBaseName() + '_' + QString::number(i) + '.' + name.suffix();
    co_return QString(free);
}

}

Task<ImportedBook> importLocalBook(QString path, QString name, QStringList cameIn)
{
    // Two files of one name would both find it free.
    static SerialExecutor arrivals;
    const auto turn = co_await arrivals.turn();
    const BookFormat& format = BookFormat::ofFile(path);
    // Browsers number what they have loaded before.
    static const Regex copyNumber(u"(?<=.)\\s*\\(\\d+\\)(?=\\.\\w+$)"_qs);
    QStringList fileNames {StringExt::urlDecoded(QFileInfo(path).fileName())};
    if (const QString first = copyNumber.replace(fileNames[0], QString()); first != fileNames[0])
        fileNames.append(first);
    const QList<Place> places = co_await placesLike({path, fileNames, name});
    const auto same = co_await runOnPool([=] {
        return std::ranges::find_if(places, [&](const Place& place) {
            return haveSameContent(path, Folder::book().filePath(place.fileName));
        }) - places.begin();
    });

    ImportedBook imported;
    Place place = places.value(same);
    FilePtr file;
    if (same == places.size()) {
        file = co_await open(path);
        for (const Place& other : places) {
            if (cameIn.contains(other.fileName))
                continue;
            const Edition edition = co_await editionOf(file, other);
            if (edition == Edition::newer) {
                place = other;
                break;
            }
            const bool isNamesake = other.known
                && (other.known->origin == name || fileNames.contains(other.known->origin)
                    || differInNumbers(other.known->origin, name));
            if (!imported.other && isNamesake && edition == Edition::lacking && other.known->shelf)
                imported.other = other.known;
        }
    }
    if (place.fileName.isEmpty())
        place.fileName = co_await freeNameFor(storedFileName(name));
    else
        imported.other.reset();
    imported.bookUrl = place.fileName;

    BookPtr book = place.known;
    if (!book) {
        co_await runOnPool([=] { copyInto(Folder::book(), path, place.fileName); });
        book = format.newBook(name);
        book->bookUrl = place.fileName;
    }
    if (!place.known || !book->shelf)
        co_await BookUtils::shift(book, true);
    // What has been read whole already needn't wait.
    if (file && (place.known || !format.isPlainText))
        co_await FileChapters::renew(book->bookUrl, file);
    else if (!place.known)
        FileChapters::cutOthers();
    if (file && place.known)
        co_await takeNumbers(book->bookUrl, name);
    co_return ImportedBook(imported);
}

Task<bool> replaceLocalBook(QString bookUrl, QString imported)
{
    co_await FileChapters::renew(bookUrl, co_await open(Folder::book().filePath(imported)));
    const BookPtr book = co_await Dbm::book().get(bookUrl);
    if (!book || !book->shelf)
        co_return false;
    if (const BookPtr other = co_await Dbm::book().get(imported))
        co_await takeNumbers(bookUrl, other->origin);
    co_await Dbm::book().deleteAll({imported});
    co_return true;
}

bool isFileMissing(const BookFields& book)
{
    const QString path = BookProps::file(book);
    return BookFormat::of(BookOnRead::family(book)) && !path.isEmpty() && !QFileInfo::exists(path);
}

Task<std::shared_ptr<const BookFile>> chooseMissingFile(BookPtr book)
{
    const QStringList paths
        = co_await Screen::shared().pickFiles({'.' + QFileInfo(book->bookUrl).suffix()}, Trans::tr("book_chooseFile"));
    if (paths.isEmpty())
        co_return FilePtr();
    try {
        const FilePtr file = co_await open(paths.first());
        const bool isTaken = co_await editionOf(file, book) != Edition::other
            || co_await Screen::shared().confirm(Trans::tr("book_chooseFile"), Trans::tr("book_otherFile"));
        co_return FilePtr(isTaken ? file : nullptr);
    } catch (...) {
        Screen::shared().toast(importFailure(), ToastKind::error);
    }
    co_return FilePtr();
}

Task<std::shared_ptr<const BookFile>> fileOf(BookPtr book)
{
    if (isFileMissing(*book)) {
        const Question question {Trans::tr("common_prompt"), Trans::tr("book_fileMissing"),
            {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("book_chooseFile")}}};
        co_return co_await Screen::shared().ask(question) == 1 ? co_await chooseMissingFile(book) : nullptr;
    }
    try {
        co_return co_await open(BookProps::file(*book));
    } catch (...) {
        Screen::shared().toast(importFailure(), ToastKind::error);
    }
    co_return FilePtr();
}

}
