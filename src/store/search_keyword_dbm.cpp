/*
 * Remembers the words that were searched for, with how often and when last, and lists them by
 * either. Each word has one row, which `add` creates or counts up. Methods that change the table
 * pass an event naming it along with their work, and those that read pass none.
 */
#include "store/search_keyword_dbm.h"

#include "base/string_ext.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

DataChangeEvent changed() { return {{QStringLiteral("search_keyword")}}; }

}

Task<QList<SearchKeyword>> SearchKeywordDbm::getRecents() const
{
    return m_database->run(
        [](Connection& c) { return c.select(tables::searchKeywords, "ORDER BY last_use_time DESC LIMIT 20"); });
}

Task<QList<SearchKeyword>> SearchKeywordDbm::getHots() const
{
    return m_database->run([](Connection& c) { return c.select(tables::searchKeywords, "ORDER BY usage DESC LIMIT 5"); });
}

// `word` is trimmed in place, so that the check, the update and the insert see the same text. A
// text that starts with "http", in whatever case, isn't stored and gives 0.
Task<qint64> SearchKeywordDbm::add(QString word) const
{
    word = StringExt::trim(word);
    if (word.startsWith(QLatin1String("http"), Qt::CaseInsensitive))
        co_return 0;
    const auto now = QDateTime::currentMSecsSinceEpoch();
    co_return co_await m_database->run(
        [=](Connection& c) {
            // The update doubles as the test whether the word is known. For a new word it changes
            // no row, and the insert starts it at 1; the next search makes it 2. Both run in the
            // same piece of work.
            const auto known
                = c.execute("UPDATE search_keywords SET usage = usage + 1, last_use_time = ? WHERE word = ?", now, word);
            // The result is the number of updated rows for a known word and that of the insert for
            // a new one.
            return known > 0 ? known : c.insert(tables::searchKeywords, SearchKeyword {word, 1, now});
        },
        changed());
}

Task<qint64> SearchKeywordDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::searchKeywords); });
}

Task<qint64> SearchKeywordDbm::remove(QString word) const
{
    return m_database->execute({"DELETE FROM search_keywords WHERE word = ?", word}, changed());
}

Task<qint64> SearchKeywordDbm::removeAll() const { return m_database->execute("DELETE FROM search_keywords", changed()); }

}
