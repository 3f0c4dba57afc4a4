// Finds a place again after the text around it has changed: by the words that stand there.
#pragma once

#include "model/book_props.h"

namespace reader {

// So many characters of the words at a place are kept with a book, which is written at every turn.
inline constexpr qint64 kKeptWords = 240;

// The place with the words that begin there.
BookProps::Place placeAt(const QString& chapterUrl, const QString& text, qint64 start);

// Where the place's words begin in the chapter's text as it is now. Of those that have gone, the first ones behind them count;
// among repeated ones, those nearest to the old count. Converted ones are found once the table for that is loaded.
qint64 foundIn(const QString& text, const BookProps::Place& place);

// A whole book in which words are looked for that may stand in another chapter by now.
class WordsInBook {
public:
    struct Spot {
        qint64 chapter = 0;
        qint64 start = 0;
        // The length of the chapter.
        qint64 length = 0;
    };
    explicit WordsInBook(QStringList chapters);

    // Where the words stand nearest to the old place, whatever chapter that title is; none when they have gone. `isWhole`: it
    // isn't enough that a part of them is there.
    std::optional<Spot> find(const QString& words, const QString& title, Spot near, bool isWhole) const;

private:
    Spot firstOf(const QString& words, qint64 found) const;

    QStringList m_chapters;
    // The letters of the whole book, and where each chapter begins there.
    QString m_letters;
    QList<qint64> m_starts;
};

}
