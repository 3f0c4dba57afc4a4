// What sites say instead of a chapter's text, or where it breaks off, to those who haven't signed in or paid, or come too often.
#pragma once

#include "model/book.h"
#include "model/chapter_content.h"

namespace reader::RefusedText {

// Whether the text is nothing but such words: each sentence says that there is none.
bool isAll(const QString& text);
// Whether the text ends with such words. A chapter may as well end so.
bool isLast(const QString& text);
// What stands above them, without the dots with which sites break off.
QString withoutLast(QString text);

// The user may have signed in for the source with that key, or at the site of that domain.
void noteSignIn(const QString& origin);
// Whether the stored text ends so, and its site wasn't asked for the chapter since the user has signed in.
bool mayComeWhole(const BookFields& book, const ChapterContent& stored);
// The addresses of all such chapters of the book.
Task<QSet<QString>> chaptersToAsk(BookFields book);
// The site has answered with a text like that, or with none.
void noteAsked(const BookFields& book, const QString& chapterUrl);

}
