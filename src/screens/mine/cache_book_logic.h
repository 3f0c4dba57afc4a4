// The jobs that make books readable without a network, under the dates on which they last ran.
#pragma once

#include "books/cache_book_service.h"
#include "ui/lists/dated_list.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class CacheBookLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* jobs READ jobs CONSTANT)
    Q_PROPERTY(QVariantList periods MEMBER m_periods NOTIFY changed)
    Q_PROPERTY(bool loading READ isLoading NOTIFY changed)

public:
    // The chapters that the user wants of a book; none when they changed their mind.
    static Task<std::optional<CacheBookService::Range>> chooseRange(BookPtr book);

    RecordModel* jobs() { return &m_jobs; }
    const QVariantList& periods() const { return m_periods; }
    bool isLoading() const { return m_service.isLoading(); }

    // These take the address of the book.
    Q_INVOKABLE void toggleCache(const QString& url);
    Q_INVOKABLE void reset(const QString& url);
    Q_INVOKABLE void exportBook(const QString& url);
    Q_INVOKABLE void remove(const QString& url);
    Q_INVOKABLE void toBook(const QString& url);
    // By the key of a period.
    Q_INVOKABLE void clearDay(const QString& key);
    Q_INVOKABLE void clear(int range);

signals:
    void changed();

protected:
    void onReady() override;

private:
    void show();
    const Period& periodOf(const CacheBookPtr& job);

    CacheBookService& m_service = CacheBookService::shared();
    Periods m_dates;
    QVariantList m_periods;
    // The periods under which the jobs are listed, by their books.
    QHash<QString, Period> m_places;
    RecordList<CacheBookPtr, &CacheBookFields::bookUrl> m_jobs {{"url", &CacheBookFields::bookUrl},
        {"name", &CacheBookFields::bookName}, {"source", &CacheBookFields::sourceName},
        {"period", [this](const CacheBookPtr& job) { return m_places.value(job->bookUrl).key; }},
        {"caching", [](const CacheBookPtr& job) { return job->isCaching.value(); }},
        {"progress", [](const CacheBookPtr& job) { return job->progress.value(); }},
        {"progressText", [](const CacheBookPtr& job) { return job->progressText.value(); }}};
};

}
