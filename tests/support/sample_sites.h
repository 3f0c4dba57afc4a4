// What people keep of the web: book sources, feeds, favourites, visited pages and rules for links.
#pragma once

#include "store/book_source_dbm.h"
#include "store/database.h"
#include "store/dbm.h"
#include "store/favorite_dbm.h"
#include "store/interceptor_dbm.h"
#include "store/reader_database.h"
#include "store/rss_source_dbm.h"
#include "store/tables.h"

namespace reader {

// Fills the tables for the web one after another, waiting for each write before the next. The
// first number sets how many book sources and how many feeds there are, the second how many
// visited pages; favourites and link rules are fixed in number. Names and addresses come from two
// small helpers that repeat with the index.
inline Task<> fillSampleSites(int feeds = 7, int visits = 60)
{
    static const QStringList names {
        "晨光读书网", "Project Gutenberg", "每日新闻", "一个名字特别特别长的小说论坛的阅读与写作交流版", "维基文库"};
    // Starts over after five names, so feeds 0 and 5 share one.
    const auto nameOf = [](int i) { return names[i % names.size()]; };
    // Five hosts in turn, but a path of its own for each index: 7 gives
    // site2.example/book/7/chapter.html.
    const auto urlOf = [](int i) { return QStringLiteral("https://site%1.example/book/%2/chapter.html").arg(i % 5).arg(i); };

    QList<BookSourceFields> bookSources;
    for (int i = 0; i < feeds; ++i) {
        BookSourceFields source;
        // Two for each site.
        source.bookSourceUrl = QStringLiteral("https://site%1.example/%2").arg(i / 2).arg(i);
        source.bookSourceName = nameOf(i);
        // Sources 0, 3 and 6 have no group, the others take turns in two.
        source.bookSourceGroup = i % 3 == 0 ? QString() : QStringLiteral("分组%1").arg(i % 3);
        source.enabled = i % 5 != 4;
        source.weight = i % 4;
        bookSources.append(source);
    }
    co_await Dbm::bookSource().upsertAll(bookSources);

    QList<RssSourceFields> sources;
    for (int i = 0; i < feeds; ++i) {
        RssSourceFields source;
        source.sourceUrl = QStringLiteral("https://feeds.example/%1").arg(i);
        source.sourceName = nameOf(i);
        source.sourceGroup = i % 3 == 0 ? QString() : QStringLiteral("分组%1").arg(i % 3);
        source.singleUrl = i % 4 == 1;
        source.enabled = i % 5 != 4;
        sources.append(source);
    }
    co_await Dbm::rssSource().upsertAll(sources);
    for (int i = 0; i < 6; ++i)
        co_await Dbm::favorite().add(Site::unique(nameOf(i), urlOf(i)));
    // Fits the addresses that urlOf() makes for 1, 6, 11 and so on.
    co_await Dbm::interceptor().add({"site1.example/book/", 1});
    co_await Dbm::interceptor().add({"ads.example", 0});

    QList<Site> sites;
    for (int i = 0; i < visits; ++i) {
        Site site = Site::repeatable(nameOf(i), urlOf(i)).persisted();
        // Steps of about eleven hours back from now, so 60 visits spread over nearly 28 days, the
        // newest first.
        site.updateAt = QDateTime::currentDateTime().addSecs(-(i + 1) * 40'000);
        sites.append(site);
    }
    // The lambda holds its own copy of the list, so it doesn't depend on this coroutine's
    // variables.
    co_await Dbm::dataDatabase()->run([sites](store::Connection& c) { c.insert(store::tables::histories, sites); });
}

}
