// Novels on any web site, without a source for it.
#pragma once

#include "model/book.h"
#include "model/story.h"

namespace reader {

namespace BookOnWeb {

// Gives the chapters anew with each page of the contents, and each chapter as the same object.
Task<> loadFromWeb(BookPtr book, OnChapters onChapters);

// A new book, not yet stored, from a page of it, which lies at the address. Fails when the page is no part of a book, or
// when the book's contents can't be found. From the page of a chapter one reads on there.
Task<BookPtr> fromStory(Story story, QString address);

// The place of the chapter from whose page the book was made, when the library has the book. None where one reads on anyway.
Task<std::optional<qint64>> knownPlace(BookPtr book);

// Takes over what the page tells of the book; what is empty there stays as it was.
void mesh(Book& book, const StoryBook& info);

}

namespace ChapterOnWeb {

// Fails when a page of the chapter doesn't come: half a text is none.
Task<> loadContentFromWeb(ChapterPtr chapter, BookPtr book);

// The text on the page of a chapter that its source couldn't give. Empty unless the page has that chapter: sites answer with a
// login or an error, too.
Task<QString> readPage(ChapterPtr chapter, BookPtr book);

}

}
