// The chapters of a file are others now: where its reader, its listener and the bookmarks are in the new ones. They stay with
// their words, wherever these stand; where the words have gone, the old place in the text counts.
#pragma once

#include "books/same_words.h"
#include "model/chapter.h"
#include "store/book_dbm.h"

namespace reader {

class RecutPlaces {
public:
    // The chapters of now have their texts. Takes a while for a long book. `hasPlace`: somebody was in the book, though no former
    // chapters are known, as after a restore.
    RecutPlaces(const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool hasPlace = false);

    bool areFormer(const QList<ChapterPtr>& chapters) const;
    // The former addresses by the present ones.
    const QHash<QString, QString>& formerUrls() const { return m_formerUrls; }

    struct Spot {
        qint64 chapter = 0;
        BookProps::Place place;
    };
    // A place in the former chapter of that number and title. Old lists may lack it.
    Spot find(qint64 chapter, const QString& title, const BookProps::Place& place) const;

    void move(PlacesInChapters& places) const;
    // Moves only the place where the book is read.
    void move(BookFields& book) const;

private:
    // The present number of the chapter, whatever it was.
    std::optional<qint64> numberOf(qint64 chapter, const QString& title) const;
    // Finds a place of a chapter that is none any more.
    Spot inText(qint64 chapter, qint64 start) const;
    void move(QList<Bookmark>& bookmarks) const;
    void move(SpeechRecord& heard, BookFields& book) const;

    const QList<ChapterFields> m_before;
    const QList<ChapterFields> m_chapters;
    // The present numbers by the former ones.
    QHash<qint64, qint64> m_numbers;
    QHash<QString, QString> m_formerUrls;
    WordsInBook m_words;
};

}
