/*
 * Upgrades the data database in steps that change tables through the migrator, and rewrites the
 * books in migrateRows. Each step reports its progress under the number of the version it starts
 * from. Steps 3 and 4 report only 0.1, since migrateRows continues one of them from there to 1.
 */
#include "model/book_old_props.h"
#include "store/tables.h"
#include "store/upgrade.h"

#include "model/book.h"

namespace reader::store {

void DataUpgrade::from1To2()
{
    static const std::pair<const Layout*, const char*> columns[] = {
        {&tables::cacheBook, "source_name"},
        {&tables::chapterContents, "pure_content"},
        {&tables::downTask, "id"},
        {&tables::roleRules, "custom_speaker_id"},
        {&tables::searchBook, "reserved"},
        {&tables::ttsProvider, "api_key"},
        {&tables::voice, "quality"},
    };
    // One transaction for the whole list: when one column fails, those added before it are undone
    // as well.
    try {
        m_connection.transaction([&] {
            for (const auto& [table, column] : columns)
                m_migrator.checkAndAddColumn(*table, column);
        });
    } catch (const std::exception& error) {
        qWarning().noquote() << "--> [data] from1To2 : " + QByteArray(error.what());
        m_migrator.rethrowWithoutTransaction();
    }
    m_report.setValue(1, 1);
}

void DataUpgrade::from2To3()
{
    m_report.riseTo(2, 1);
    m_migrator.recreate(layoutAt(tables::rssSources, 3));
    m_report.setValue(2, 1);
}

void DataUpgrade::from3To4()
{
    m_report.riseTo(3, 0.1);
    m_migrator.recreate(tables::chapterContents);
    m_migrator.recreate(tables::readRecord);
    m_report.setValue(3, 0.1);
}

// Changes no table; the rest of this step's progress comes from migrateRows.
void DataUpgrade::from4To5() { m_report.setValue(4, 0.1); }

void DataUpgrade::from5To6()
{
    m_report.riseTo(5, 1);
    m_migrator.tryAddColumn(tables::ttsProvider, "api_url");
    m_migrator.rebuild(layoutAt(tables::ttsProvider, 6));
    m_report.setValue(5, 1);
}

void DataUpgrade::from6To7()
{
    m_report.riseTo(6, 1);
    m_migrator.ensureColumns(tables::books);
    // Books that already have a first_book_url keep it.
    m_connection.execute("UPDATE books SET first_book_url = book_url WHERE first_book_url IS NULL OR first_book_url = ''");
    m_report.setValue(6, 1);
}

void DataUpgrade::migrateRows(int from)
{
    if (from >= 5)
        return;
    // Coming from before version 4, the books are counted under step 3, otherwise under step 4.
    const std::size_t step = from < 4 ? 3 : 4;
    const auto line = QStringLiteral("--> [data] migrateBooksData(%1) : ").arg(from);
    qInfo().noquote() << line + "begin";
    // The select below reads books by the current layout, so its columns must exist first.
    m_migrator.ensureColumns(tables::books);

    const auto books = m_connection.select(tables::books);
    const double startValue = 0.1;
    int shownPercent = 0;
    for (qsizetype i = 0; i < books.size(); ++i) {
        auto book = books[i];
        if (from < 4)
            BookOldProps::from0to4(book);
        book.group = std::max<qint64>(book.group, 0);
        // A positive order without a readConfig is turned into the shelf mark and then cleared.
        if (book.readConfig.isEmpty() && book.order > 0) {
            book.shelf = true;
            book.order = 0;
        }
        m_connection.replace(tables::books, book);

        // With ten books, the first gives 0.2 and the last 1.1, which is cut to 1. Only a new
        // whole percent is reported, so a large library doesn't flood the report.
        const double value = std::min(1.0, startValue + double(i + 1) / double(books.size()));
        if (const int percent = int(value * 100); percent > shownPercent) {
            shownPercent = percent;
            m_report.setValue(step, value);
        }
    }
    m_report.setValue(step, 1);
    qInfo().noquote() << line + "end";
}

}
