/*
 * Looks file names and families up in the table of book file types; the first fitting row wins, so
 * "A.EPUB" gives epub whatever its case.
 */
#include "base/book_family.h"

namespace reader {

BookFamily familyOfFile(const QString& fileName)
{
    for (const BookFileType& type : bookFileTypes) {
        if (fileName.endsWith(QLatin1String(type.extension), Qt::CaseInsensitive))
            return type.family;
    }
    return BookFamily::unsupported;
}

QString labelOf(BookFamily family)
{
    for (const BookFileType& type : bookFileTypes) {
        if (type.family == family)
            return QString::fromLatin1(type.label);
    }
    return {};
}

}
