/*
 * Counts the records of several tables, one after another, and keeps each number under the route
 * of the page that it belongs to. load() replaces the run under way; count() walks the table below
 * and signals after each number that changed, so the numbers appear step by step.
 */
#include "screens/mine/entry_counts.h"

#include "store/book_dbm.h"
#include "store/book_source_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/dbm.h"
#include "store/down_task_dbm.h"
#include "store/engine_dbm.h"
#include "store/favorite_dbm.h"
#include "store/history_dbm.h"
#include "store/replace_rule_dbm.h"
#include "store/rss_source_dbm.h"
#include "store/tts_voice_dbm.h"
#include "store/txt_toc_rule_dbm.h"

namespace reader {

namespace {

struct Counted {
    // It is the key in the numbers as well as what the constructor's routes are matched against,
    // so the spelling must agree in both.
    const char* route;
    Task<qint64> (*count)();
};

constexpr Counted counted[] {
    {"/source", [] { return Dbm::bookSource().count(); }},
    {"/speech/voice", [] { return Dbm::ttsVoice().count(); }},
    {"/mine/replaceRule", [] { return Dbm::replaceRule().count(); }},
    {"/mine/txtTocRule", [] { return Dbm::txtTocRule().count(); }},
    {"/mine/rssSource", [] { return Dbm::rssSource().count(); }},
    {"/mine/favorite", [] { return Dbm::favorite().count(); }},
    {"/mine/engine", [] { return Dbm::engine().count(); }},
    {"/mine/read_history", [] { return Dbm::book().count(); }},
    {"/mine/history", [] { return Dbm::history().count(); }},
    {"/mine/download", [] { return Dbm::downTask().count(); }},
    {"/mine/cacheBook", [] { return Dbm::cacheBook().count(); }},
};

}

void EntryCounts::load()
{
    // The former run ends first, so that two don't write to m_numbers in turns.
    m_run.stop();
    m_run = count();
    start(m_run, QStringLiteral("counting records"));
}

PageTask<> EntryCounts::count()
{
    for (const auto& [name, count] : counted) {
        const QString route = QString::fromLatin1(name);
        if (!m_routes.isEmpty() && !m_routes.contains(route))
            continue;
        const qint64 number = co_await count();
        // A route without a number yields an invalid value, which differs even from 0: a first
        // count of 0 is stored and signalled, too.
        if (m_numbers.value(route) != number) {
            m_numbers.insert(route, number);
            emit changed();
        }
    }
}

}
