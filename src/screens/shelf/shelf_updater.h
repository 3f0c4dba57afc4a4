// Looks for new chapters of many books.
#pragma once

#include "base/page_task.h"
#include "books/long_job.h"
#include "model/book.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QObject>

namespace reader {

class ShelfUpdater : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool running READ isRunning NOTIFY runningChanged)
    Q_PROPERTY(reader::LongJob* job READ job CONSTANT)

public:
    bool isRunning() const { return m_job.isRunning(); }
    LongJob* job() { return &m_job; }

    // Only those that can have some; the user is told when it isn't possible now. A `place`, such as a group, is updated
    // again only after a while.
    void update(const QList<BookPtr>& books, const QString& place = {});

signals:
    void runningChanged();

private:
    void begin(const QList<BookPtr>& books);
    void goOn();
    PageTask<> lookAt(BookPtr book);

    LongJob m_job;
    CancelToken m_cancel;
    // In the order of the shelf.
    QList<BookPtr> m_waiting;
    qsizetype m_all = 0;
    qsizetype m_looking = 0;
    // The names of the books whose sites gave nothing.
    QStringList m_failed;
    Subscription m_widths;
    // When each place may be updated again.
    QHash<QString, QDeadlineTimer> m_pauses;
};

}
