// The downloads.
#pragma once

#include "model/down_task.h"
#include "store/database.h"

namespace reader {

class DownTaskDbm {
public:
    explicit DownTaskDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // How the table writes an address.
    static QString storedUrl(const QString& url);

    Task<QList<DownTaskPtr>> gets() const;
    Task<qint64> count() const;

    // The new row's id.
    Task<qint64> add(DownTaskPtr task) const;
    // Notes how far the download is and when it began; where from and where to stay as they were added. Returns how many rows
    // changed.
    Task<qint64> update(DownTaskPtr task) const;
    Task<qint64> rename(QString id, QString fileName) const;
    // With their files. Returns how many tasks went.
    Task<qint64> removeIds(QStringList ids) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
