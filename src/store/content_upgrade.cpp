/*
 * Two upgrade steps that change one table each through the migrator and then report their step as
 * done; a failed column is logged before rethrowWithoutTransaction gets it.
 */
#include "store/tables.h"
#include "store/upgrade.h"

namespace reader::store {

void ContentUpgrade::from1To2()
{
    m_report.riseTo(1, 1);
    try {
        m_migrator.checkAndAddColumn(tables::chapterContents, "pure_content");
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> [content] from1To2 : " + QByteArray(error.what());
        m_migrator.rethrowWithoutTransaction();
    }
    m_report.setValue(1, 1);
}

void ContentUpgrade::from3To4()
{
    m_migrator.recreate(tables::readRecord);
    m_report.setValue(3, 1);
}

}
