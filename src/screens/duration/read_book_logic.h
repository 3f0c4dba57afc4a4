// The time spent with one book, day by day. Editions of the same name count as one book.
#pragma once

#include "base/reload.h"
#include "books/followed_book.h"
#include "model/book_read_status.h"
#include "ui/charts/duration_bars.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Keeps a followed book beside the figures worked out from its reading records. Its state has two
// signals: changed for what comes from the book itself, and loaded for what load fills in, so a
// new status needn't redraw the chart. After onInit has set the book, onReady starts the first
// load.
class ReadBookLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant book READ book CONSTANT)
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString author READ author CONSTANT)
    Q_PROPERTY(bool finished READ isFinished NOTIFY changed)
    // QList<DateDuration>, the first day first.
    Q_PROPERTY(QVariant days READ days NOTIFY loaded)
    Q_PROPERTY(int readDays READ readDays NOTIFY loaded)
    // {number, unit} each.
    Q_PROPERTY(QVariantList total MEMBER m_total NOTIFY loaded)
    Q_PROPERTY(QVariantList longest MEMBER m_longest NOTIFY loaded)
    Q_PROPERTY(QString startTips MEMBER m_startTips NOTIFY loaded)
    Q_PROPERTY(QString lastTips MEMBER m_lastTips NOTIFY loaded)
    Q_PROPERTY(QString longestText MEMBER m_longestText NOTIFY loaded)

public:
    QVariant book() const { return QVariant::fromValue(m_book.book()); }
    const QString& name() const { return m_book->name; }
    QString author() const { return m_book->author; }
    bool isFinished() const { return m_book->isRead(); }
    QVariant days() const { return QVariant::fromValue(m_days); }
    // Counts records, since load makes one entry from each.
    int readDays() const { return int(m_days.size()); }

    Q_INVOKABLE void markAsReading();
    Q_INVOKABLE void markAsFinished();
    Q_INVOKABLE void removeRecords();
    Q_INVOKABLE void toRead();

signals:
    void changed();
    // Emitted at the end of load, when the days, totals and texts all belong to the same set of
    // records.
    void loaded();

protected:
    void onInit() override;
    void onReady() override;

private:
    PageTask<> load();
    PageTask<> mark(BookReadStatus status);
    PageTask<> remove();
    PageTask<> read();

    FollowedBook m_book {BookUse::look};
    QList<DateDuration> m_days;
    QVariantList m_total;
    QVariantList m_longest;
    // The three texts are empty until the first load, and "--" after it if there are no records.
    QString m_startTips;
    QString m_lastTips;
    QString m_longestText;
    // Declared last, so it is destroyed before the fields that load writes to.
    Reload m_reload {this, &ReadBookLogic::load, QStringLiteral("loading the reading time of a book")};
};

}
