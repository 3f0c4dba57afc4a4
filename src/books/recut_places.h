// A plain-text novel that is cut into other chapters: the reader and the bookmarks stay with their words.
#pragma once

#include "model/book.h"
#include "model/bookmark.h"

namespace reader {

class RecutPlaces {
public:
    // Before the chapters change.
    static Task<RecutPlaces> of(BookPtr book);
    // From the chapters that an import has set aside; none when the text is another one, or cut as it was.
    static Task<std::optional<RecutPlaces>> ofSetAside(BookPtr book);
    // Where they are in the new chapters of the book, which has its text.
    Task<QList<Bookmark>> bookmarksIn(BookPtr book) const;
    void setChapter(Book& book) const;
    // Once the new texts are stored: to the page.
    Task<> moveTo(BookPtr book) const;

private:
    // In the whole text.
    qint64 placeIn(const QString& text) const;

    QList<ChapterFields> m_chapters;
    // The chapter in which the reader is, as it was laid out, and how much of that was read; none on a cover.
    std::optional<ChapterFields> m_current;
    QString m_text;
    qint64 m_start = 0;
};

}
