/*
 * Turns search hits into JSON and back, and into books and back. SearchBook::fromJson fills a hit
 * key by key and keeps a partial one after an error. toBook and BookExtra::searchBook both go
 * through copyShared, once in each direction, so a field that both types are to exchange belongs
 * there.
 */
#include "model/search_book.h"

#include "base/task.h"
#include "model/book.h"
#include "model/json_fields.h"

namespace reader {

using namespace jsonFields;

namespace {
// What a book and a hit both hold.
template <typename From, typename To> void copyShared(const From& from, To& to)
{
    to.bookUrl = from.bookUrl;
    to.origin = from.origin;
    to.originName = from.originName;
    to.type = from.type;
    to.name = from.name;
    to.author = from.author;
    to.kind = from.kind;
    to.coverUrl = from.coverUrl;
    to.intro = from.intro;
    to.wordCount = from.wordCount;
    to.latestChapterTitle = from.latestChapterTitle;
    to.tocUrl = from.tocUrl;
    to.variable = from.variable;
    to.originOrder = from.originOrder;
}
}

// The order of the reads decides what survives an error: if "name" throws, bookUrl to type are
// kept, while the name and all that follows keep their initial values.
SearchBook SearchBook::fromJson(const Json& map)
{
    SearchBook book;
    try {
        object(map);
        book.bookUrl = text(map, "bookUrl");
        book.origin = text(map, "origin");
        book.originName = text(map, "originName");
        book.keyword = text(map, "keyword");
        book.type = looseNumber(map, "type");
        book.name = text(map, "name");
        book.author = text(map, "author");
        book.kind = text(map, "kind");
        book.coverUrl = text(map, "coverUrl");
        book.intro = text(map, "intro");
        book.wordCount = text(map, "wordCount");
        book.latestChapterTitle = text(map, "latestChapterTitle");
        book.tocUrl = text(map, "tocUrl");
        book.time = looseNumber(map, "time");
        book.variable = text(map, "variable");
        book.originOrder = looseNumber(map, "originOrder");
        book.chapterWordCountText = text(map, "chapterWordCountText");
        // The -1 matches the member's initial value and means unknown; a 0 would pass for a real
        // count.
        book.chapterWordCount = looseNumber(map, "chapterWordCount", -1);
        book.respondTime = looseNumber(map, "respondTime", -1);
        book.reserved = text(map, "reserved");
    } catch (...) {
        // The warning is the only sign of a failure, as the caller gets a partial hit in the same
        // way as a whole one.
        qWarning().noquote() << "SearchBook.fromJson: " + currentErrorText();
    }
    return book;
}

Json SearchBook::toJson() const
{
    return {{"bookUrl", bookUrl}, {"origin", origin}, {"originName", originName}, {"keyword", keyword}, {"type", type},
        {"name", name}, {"author", author}, {"kind", kind}, {"coverUrl", coverUrl}, {"intro", intro}, {"wordCount", wordCount},
        {"latestChapterTitle", latestChapterTitle}, {"tocUrl", tocUrl}, {"time", time}, {"variable", variable},
        {"originOrder", originOrder}, {"chapterWordCountText", chapterWordCountText}, {"chapterWordCount", chapterWordCount},
        {"respondTime", respondTime}, {"reserved", reserved}, {"sourceWeight", sourceWeight}};
}

BookPtr SearchBook::toBook() const
{
    auto book = std::make_shared<Book>();
    copyShared(*this, *book);
    // These two stay out of copyShared because it also serves searchBook, whose hits must keep -1
    // and 0 here until the search sets them.
    book->respondTime = respondTime;
    book->sourceWeight = sourceWeight;
    return book;
}

SearchBook BookExtra::searchBook(const Book& book)
{
    SearchBook hit;
    copyShared(book, hit);
    return hit;
}

}
