#include "books/local_book_import.h"

#include "base/charset.h"
#include "base/import_types.h"
#include "base/string_ext.h"
#include "books/book_on_epub.h"
#include "books/book_on_read.h"
#include "books/book_on_txt.h"
#include "books/book_utils.h"
#include "books/epub_file.h"
#include "books/file_copy.h"
#include "books/stored_name.h"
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
        throw Error(QStringLiteral("nothing in it"));
    if (charset::detect(head).startsWith(u"utf"))
        return;
    const auto controls = std::ranges::count_if(head, [](uchar byte) { return byte < 0x20 && (byte < '\t' || byte > '\r'); });
    if (controls * 100 > head.size())
        throw Error(QStringLiteral("no text"));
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

// One book after another: each load works hard.
Task<> loadChapters(BookPtr book)
{
    static Deferred<> last = [] {
        const Deferred<> none;
        none.resolve();
        return none;
    }();
    const Deferred<> before = std::exchange(last, Deferred<>());
    const Deferred<> done = last;
    co_await before;
    try {
        co_await BookOnRead::api_getChapters(book);
    } catch (...) {
        qWarning().noquote() << "loading" << book->bookUrl << "failed:" << currentErrorText();
    }
    done.resolve();
}

}

Task<> importLocalBook(QString path)
{
    const bool isEpub = FileExt::extension(path) == u".epub";
    co_await runOnPool([=] { isEpub ? void(EpubFile::read(path)) : refuseNoText(path); });

    const QString name = StringExt::urlDecoded(QFileInfo(path).fileName());
    const Place place = co_await placeFor(name);
    const bool isChanged = co_await runOnPool([path, fileName = place.fileName] {
        const bool isSame = haveSameContent(path, Folder::book().filePath(fileName));
        if (!isSame)
            copyInto(Folder::book(), path, fileName);
        return !isSame;
    });

    BookPtr book = place.known;
    if (!book) {
        book = isEpub ? bookFromEpub(name) : bookFromTxt(name);
        book->bookUrl = place.fileName;
    } else if (isChanged) {
        co_await Dbm::chapter().remove(book->bookUrl);
        co_await Dbm::content().removeBook(book->bookUrl);
    }
    if (!place.known || !book->shelf)
        co_await BookUtils::shift(book, true);
    start(loadChapters(book), QStringLiteral("loading an imported book"));
}

}
