#include "books/book_on_read.h"

#include "settings/trans.h"

#include <QFileInfo>

namespace reader {

BookFamily BookOnRead::family(const BookFields& book)
{
    if (book.origin.startsWith(QLatin1String("http")))
        return BookFamily::source;
    if (book.bookUrl.startsWith(QLatin1String("http")))
        return BookFamily::web;
    const QString extension = QFileInfo(book.origin).suffix().toLower();
    if (extension == QLatin1String("txt"))
        return BookFamily::txt;
    return extension == QLatin1String("epub") ? BookFamily::epub : BookFamily::unsupported;
}

bool BookOnRead::isWeb(const BookFields& book) { return isNetwork(family(book)); }

bool BookOnRead::coverEmbedded(const BookFields& book) { return family(book) == BookFamily::epub; }

QString BookOnRead::displayOrigin(const BookFields& book)
{
    if (!book.originName.isEmpty())
        return book.originName;
    switch (family(book)) {
    case BookFamily::web:
        return QStringLiteral("WEB");
    case BookFamily::txt:
        return QStringLiteral("TXT");
    case BookFamily::epub:
        return QStringLiteral("EPUB");
    default:
        return Trans::tr(QStringLiteral("common_unknown"));
    }
}

}
