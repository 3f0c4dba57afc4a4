#include "books/book_on_source.h"

#include "books/book_services.h"
#include "books/stored_book_props.h"
#include "rules/source_http.h"
#include "settings/trans.h"

namespace reader {

Task<> BookOnSource::loadFromSource(BookPtr book, OnChapters onChapters)
{
    const BookSourcePtr source = co_await BookProps::getBookSource(book);
    if (!source)
        throw Error(Trans::tr(QStringLiteral("book_webIsUnsupported")));
    // Sources of audio books tell the voices there.
    if (source->bookSourceType == 1)
        source->ruleBookInfo.ttsDice = QStringLiteral("$.book_tts_dice");
    co_await SourceHttp::updateBook(source, book, std::move(onChapters));
}

Task<> ChapterOnSource::loadContentFromSource(ChapterPtr chapter, BookPtr book)
{
    if (const BookSourcePtr source = co_await BookProps::getBookSource(book))
        chapter->content = co_await SourceHttp::getChapterContent(source, chapter, book);
    else
        co_await BookServices::loadContentFromWeb(chapter, book);
}

}
