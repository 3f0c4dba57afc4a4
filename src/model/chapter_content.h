// The stored text of one chapter.
#pragma once

#include "base/json.h"

namespace reader {

class Chapter;

struct ChapterContent {
    QString url;
    QString bookUrl;
    QString title;
    // As loaded, without the title at its beginning.
    QString content;
    // After Chinese conversion and replace rules; empty when there is none.
    QString pureTitle;
    QString pureContent;

    // Also trims the chapter's own text and takes the title off its beginning.
    static ChapterContent formChapter(Chapter& chapter);
    // The chapter as it stands.
    static ChapterContent of(const Chapter& chapter);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
