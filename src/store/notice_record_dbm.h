// The records of notices. They are kept among those of the dialogs, and written there.
#pragma once

#include "model/dialog_record.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class NoticeRecordDbm {
public:
    explicit NoticeRecordDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<DialogRecord>> getByIds(QStringList ids) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
