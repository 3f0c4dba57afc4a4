// A chapter in which a search of the book has found something.
#pragma once

#include "base/json.h"

namespace reader {

struct FtsResult {
    // The chapter's address and title.
    QString url;
    QString bookUrl;
    QString title;
    // After Chinese conversion and replace rules; empty before they were applied.
    QString pureTitle;
    // What stands around the first place, in the stored and in the processed text.
    QString content;
    QString pureContent;
    // In characters from 1; 0 when it stands there in another case only.
    qint64 pos = 0;
    qint64 purePos = 0;

    static FtsResult fromJson(const Json& json);
    const QString& showTitle() const { return pureTitle.isEmpty() ? title : pureTitle; }
    const QString& excerpt() const { return pureContent.isEmpty() ? content : pureContent; }
};

}
