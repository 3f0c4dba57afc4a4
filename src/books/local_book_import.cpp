#include "books/local_book_import.h"

#include "base/events.h"
#include "base/regex.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_format.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/file_copy.h"
#include "books/import_error.h"
#include "books/stored_name.h"
#include "books/text_samples.h"
#include "model/book_props.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

// Empty when the file is gone or damaged.
QString textOf(const QString& path)
{
    try {
        return BookFormat::ofFile(path).open(path)->text();
    } catch (...) {
        return {};
    }
}

// Of what the library itself holds, where the book's file is gone.
Task<TextSamples> samplesOfStored(BookPtr book)
{
    const QString bookUrl = book->bookUrl;
    const QList<ChapterPtr> chapters = co_await Dbm::chapter().gets(bookUrl);
    const QMap<QString, bool> gains = co_await Dbm::content().getGains(bookUrl);
    QStringList urls;
    for (const ChapterPtr& chapter : chapters) {
        if (gains.contains(chapter->url))
            urls.append(chapter->url);
    }
    if (urls.isEmpty())
        urls = gains.keys();
    QString text;
    // With the first and the last one.
    const qsizetype count = std::min<qsizetype>(urls.size(), 12);
    for (qsizetype i = 0; i < count; ++i) {
        const qsizetype place = count < 2 ? 0 : i * (urls.size() - 1) / (count - 1);
        const auto chapter = co_await Dbm::content().get(urls[place], bookUrl);
        text += chapter ? chapter->content + u'\n' : QString();
    }
    // As a rule only the contents have come with the book. A text's headings stand in it.
    const BookFormat* format = BookFormat::of(BookOnRead::family(*book));
    if (text.isEmpty() && format && format->isPlainText) {
        for (const ChapterPtr& chapter : chapters)
            text += chapter->title + u'\n';
    }
    co_return co_await runOnPool([text] { return TextSamples::of(text); });
}

// A file on its way into the library.
struct Arrival {
    QString path;
    // As the user knows it, also without the number of a second download.
    QStringList fileNames;
    // What it is to be called: the name of its folder may stand in front.
    QString name;
    std::shared_ptr<const BookFile> content;
};

// The name under which the library keeps a file, and its row if it has one.
struct Place {
    QString fileName;
    BookPtr known;
};

// All that may hold an older edition of the file: those of its very name first, and of these the one that is read furthest.
Task<QList<Place>> placesLike(Arrival file)
{
    QStringList names {storedFileName(file.name)};
    for (const QString& fileName : file.fileNames)
        names.append(storedFileName(fileName));
    QList<Place> places;
    for (const QString& url : co_await Dbm::book().getFiles(file.fileNames, names)) {
        // A damaged row gives none.
        if (!BookProps::file(BookFields {.bookUrl = url}).isEmpty())
            places.append({url, co_await Dbm::book().get(url)});
    }
    std::ranges::sort(places, std::greater(), [&](const Place& place) {
        return place.known ? std::pair(place.known->origin == file.name, place.known->durChapterIndex)
                           : std::pair(false, qint64(0));
    });
    // One without a row.
    for (const QString& name : names) {
        if (std::ranges::count(places, name, &Place::fileName) == 0 && Folder::book().existsSync(name))
            places.append({name, nullptr});
    }
    co_return QList<Place>(places);
}

Task<bool> isEdition(Arrival file, Place place)
{
    const QString path = Folder::book().filePath(place.fileName);
    TextSamples samples = co_await runOnPool([path] { return TextSamples::of(textOf(path)); });
    if (samples.isEmpty() && place.known)
        samples = co_await samplesOfStored(place.known);
    if (samples.isEmpty())
        co_return !QFileInfo::exists(path);
    co_return co_await runOnPool([=] { return samples.recurIn(file.content->text()); });
}

// Another edition takes the old one's place, another novel one of its own.
Task<Place> placeFor(Arrival file, QStringList cameIn)
{
    const QList<Place> places = co_await placesLike(file);
    const auto same = co_await runOnPool([=] {
        return std::ranges::find_if(places, [&](const Place& place) {
            return haveSameContent(file.path, Folder::book().filePath(place.fileName));
        }) - places.begin();
    });
    if (same < places.size())
        co_return Place(places[same]);
    for (const Place& place : places) {
        if (!cameIn.contains(place.fileName) && co_await isEdition(file, place))
            co_return Place(place);
    }
    const QFileInfo name(storedFileName(file.name));
    QString free = name.fileName();
    for (int i = 1; Folder::book().existsSync(free) || co_await Dbm::book().get(free); ++i)
        free = name.completeBaseName() + '_' + QString::number(i) + '.' + name.suffix();
    co_return Place {free, nullptr};
}

