// Asks many book sources for one keyword at once, and merges, groups and sorts what they find.
//
// A screen makes one and keeps it; each start or reload replaces the run before. `updated` tells it to show what is new, at
// a pace that it can follow. Belongs to the interface thread.
#pragma once

#include "base/cancel_token.h"
#include "base/concurrent_queue.h"
#include "base/executors.h"
#include "base/page_task.h"
#include "model/book.h"
#include "model/search_book.h"

#include <QHash>
#include <QObject>
#include <QSet>

namespace reader {

// The hits that share a name.
struct GroupedSearchResult {
    // Without punctuation and blanks.
    QString name;
    // How well the name fits the keyword, 0 to 100.
    int score = 0;
    QList<BookPtr> books;
};

struct SearchChoice {
    // Only the sources of these groups; empty: all.
    QStringList groups = {};
    // Only the sources that the user chose.
    bool specify = false;
    // Only sources of these types; empty: all.
    QList<qint64> types = {};
};

class Searcher : public QObject {
    Q_OBJECT

public:
    using Results = QList<std::shared_ptr<GroupedSearchResult>>;

    // The end is excluded.
    struct Range {
        int start;
        int end;
        bool operator==(const Range&) const = default;
    };

    explicit Searcher(QObject* parent = nullptr);
    ~Searcher() override;

    // Without an author the keyword may name one.
    void start(const QString& keyword, const SearchChoice& choice = {}, const std::optional<QString>& author = {});
    // Searches for the same keyword again, asking the sites anew, with the sources as they are now.
    void reload();
    void pause();
    // `toast`: says so when there is nothing left to search.
    void resume(bool toast = true);

    void update(bool force = false);
    // Takes away all hits of the source.
    void dropSource(const QString& url);

    // --- Whom a search may ask

    static Task<QList<BookSourcePtr>> getSources(SearchChoice choice);
    // How many sources there are in each group, how many of these types, and how many of those that the user chose.
    static Task<QList<std::pair<QString, qint64>>> groupCounts();
    static Task<qint64> activeCount(QList<qint64> types);
    static Task<qint64> specifiedCount(QList<qint64> types);

    // --- Hits: all, those with the very name, those by an author of the searched name, and all by name, the best first.

    const QList<BookPtr>& books() const { return m_hits.books; }
    const QList<BookPtr>& exactBooks() const { return m_hits.exactBooks; }
    const Results& authorResults() const { return m_hits.authorResults; }
    const Results& results() const { return m_hits.results; }
    // The ranges of scores that hold any hit, with their number. Exact hits are in none.
    QList<std::pair<Range, qint64>> ranges() const;
    Results rangeResults(Range range) const;
    static qint64 resultsCount(const Results& results);

    // --- The run

    const QString& keyword() const { return m_keyword; }
    const QList<BookSourcePtr>& sources() const { return m_sources; }
    // The sources that the cache could not answer for.
    const QList<BookSourcePtr>& pending() const { return m_pending; }
    bool isPreparing() const { return m_preparing; }
    bool isLoading() const { return m_preparing || !m_queue->isPaused(); }
    bool isPaused() const { return m_queue->isPaused(); }
    bool isCompleted() const { return queueCompleted() >= m_pending.size(); }
    qint64 queueCompleted() const { return m_queue->completedCount(); }
    qint64 totalCount() const { return m_sources.size(); }
    qint64 completedCount() const;
    // How many of the sources that were asked gave no answer.
    qint64 unansweredCount() const { return std::max<qint64>(queueCompleted() - m_answered, 0); }
    double progress() const;

signals:
    // Counts from 0.
    void updated(int tick);
    void sourceDropped(const QString& url);

private:
    struct Hits {
        QList<BookPtr> books;
        QList<BookPtr> exactBooks;
        Results authorResults;
        Results results;
        QHash<QString, std::shared_ptr<GroupedSearchResult>> groups;
        QSet<QString> seenUrls;
        // The counts at which the run paused last.
        qint64 exactMark = 0;
        qint64 booksMark = 0;
    };

    void renewQueue();
    void reset();
    Task<> tell();
    // The newest run ends the one before.
    void begin(const std::optional<QString>& author);
    PageTask<> choose(SearchChoice choice, std::optional<QString> author);
    PageTask<> search(bool cleanCache);
    Task<> searchIn(BookSourcePtr source, CancelToken cancel);
    void dealResults(const QList<SearchBook>& rows);
    void addHit(const SearchBook& row);
    void pauseWhenEnough();

    QString m_keyword;
    SearchChoice m_choice;
    QString m_author;
    QString m_cleanKeyword;
    QString m_cleanAuthor;
    QList<BookSourcePtr> m_sources;
    QList<BookSourcePtr> m_pending;
    bool m_preparing = false;
    // The sources are being read: a reload has to wait for them.
    bool m_choosing = false;
    bool m_cleanCache = false;
    qint64 m_answered = 0;
    int m_tick = 0;
    Hits m_hits;
    PageTask<> m_run;
    // The newest run's, cancelled when the next one begins or the object ends: what comes later doesn't count.
    CancelToken m_cancel;
    DebounceExecutor m_pace;
    std::unique_ptr<ConcurrentQueue> m_queue;
    Subscription m_queueEvents;
    Subscription m_concurrency;
};

}
