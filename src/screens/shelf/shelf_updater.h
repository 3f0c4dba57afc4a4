// Looks for new chapters of many books.
#pragma once

#include "base/page_task.h"
#include "books/long_job.h"
#include "books/site_turns.h"
#include "model/book.h"

#include <qqmlregistration.h>
#include <QDeadlineTimer>
#include <QHash>
#include <QMap>
#include <QObject>

namespace reader {

class ShelfUpdater : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool running READ isRunning NOTIFY runningChanged)
    Q_PROPERTY(reader::LongJob* job READ job CONSTANT)

public:
    bool isRunning() const { return m_job.isRunning(); }
    LongJob* job() { return &m_job; }

    // Looks for news of those books that can have some; the user is told when it isn't possible now. A `place`, such as a
    // group, is updated again only after a while.
    void update(const QList<BookPtr>& books, const QString& place = {});

signals:
    void runningChanged();

private:
    struct Look {
        BookPtr book;
        QString site;
        qsizetype place = 0;
        bool isSecond = false;
    };

    void begin(const QList<BookPtr>& books);
    std::optional<Look> takeNext();
    void goOn();
    PageTask<> lookAt(Look look);

    LongJob m_job;
    CancelToken m_cancel;
    // By site, each in the order of the shelf.
    QMap<QString, QList<Look>> m_waiting;
    SiteTurns m_sites {{std::chrono::seconds(5), std::chrono::seconds(15)}, [this] { goOn(); }};
    qsizetype m_all = 0;
    qsizetype m_known = 0;
    qsizetype m_looking = 0;
    // The names of the books whose sites gave nothing.
    QStringList m_failed;
    // How many of them have sources that may not enter the local network yet.
    qsizetype m_barred = 0;
    Subscription m_cancelled;
    Subscription m_widths;
    // When each place may be updated again.
    QHash<QString, QDeadlineTimer> m_pauses;
};

}
