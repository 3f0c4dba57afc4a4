/*
 * Finds notices by id among the dialogs' records; ids without a row are left out.
 */
#include "store/notice_record_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

Task<QList<DialogRecord>> NoticeRecordDbm::getByIds(QStringList ids) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::dialogRecords, where("id IN ?", ids)); });
}

}
