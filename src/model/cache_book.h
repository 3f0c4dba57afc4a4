// The job of caching a whole book for reading offline.
#pragma once

#include "base/json.h"

#include <QProperty>

#include <memory>

namespace reader {

struct BookFields;

struct CacheBookFields {
    QString bookUrl;
    QString bookName;
    QString sourceName;
    QString author;
    qint64 totalChapterNum = 0;
    qint64 cachedChapterNum = 0;
    // Milliseconds since 1970; `completeAt` is 0 while chapters are missing.
    qint64 createAt = 0;
    qint64 updateAt = 0;
    qint64 completeAt = 0;
};

class CacheBook;
using CacheBookPtr = std::shared_ptr<CacheBook>;

class CacheBook : public CacheBookFields {
public:
    explicit CacheBook(CacheBookFields fields);

    static CacheBookPtr empty() { return std::make_shared<CacheBook>(CacheBookFields {}); }
    Json toJson() const;
    QString toString() const { return toText(toJson()); }

    QProperty<bool> isCaching {false};
    // 0 to 1, and the same as a text such as "5/10".
    QProperty<double> progress;
    QProperty<QString> progressText;
};

namespace CacheBookExt {
// A new job for the book.
CacheBookPtr toCacheBook(const BookFields& book);
}

}
