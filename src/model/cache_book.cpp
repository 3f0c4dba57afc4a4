/*
 * Makes caching jobs from stored fields or from a book, and writes the stored part as JSON.
 */
#include "model/cache_book.h"

#include "model/book.h"

#include <QDateTime>

namespace reader {

// The base is filled first, so progress reads members that are already set. The divisor is at
// least 1: 5 of 10 gives 0.5, and a job without chapters gives 0.
CacheBook::CacheBook(CacheBookFields fields)
    : CacheBookFields(std::move(fields))
    , progress(double(cachedChapterNum) / double(std::max<qint64>(totalChapterNum, 1)))
{
}

Json CacheBook::toJson() const
{
    return {{"bookUrl", bookUrl}, {"bookName", bookName}, {"sourceName", sourceName}, {"author", author},
        {"totalChapterNum", totalChapterNum}, {"cachedChapterNum", cachedChapterNum}, {"createAt", createAt},
        {"updateAt", updateAt}, {"completeAt", completeAt}};
}

CacheBookPtr CacheBookExt::toCacheBook(const BookFields& book)
{
    // Read once, so both times of a new job are equal.
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    return std::make_shared<CacheBook>(CacheBookFields {
        .bookUrl = book.bookUrl,
        .bookName = book.name,
        .sourceName = book.originName,
        .author = book.author,
        .totalChapterNum = book.totalChapterNum,
        .createAt = now,
        .updateAt = now,
    });
}

}
