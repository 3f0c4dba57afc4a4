// Where read-aloud stopped in each book, and how long the user has listened to it.
#pragma once

#include "model/book_props.h"
#include "model/new_places.h"
#include "model/speech_record.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class SpeechRecordDbm {
public:
    explicit SpeechRecordDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<std::optional<SpeechRecord>> get(QString bookUrl) const;
    Task<QStringList> getBookUrls() const;

    // Adds the milliseconds just listened, and notes the place. Returns the new row's id, or how many rows changed.
    Task<qint64> record(QString bookUrl, QString bookName, qint64 chapterIdx, qint64 duration, double progress) const;
    // The same for a voice, which may have an older list of chapters than the library. The book keeps the words of a place that
    // has any: the progress is another one when the text changes.
    Task<qint64> record(QString bookUrl, QString bookName, ChapterPtr chapter, qint64 duration, double progress,
        BookProps::Place place = {}) const;
    // The chapter has another number now, or the place lies in another one. Nothing happens when more was heard since.
    Task<qint64> move(QString bookUrl, qint64 from, qint64 to, double progress) const;
    // Another edition of the book is heard on from the same place, within another write.
    static void copy(store::Connection& connection, const QString& from, const BookFields& to, const NewPlaces& places);
    Task<qint64> remove(QString bookUrl) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
