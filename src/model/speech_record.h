// Where read-aloud stopped in a book, and how long the user has listened to it.
#pragma once

#include "base/json.h"

namespace reader {

struct SpeechRecord {
    QString bookUrl;
    QString bookName;
    qint64 chapterIdx = 0;
    // 0 to 1 within the chapter.
    double progress = 0;
    // Milliseconds since 1970, and in all.
    qint64 firstRead = 0;
    qint64 lastRead = 0;
    qint64 duration = 0;

    Json toJson() const
    {
        return {{"bookUrl", bookUrl}, {"bookName", bookName}, {"chapterIdx", chapterIdx}, {"progress", progress},
            {"firstRead", firstRead}, {"lastRead", lastRead}, {"duration", duration}};
    }
    QString toString() const { return toText(toJson()); }
};

}
