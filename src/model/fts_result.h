// A chapter in which a search of the book has found something.
#pragma once

#include <QString>

namespace reader {

struct FtsResult {
    // The chapter's address and title.
    QString url;
    QString title;
    // After Chinese conversion and replace rules; empty before they were applied.
    QString pureTitle;
    // What stands around the first place, in the raw and in the processed text.
    QString content;
    QString pureContent;
    // In characters, not UTF-16 units, from 1; 0 when it isn't there. There is no text then.
    qint64 pos = 0;
    qint64 purePos = 0;

    const QString& showTitle() const { return pureTitle.isEmpty() ? title : pureTitle; }
    // Paragraphs run on: their ends would tear a row apart.
    QString excerpt() const { return (pureContent.isEmpty() ? content : pureContent).simplified(); }
};

}
