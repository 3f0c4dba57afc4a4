// One hit of one source for one keyword.
#pragma once

#include "base/json.h"

#include <memory>

namespace reader {

class Book;

struct SearchBook {
    QString bookUrl;
    QString origin;
    QString originName;
    QString keyword;
    qint64 type = 0;
    QString name;
    QString author;
    QString kind;
    QString coverUrl;
    QString intro;
    // As the source writes it.
    QString wordCount;
    QString latestChapterTitle;
    QString tocUrl;
    // When the hit was found, in milliseconds since 1970.
    qint64 time = 0;
    QString variable;
    qint64 originOrder = 0;
    QString chapterWordCountText;
    // -1 when unknown, like the source's response time in milliseconds.
    qint64 chapterWordCount = -1;
    qint64 respondTime = -1;
    QString reserved;
    // Written to JSON, but neither read from it nor stored.
    qint64 sourceWeight = 0;

    // Never fails: reading stops at the first key of a wrong kind, and what was read until then stays.
    static SearchBook fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    // What the hit tells of the book, and the marks of its source.
    std::shared_ptr<Book> toBook() const;
};

namespace BookExtra {
// The book as a hit, without a keyword, a time and the marks of the source: the search knows them.
SearchBook searchBook(const Book& book);
}

}
