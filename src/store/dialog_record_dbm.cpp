/*
 * Reads and replaces dialog records by id, each call as one job that holds copies of its
 * arguments; no event follows a write.
 */
#include "store/dialog_record_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

Task<QList<DialogRecord>> DialogRecordDbm::getByIds(QStringList ids) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::dialogRecords, where("id IN ?", ids)); });
}

Task<qint64> DialogRecordDbm::update(DialogRecord record) const
{
    return m_database->run([=](Connection& c) { return c.insertOrReplace(tables::dialogRecords, record); });
}

}
