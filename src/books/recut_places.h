// A plain-text novel that is cut into other chapters: reader, listener and bookmarks stay with their words.
#pragma once

#include "model/book.h"
#include "model/bookmark.h"
#include "model/speech_record.h"

namespace reader {

class RecutPlaces {
public:
    // Before the chapters change.
    static Task<RecutPlaces> of(BookPtr book);
    // From the chapters that an import has set aside, of which the reader was in that one; none when the text is another one, or
    // cut as it was.
    static Task<std::optional<RecutPlaces>> ofSetAside(BookPtr book, qint64 reader);
    // Where they are in the new chapters of the book, which has its text.
    Task<QList<Bookmark>> bookmarksIn(BookPtr book) const;
    void setChapter(Book& book) const;
    // Once the new texts are stored: to the page.
    Task<> moveTo(BookPtr book) const;

private:
    // In a chapter as it was laid out.
    struct Spot {
        ChapterFields chapter;
        QString text;
        qint64 start = 0;
    };
    void setReader(const BookFields& book, const Chapter& chapter);
    void setListener(const SpeechRecord& record, const Chapter& chapter);
    // In the whole text.
    static qint64 placeIn(const QString& text, const Spot& spot);
    // In the new chapters.
    static Task<Spot> found(BookPtr book, Spot before);

    QList<ChapterFields> m_chapters;
    // None on a cover.
    std::optional<Spot> m_reader;
    // None when nobody has listened.
    std::optional<Spot> m_listener;
    // The number of the chapter that was heard.
    qint64 m_heard = 0;
};

}
