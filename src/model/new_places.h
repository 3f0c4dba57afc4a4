// A book's chapters are others now: where everybody is who was in the former ones.
#pragma once

#include "model/book.h"
#include "model/speech_record.h"

#include <QHash>

namespace reader {

class NewPlaces {
public:
    // `former` has the place where each chapter of now stood before. New ones are missing.
    NewPlaces(QList<ChapterFields> before, QList<ChapterFields> now, const QHash<qsizetype, qsizetype>& former);

    // Who was in a chapter that is gone comes behind the one before it, and so does who was at the end.
    qint64 of(qint64 place) const { return m_places.value(place, place); }
    // Where these former chapters are now, by their addresses. Those that are gone are missing.
    QStringList urlsOf(const QSet<QString>& formerUrls) const;
    // Whether the chapters of now begin behind it, or end before it. Who was at the end was in the last chapter.
    bool isOutside(qint64 place) const;
    // Takes the reader of the book along. False when the place is from some other list.
    bool move(BookFields& book) const;
    void move(SpeechRecord& heard) const;

private:
    const QList<ChapterFields> m_before;
    const QList<ChapterFields> m_now;
    QList<qint64> m_places;
    QSet<qint64> m_gone;
    // Those of them of which the chapters of now come to their end before.
    QSet<qint64> m_behindEnd;
};

}
