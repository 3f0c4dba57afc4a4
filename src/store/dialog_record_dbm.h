// How often and how long the server's dialogs and notices were shown. One of each with the same id share a record.
#pragma once

#include "model/dialog_record.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class DialogRecordDbm {
public:
    explicit DialogRecordDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<DialogRecord>> getByIds(QStringList ids) const;
    // In place of the one stored. Returns its row id.
    Task<qint64> update(DialogRecord record) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
