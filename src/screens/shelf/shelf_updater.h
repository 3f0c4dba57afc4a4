// Looks for new chapters of many books.
#pragma once

#include "base/page_task.h"
#include "model/book.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QObject>

namespace reader {

class ShelfUpdater : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool running READ isRunning NOTIFY runningChanged)

public:
    bool isRunning() const { return m_running; }

    // Only those that can have some; the user is told when it isn't possible now. A `place`, such as a group, is updated
    // again only after a while.
    void update(const QList<BookPtr>& books, const QString& place = {});

signals:
    void runningChanged();

private:
    PageTask<> run(QList<BookPtr> books);
    void setRunning(bool running);

    bool m_running = false;
    // When each place may be updated again.
    QHash<QString, QDeadlineTimer> m_pauses;
};

}
