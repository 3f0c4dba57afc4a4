// Where somebody has stopped listening to a book whose chapters get other numbers: it stays with the chapter.
#pragma once

#include "model/book.h"
#include "model/speech_record.h"

namespace reader {

class ListenerPlace {
public:
    // Before the chapters change. None when nobody has listened.
    static Task<std::optional<ListenerPlace>> of(QString bookUrl);
    // In the new chapters.
    Task<> moveTo(BookPtr book) const;

private:
    SpeechRecord m_record;
    QList<ChapterPtr> m_chapters;
};

}
