// A book's table of contents as a list of rows, which the user filters, reverses and jumps about in.
//   TocWidget { logic: page.toc }
// The owner gives the book, scrolls to the current chapter when the list is opened, and is told which row was chosen.
#pragma once

#include "base/events.h"
#include "base/page_task.h"
#include "base/subscription.h"
#include "model/book.h"

#include <qqmlregistration.h>
#include <QAbstractListModel>
#include <QProperty>
#include <QSet>

#include <functional>

namespace reader {

class TocLogic : public QAbstractListModel {
    Q_OBJECT
    QML_ELEMENT
    // With those that are folded away.
    Q_PROPERTY(int count READ count NOTIFY rebuilt)
    // The book has no chapters: they are still to come, unless the load has failed.
    Q_PROPERTY(bool missing READ isMissing NOTIFY rebuilt)
    Q_PROPERTY(bool failed READ hasFailed NOTIFY failedChanged)
    // Part of a title.
    Q_PROPERTY(QString filter READ filter WRITE setFilter NOTIFY rebuilt)
    // In the order of the book, not reversed.
    Q_PROPERTY(bool positive READ isPositive NOTIFY rebuilt)
    Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY refreshingChanged)

public:
    explicit TocLogic(QObject* parent = nullptr);

    const BookPtr& book() const { return m_book; }
    void setBook(const BookPtr& book);
    // Called when the book has got other chapters, titles or marks.
    void rebuild();
    // The chapters that are shown, in their order.
    const QList<ChapterPtr>& chapters() const { return m_chapters; }
    qint64 currentIdx() const { return m_book->durChapterIndex; }
    bool isMissing() const { return m_book->chapters.isEmpty(); }
    bool hasFailed() const { return m_failed; }

    const QString& filter() const { return m_filter; }
    void setFilter(const QString& filter);
    bool isPositive() const { return m_positive; }
    Q_INVOKABLE void toggleOrder();
    int count() const { return m_count; }
    // Shows or hides what is below that row.
    Q_INVOKABLE void toggleFold(int row);

    // Marks the chapter that the book is at, too; once it is there.
    Q_INVOKABLE void goToCurrent();
    // The same, if the book was read on since.
    void followBook();
    void goToIndex(int row);
    Q_INVOKABLE void goToFirst() { goToIndex(0); }
    Q_INVOKABLE void goToLast() { goToIndex(rowCount() - 1); }

    // Looks for new chapters.
    Q_INVOKABLE void onRefresh();
    bool isRefreshing() const { return m_refreshing; }
    Q_INVOKABLE void toChapter(int row);
    std::function<void(const ChapterPtr&)> onSelect;

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_chapters.size()); }
    QVariant data(const QModelIndex& index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

signals:
    void rebuilt();
    void refreshingChanged();
    void failedChanged();
    // The row shall stand near the middle of the window.
    void scrollTo(int row);

private:
    enum Role { Title = Qt::UserRole, Level, Current, Read, Cached, Parent, Folded };

    ChapterPtr chapterOfBook() const;
    void onReadEvent(const ReadEvent& event);
    void setFailed(bool failed);
    // A search shows what is folded away, too.
    bool isFolded(const Chapter& chapter) const { return m_filter.isEmpty() && m_folded.contains(chapter.url); }
    void hideFolded();
    void unfoldAbove(const ChapterPtr& chapter);
    PageTask<> refresh();

    // Never null.
    BookPtr m_book = std::make_shared<Book>();
    QList<ChapterPtr> m_chapters;
    int m_count = 0;
    // By their addresses.
    QSet<QString> m_folded;
    QString m_filter;
    bool m_positive = true;
    bool m_refreshing = false;
    bool m_failed = false;
    bool m_seeksCurrent = false;
    // None until somebody asks where the book is.
    ChapterPtr m_current;
    Subscription m_reads;
    QPropertyNotifier m_loading;
};

}
