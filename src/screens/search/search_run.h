// One search as pages show it: how far it is, and what it has found in tabs: exact hits, those by the author, and all
// others by how well they fit.
#pragma once

#include "base/events.h"
#include "books/searcher.h"
#include "screens/search/hit_list.h"

#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

class SearchRun : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    // All sources were asked.
    Q_PROPERTY(bool finished READ isFinished NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    Q_PROPERTY(QString status READ status NOTIFY changed)
    // There is somebody to ask.
    Q_PROPERTY(bool hasSources READ hasSources NOTIFY changed)
    // Nobody has answered. The text says how many didn't; it is empty when all did.
    Q_PROPERTY(bool unanswered READ isUnanswered NOTIFY changed)
    Q_PROPERTY(QString silence READ silence NOTIFY changed)
    // {title, count} each, and the place of the one in view.
    Q_PROPERTY(QVariantList tabs READ tabs NOTIFY tabsChanged)
    Q_PROPERTY(int tab READ tab WRITE setTab NOTIFY tabsChanged)
    // All hits in view have the very name.
    Q_PROPERTY(bool exact READ isExact NOTIFY tabsChanged)
    Q_PROPERTY(reader::RecordModel* hits READ hits CONSTANT)

public:
    SearchRun();

    Searcher& searcher() { return m_searcher; }
    HitList* hits() { return &m_hits; }
    // Without any source the search begins again as soon as one comes in.
    void begin(const QString& keyword, const SearchChoice& choice, const std::optional<QString>& author = {});
    // Puts the exact hits into another order.
    std::function<void(QList<BookPtr>&)> arrange;

    bool isRunning() const { return !m_begun || m_searcher.isLoading(); }
    bool isFinished() const { return !isRunning() && m_searcher.isCompleted(); }
    double progress() const { return m_searcher.progress(); }
    QString status() const;
    bool hasSources() const { return m_searcher.totalCount() > 0; }
    bool isUnanswered() const { return hasSources() && m_searcher.unansweredCount() == m_searcher.totalCount(); }
    QString silence() const;

    QVariantList tabs() const;
    int tab() const;
    void setTab(int tab);
    bool isExact() const;

    // Pauses, or goes on.
    Q_INVOKABLE void toggle();
    // Asks all sites anew.
    Q_INVOKABLE void reload();

signals:
    void changed();
    void tabsChanged();

private:
    qint64 barredCount() const;
    QString barredText() const;
    struct Tab {
        Searcher::Range range;
        QString title;
        qint64 count;
        bool operator==(const Tab&) const = default;
    };

    void follow();
    QList<Tab> findTabs() const;
    void showHits();

    Searcher m_searcher;
    HitList m_hits;
    QList<Tab> m_tabs;
    // The user's choice; until there is one, the first tab shows.
    std::optional<Searcher::Range> m_chosen;
    Subscription m_sources;
    bool m_begun = false;
    bool m_pausedByUser = false;
};

}
