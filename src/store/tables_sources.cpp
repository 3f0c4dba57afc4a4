/*
 * Lays out source, feed, cookie and cache records as database tables. A definition joins a table
 * name, the column or columns of its key, and a list that pairs columns with record fields through
 * member pointers. The compiler therefore checks the field names, but column names are plain
 * strings that it cannot check, so a key column must be spelled as it is in the list. Some fields
 * pass through a converter type on their way to a column. C++ leaves the order in which globals of
 * different source files are built open, so constructors of globals elsewhere must not use these
 * objects.
 */
#include "store/tables.h"

#include "model/book_source.h"
#include "model/cache.h"
#include "model/column_converters.h"
#include "model/cookie.h"
#include "model/crash_source.h"
#include "model/discovery.h"
#include "model/discovery_child.h"
#include "model/rss_article.h"
#include "model/rss_read_record.h"
#include "model/rss_source.h"
#include "model/rss_star.h"
#include "model/rss_sub.h"

namespace reader::store::tables {

// The address is the key, so a source whose address changes counts as another row. The column
// js_lib is listed through emptyCol without a member pointer, so no field of BookSourceFields is
// tied to it. The six rule fields have converters, and rule_explore shares RuleSearchConverter
// with rule_search: a change to that converter affects both columns.
const Table<BookSourceFields> bookSources("book_sources", key("book_source_url"),
    {
        col<&BookSourceFields::bookSourceUrl>("book_source_url"),
        col<&BookSourceFields::bookSourceName>("book_source_name"),
        col<&BookSourceFields::bookSourceGroup>("book_source_group"),
        col<&BookSourceFields::bookSourceType>("book_source_type"),
        col<&BookSourceFields::bookUrlPattern>("book_url_pattern"),
        col<&BookSourceFields::customOrder>("custom_order"),
        col<&BookSourceFields::enabled>("enabled"),
        col<&BookSourceFields::enabledExplore>("enabled_explore"),
        emptyCol<BookSourceFields>("js_lib"),
        col<&BookSourceFields::enabledCookieJar>("enabled_cookie_jar"),
        col<&BookSourceFields::concurrentRate>("concurrent_rate"),
        col<&BookSourceFields::header>("header"),
        col<&BookSourceFields::loginUrl>("login_url"),
        col<&BookSourceFields::loginUi>("login_ui"),
        col<&BookSourceFields::loginCheckJs>("login_check_js"),
        col<&BookSourceFields::coverDecodeJs>("cover_decode_js"),
        col<&BookSourceFields::bookSourceComment>("book_source_comment"),
        col<&BookSourceFields::variableComment>("variable_comment"),
        col<&BookSourceFields::lastUpdateTime>("last_update_time"),
        col<&BookSourceFields::respondTime>("respond_time"),
        col<&BookSourceFields::weight>("weight"),
        col<&BookSourceFields::exploreUrl>("explore_url"),
        col<&BookSourceFields::exploreScreen>("explore_screen"),
        col<&BookSourceFields::ruleExplore, RuleSearchConverter>("rule_explore"),
        col<&BookSourceFields::searchUrl>("search_url"),
        col<&BookSourceFields::ruleSearch, RuleSearchConverter>("rule_search"),
        col<&BookSourceFields::ruleBookInfo, RuleBookInfoConverter>("rule_book_info"),
        col<&BookSourceFields::ruleToc, RuleTocConverter>("rule_toc"),
        col<&BookSourceFields::ruleContent, RuleContentConverter>("rule_content"),
        col<&BookSourceFields::ruleReview, RuleReviewConverter>("rule_review"),
    });

// Unlike in book_sources, the rule columns have no converter here, and js_lib has a field behind
// it. The table name has no underscore although its columns do, and SQL written by hand must
// follow these spellings, usertocken included. The mark secret() belongs to the column entry and
// not to the field, so it has to be set again wherever a credential is listed.
const Table<RssSourceFields> rssSources("rssSources", key("source_url"),
    {
        col<&RssSourceFields::sourceUrl>("source_url"),
        col<&RssSourceFields::sourceName>("source_name"),
        col<&RssSourceFields::sourceIcon>("source_icon"),
        col<&RssSourceFields::sourceGroup>("source_group"),
        col<&RssSourceFields::sourceComment>("source_comment"),
        col<&RssSourceFields::enabled>("enabled"),
        col<&RssSourceFields::variableComment>("variable_comment"),
        col<&RssSourceFields::jsLib>("js_lib"),
        col<&RssSourceFields::enabledCookieJar>("enabled_cookie_jar"),
        col<&RssSourceFields::concurrentRate>("concurrent_rate"),
        col<&RssSourceFields::header>("header"),
        col<&RssSourceFields::loginUrl>("login_url"),
        col<&RssSourceFields::loginUi>("login_ui"),
        col<&RssSourceFields::loginCheckJs>("login_check_js"),
        col<&RssSourceFields::coverDecodeJs>("cover_decode_js"),
        col<&RssSourceFields::sortUrl>("sort_url"),
        col<&RssSourceFields::singleUrl>("single_url"),
        col<&RssSourceFields::articleStyle>("article_style"),
        col<&RssSourceFields::ruleArticles>("rule_articles"),
        col<&RssSourceFields::ruleNextPage>("rule_next_page"),
        col<&RssSourceFields::ruleTitle>("rule_title"),
        col<&RssSourceFields::rulePubDate>("rule_pub_date"),
        col<&RssSourceFields::ruleDescription>("rule_description"),
        col<&RssSourceFields::ruleImage>("rule_image"),
        col<&RssSourceFields::ruleLink>("rule_link"),
        col<&RssSourceFields::ruleContent>("rule_content"),
        col<&RssSourceFields::contentWhitelist>("content_whitelist"),
        col<&RssSourceFields::contentBlacklist>("content_blacklist"),
        col<&RssSourceFields::style>("style"),
        col<&RssSourceFields::enableJs>("enable_js"),
        col<&RssSourceFields::loadWithBaseUrl>("load_with_base_url"),
        col<&RssSourceFields::cacheFirst>("cache_first"),
        col<&RssSourceFields::preload>("preload"),
        col<&RssSourceFields::showWebLog>("show_web_log"),
        col<&RssSourceFields::injectJs>("inject_js"),
        col<&RssSourceFields::lastUpdateTime>("last_update_time"),
        col<&RssSourceFields::customOrder>("custom_order"),
        col<&RssSourceFields::type>("type"),
        col<&RssSourceFields::userid>("userid"),
        col<&RssSourceFields::usertocken>("usertocken").secret(),
        col<&RssSourceFields::reserved>("reserved"),
    });

// The same link from two origins makes two rows. Within one origin, the same link under two values
// of sort is one row, because sort is not part of the key. The column name order is a reserved
// word in SQL and needs quotes in statements written by hand.
const Table<RssArticleFields> rssArticles("rssArticles", key("origin", "link"),
    {
        col<&RssArticleFields::origin>("origin"),
        col<&RssArticleFields::sort>("sort"),
        col<&RssArticleFields::title>("title"),
        col<&RssArticleFields::order>("order"),
        col<&RssArticleFields::link>("link"),
        col<&RssArticleFields::pubDate>("pub_date"),
        col<&RssArticleFields::description>("description"),
        col<&RssArticleFields::content>("content"),
        col<&RssArticleFields::image>("image"),
        col<&RssArticleFields::read>("read"),
        col<&RssArticleFields::variable>("variable"),
    });

// The key is that of rssArticles, so an article and its star can be matched by origin and link.
// Title, content and image are stored here again and not referred to, so a star can still be shown
// when the article's row is gone.
const Table<RssStar> rssStars("rssStars", key("origin", "link"),
    {
        col<&RssStar::origin>("origin"),
        col<&RssStar::sort>("sort"),
        col<&RssStar::title>("title"),
        col<&RssStar::starTime>("star_time"),
        col<&RssStar::link>("link"),
        col<&RssStar::pubDate>("pub_date"),
        col<&RssStar::description>("description"),
        col<&RssStar::content>("content"),
        col<&RssStar::image>("image"),
        col<&RssStar::variable>("variable"),
    });

// The key is id and not url, so it does not stop two rows from having the same url. The column
// name update is a reserved word in SQL and needs quotes in statements written by hand.
const Table<RssSub> rssSubs("rssSubs", key("id"),
    {
        col<&RssSub::id>("id"),
        col<&RssSub::name>("name"),
        col<&RssSub::url>("url"),
        col<&RssSub::type>("type"),
        col<&RssSub::customOrder>("custom_order"),
        col<&RssSub::autoUpdate>("auto_update"),
        col<&RssSub::update>("update"),
    });

// The key is record alone and there is no column for the origin, so two articles that lead to the
// same record value share one read mark.
const Table<RssReadRecord> rssReadRecords("rssReadRecords", key("record"),
    {
        col<&RssReadRecord::record>("record"),
        col<&RssReadRecord::read>("read"),
    });

// The children sit inside the row as one converted value. SQL cannot address a single child as a
// row, so changing one means writing the whole column again, and deleting the row deletes them
// all. The column name group is a reserved word in SQL.
const Table<Discovery> discoveries("discoveries", key("url"),
    {
        col<&Discovery::url>("url"),
        col<&Discovery::name>("name"),
        col<&Discovery::icon>("icon"),
        col<&Discovery::group>("group"),
        col<&Discovery::enabled>("enabled"),
        col<&Discovery::children, DiscoveryChildConverter>("children"),
    });

// With url as the key, a url that is recorded twice still has one row.
const Table<CrashSource> crashSource("crash_source", key("url"),
    {
        col<&CrashSource::url>("url"),
        col<&CrashSource::reserved>("reserved"),
    });

// There is one row for a url, so whatever belongs to that url has to fit in the single cookie
// value. Code that adds to it must combine old and new before writing, as a plain replacement
// drops what was there.
const Table<Cookie> cookies("cookies", key("url"),
    {
        col<&Cookie::url>("url"),
        col<&Cookie::cookie>("cookie"),
    });

// The definition treats deadline as an ordinary column and does not hide rows by it, so code that
// reads a value has to compare the deadline itself. Write value and deadline together, or a new
// value keeps the deadline of the old one.
const Table<Cache> caches("caches", key("key"),
    {
        col<&Cache::key>("key"),
        col<&Cache::value>("value"),
        col<&Cache::deadline>("deadline"),
    });

}
