// A plain-text novel that is cut into other chapters: the reader and the bookmarks stay with their words.
#pragma once

#include "model/book.h"
#include "model/bookmark.h"

namespace reader {

class RecutPlaces {
public:
    // Before the chapters change.
    static Task<RecutPlaces> of(BookPtr book);
    // Once the book has its new ones.
    Task<> moveTo(BookPtr book) const;

private:
    QList<ChapterFields> m_chapters;
    // The chapter in which the reader is, as it was laid out, and how much of that was read; none on a cover.
    std::optional<ChapterFields> m_current;
    QString m_text;
    qint64 m_start = 0;
};

}
