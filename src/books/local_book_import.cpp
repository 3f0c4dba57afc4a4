#include "books/local_book_import.h"

#include "base/charset.h"
#include "base/events.h"
#include "base/import_types.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_on_epub.h"
#include "books/book_on_read.h"
#include "books/book_on_txt.h"
#include "books/book_utils.h"
#include "books/epub_file.h"
#include "books/file_copy.h"
#include "books/import_error.h"
#include "books/stored_name.h"
#include "model/book_props.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

// Pictures and programs hold control characters, texts hardly any.
void refuseNoText(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(file.errorString());
    const QByteArray head = file.read(4096);
    if (head.isEmpty())
        throw ImportError("import_failure_empty");
    if (charset::detect(head).startsWith(u"utf"))
        return;
    const auto controls = std::ranges::count_if(head, [](uchar byte) { return byte < 0x20 && (byte < '\t' || byte > '\r'); });
    if (controls * 100 > head.size())
        throw ImportError("import_failure_noText");
}

// Throws Error for a file that holds no book. An EPUB's content is for the book's next load, which needn't read it again.
Deferred<std::shared_ptr<const EpubFile>> readLocalBook(QString path)
{
    return runOnPool([path] {
        if (FileExt::extension(path) == u".epub")
            return std::make_shared<const EpubFile>(EpubFile::read(path));
        refuseNoText(path);
        return std::shared_ptr<const EpubFile>();
    });
}

// The name under which the library keeps the file, and its row if it has one. Another book's name is left alone.
struct Place {
    QString fileName;
    BookPtr known;
};

Task<Place> placeFor(QString name)
{
    const QFileInfo info(name);
    const QString extension = '.' + info.suffix();
    // Where the book lies if it once had to make way.
    Place place {StringExt::md5Code(name) + extension, nullptr};
    place.known = co_await Dbm::book().get(place.fileName);
    if (place.known)
        co_return Place(place);
    const QString clean = storedName(info.completeBaseName()) + extension;
    const BookPtr found = co_await Dbm::book().get(clean);
    const bool isOther = found && found->origin != name && found->origin != found->bookUrl;
    co_return isOther ? Place(place) : Place {clean, found};
}

// The end of the last load.
Deferred<>& lastLoad()
{
    static Deferred<> last = [] {
        const Deferred<> none;
        none.resolve();
        return none;
    }();
    return last;
}

// One book after another: each load works hard.
Task<> loadChapters(QString bookUrl, std::shared_ptr<const EpubFile> epub, bool isKnown)
{
    const BookOnRead::Load load(bookUrl);
    const Deferred<> before = std::exchange(lastLoad(), Deferred<>());
    const Deferred<> done = lastLoad();
    co_await before;
    try {
        // As it is by now: it may have been renamed, read or deleted.
        const BookPtr book = co_await Dbm::book().get(bookUrl);
        if (book && !load.token().isCancelled()) {
            book->epub = epub;
            co_await BookOnRead::api_getChapters(book);
            if (isKnown)
                Event::bus().fire(EditionEvent {bookUrl});
        }
    } catch (...) {
        qWarning().noquote() << "loading" << bookUrl << "failed:" << currentErrorText();
    }
    done.resolve();
}

}

Task<QString> importLocalBook(QString path, QString name)
{
    const bool isEpub = FileExt::extension(path) == u".epub";
    // Its text waits for its load: never more than one at a time.
    if (isEpub)
        co_await lastLoad();
    const auto epub = co_await readLocalBook(path);

    const Place place = co_await placeFor(name);
    const QString copy = Folder::book().filePath(place.fileName);
    co_await runOnPool([=] {
        if (!haveSameContent(path, copy))
            copyInto(Folder::book(), path, place.fileName);
    });

    BookPtr book = place.known;
    if (!book) {
        book = isEpub ? bookFromEpub(name) : bookFromTxt(name);
        book->bookUrl = place.fileName;
    } else {
        // Of the same file, too: an older version of the program may have made the texts.
        BookOnRead::endLoads({book->bookUrl});
        co_await Dbm::chapter().setAside(book->bookUrl);
        co_await Dbm::content().removeBook(book->bookUrl);
    }
    if (!place.known || !book->shelf)
        co_await BookUtils::shift(book, true);
    start(loadChapters(book->bookUrl, epub, bool(place.known)), QStringLiteral("loading an imported book"));
    co_return copy;
}

Task<bool> canReadAnew(BookPtr book)
{
    const QString path = BookProps::file(*book);
    try {
        book->epub = co_await readLocalBook(path);
        co_return true;
    } catch (...) {
        const QString reason = QFileInfo::exists(path) ? importFailure() : Trans::tr("book_fileMissing");
        Screen::shared().toast(reason, ToastKind::error);
    }
    co_return false;
}

}