// Whoever waits here goes on one after another.
class Turns {
public:
    // The next one's turn comes when the result is dropped.
    Task<std::shared_ptr<void>> next()
    {
        const std::optional<Deferred<>> before = std::exchange(m_last, Deferred<>());
        std::shared_ptr<void> turn(nullptr, [end = *m_last](void*) { end.resolve(); });
        if (before)
            co_await *before;
        co_return std::shared_ptr<void>(turn);
    }
    // Until those who wait now have had theirs.
    Task<> allDone()
    {
        if (const auto last = m_last)
            co_await *last;
    }

private:
    std::optional<Deferred<>> m_last;
};

// Each load works hard.
Turns loads;
// Two files of one name would both find it free.
Turns arrivals;

Task<> loadChapters(QString bookUrl, std::shared_ptr<const BookFile> file, bool isKnown)
{
    const BookOnRead::Load load(bookUrl);
    const auto turn = co_await loads.next();
    try {
        // As it is by now: it may have been renamed, read or deleted.
        const BookPtr book = co_await Dbm::book().get(bookUrl);
        if (book && !load.token().isCancelled()) {
            book->file = file;
            co_await BookOnRead::api_getChapters(book);
            if (isKnown)
                Event::bus().fire(EditionEvent {bookUrl});
        }
    } catch (...) {
        qWarning().noquote() << "loading" << bookUrl << "failed:" << currentErrorText();
    }
}

}

Task<QString> importLocalBook(QString path, QString name, QStringList cameIn)
{
    const auto turn = co_await arrivals.next();
    const BookFormat& format = BookFormat::ofFile(path);
    // A text that has been read waits for its load: never more than one at a time.
    if (!format.isPlainText)
        co_await loads.allDone();
    const auto content = co_await runOnPool([=] { return format.open(path); });

    // Browsers number what they have loaded before.
    static const Regex copyNumber(u"(?<=.)\\s*\\(\\d+\\)(?=\\.\\w+$)"_qs);
    QStringList fileNames {StringExt::urlDecoded(QFileInfo(path).fileName())};
    if (const QString first = copyNumber.replace(fileNames[0], QString()); first != fileNames[0])
        fileNames.append(first);
    const Place place = co_await placeFor({path, fileNames, name, content}, cameIn);
    const QString copy = Folder::book().filePath(place.fileName);
    co_await runOnPool([=] {
        if (!haveSameContent(path, copy))
            copyInto(Folder::book(), path, place.fileName);
    });

    BookPtr book = place.known;
    if (!book) {
        book = format.newBook(name);
        book->bookUrl = place.fileName;
    } else {
        // Of the same file, too: an older version of the program may have made the texts.
        co_await BookOnRead::loadsEnded(book->bookUrl);
        co_await Dbm::chapter().setAside(book->bookUrl);
        co_await Dbm::content().removeBook(book->bookUrl);
    }
    if (!place.known || !book->shelf)
        co_await BookUtils::shift(book, true);
    start(loadChapters(book->bookUrl, content, bool(place.known)), QStringLiteral("loading an imported book"));
    co_return copy;
}

Task<> importedBooksLoaded() { co_await loads.allDone(); }

bool isFileMissing(const BookFields& book)
{
    const QString path = BookProps::file(book);
    return BookFormat::of(BookOnRead::family(book)) && !path.isEmpty() && !QFileInfo::exists(path);
}

Task<bool> chooseMissingFile(BookPtr book)
{
    const QStringList paths
        = co_await Screen::shared().pickFiles({'.' + QFileInfo(book->bookUrl).suffix()}, Trans::tr("book_chooseFile"));
    if (paths.isEmpty())
        co_return false;
    const TextSamples samples = co_await samplesOfStored(book);
    try {
        co_await runOnPool([=, path = paths.first(), name = book->bookUrl] {
            const auto file = BookFormat::ofFile(path).open(path);
            // Place, bookmarks and texts would go for those of another novel.
            if (!samples.isEmpty() && !samples.recurIn(file->text()))
                throw ImportError("book_otherFile");
            copyInto(Folder::book(), path, name);
        });
        co_return true;
    } catch (...) {
        Screen::shared().toast(importFailure(), ToastKind::error);
    }
    co_return false;
}

Task<bool> canReadAnew(BookPtr book)
{
    const QString path = BookProps::file(*book);
    if (isFileMissing(*book)) {
        const Question question {Trans::tr("common_prompt"), Trans::tr("book_fileMissing"),
            {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("book_chooseFile")}}};
        if (co_await Screen::shared().ask(question) != 1 || !co_await chooseMissingFile(book))
            co_return false;
    }
    try {
        book->file = co_await runOnPool([path] { return BookFormat::ofFile(path).open(path); });
        co_return true;
    } catch (...) {
        Screen::shared().toast(importFailure(), ToastKind::error);
    }
    co_return false;
}

}
