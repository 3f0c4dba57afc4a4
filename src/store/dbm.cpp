#include "store/dbm.h"

#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/discovery_dbm.h"
#include "store/reader_database.h"
#include "store/rss_source_dbm.h"
#include "store/search_book_dbm.h"
#include "store/search_keyword_dbm.h"

#include "settings/folder.h"

namespace reader {

namespace {

std::shared_ptr<store::ReaderDatabase> s_data;
std::shared_ptr<store::ReaderDatabase> s_content;

Task<> repair(std::shared_ptr<store::ReaderDatabase> database)
{
    try {
        co_await database->run([](store::Connection& c) {
            c.execute("VACUUM;");
            c.execute("PRAGMA wal_checkpoint(TRUNCATE);");
            c.execute("pragma journal_mode = DELETE;");
        });
    } catch (...) {
        qWarning().noquote() << "--> repair failed: " + currentErrorText();
    }
    co_await database->close();
}

Task<> repairBoth()
{
    if (s_data)
        co_await repair(s_data);
    if (s_content)
        co_await repair(s_content);
    s_data.reset();
    s_content.reset();
    // The system may still hold the files for a moment.
    co_await sleepFor(std::chrono::seconds(1));
}

}

std::shared_ptr<store::ReaderDatabase> Dbm::dataDatabase()
{
    if (!s_data)
        s_data = std::make_shared<store::DataDatabase>();
    return s_data;
}

std::shared_ptr<store::ReaderDatabase> Dbm::contentDatabase()
{
    if (!s_content)
        s_content = std::make_shared<store::ContentDatabase>(Folder::content().filePath(QStringLiteral("content.sqlite")));
    return s_content;
}

Task<> Dbm::repairAll()
{
    static SharedLoad<> repair;
    return repair.run(repairBoth);
}

BookDbm Dbm::book() { return BookDbm(dataDatabase()); }
BookSourceDbm Dbm::bookSource() { return BookSourceDbm(dataDatabase()); }
CrashSourceDbm Dbm::crashSource() { return CrashSourceDbm(dataDatabase()); }
DiscoveryDbm Dbm::discovery() { return DiscoveryDbm(dataDatabase()); }
RssSourceDbm Dbm::rssSource() { return RssSourceDbm(dataDatabase()); }
SearchBookDbm Dbm::searchBook() { return SearchBookDbm(dataDatabase()); }
SearchKeywordDbm Dbm::searchKeyword() { return SearchKeywordDbm(dataDatabase()); }

}
