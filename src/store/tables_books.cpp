/*
 * Ties the members of the book records to the columns that store them, for the tables of books,
 * chapters, reading and searches. Layout builds the create statements from these lists, with the
 * columns in the order given here. The strings are the names in the database file: to rename one
 * means to migrate existing files, and SQL written by hand must follow. The names in a key must
 * match columns of the same table, since they go into the PRIMARY KEY clause as they stand.
 */
#include "store/tables.h"

#include "model/book.h"
#include "model/book_group.h"
#include "model/book_texts.h"
#include "model/bookmark.h"
#include "model/cache_book.h"
#include "model/chapter.h"
#include "model/chapter_content.h"
#include "model/read_record.h"
#include "model/search_book.h"
#include "model/search_keyword.h"

namespace reader::store::tables {

// The address alone is the key, so an edition at another address is another row. A column with
// def(), such as shelf with 0, may be left out by a write that adds a row, since isRequired() is
// false for it. SQLite also needs such a default to add a NOT NULL column to a table that has
// rows. "group" and "order" are SQL keywords and must be quoted in statements written by hand.
const Table<BookFields> books("books", key("book_url"),
    {
        col<&BookFields::bookUrl>("book_url"),
        col<&BookFields::firstBookUrl>("first_book_url").def(""),
        col<&BookFields::tocUrl>("toc_url"),
        col<&BookFields::origin>("origin"),
        col<&BookFields::originName>("origin_name"),
        col<&BookFields::name>("name"),
        col<&BookFields::author>("author"),
        col<&BookFields::kind>("kind"),
        col<&BookFields::customTag>("custom_tag"),
        col<&BookFields::coverUrl>("cover_url"),
        col<&BookFields::customCoverUrl>("custom_cover_url"),
        col<&BookFields::intro>("intro"),
        col<&BookFields::customIntro>("custom_intro"),
        col<&BookFields::charset>("charset"),
        col<&BookFields::type>("type"),
        col<&BookFields::group>("group"),
        col<&BookFields::latestChapterTitle>("latest_chapter_title"),
        col<&BookFields::latestChapterTime>("latest_chapter_time"),
        col<&BookFields::lastCheckTime>("last_check_time"),
        col<&BookFields::lastCheckCount>("last_check_count"),
        col<&BookFields::totalChapterNum>("total_chapter_num"),
        col<&BookFields::durChapterTitle>("dur_chapter_title"),
        col<&BookFields::durChapterIndex>("dur_chapter_index"),
        col<&BookFields::durChapterPos>("dur_chapter_pos"),
        col<&BookFields::durChapterTime>("dur_chapter_time"),
        col<&BookFields::wordCount>("word_count"),
        col<&BookFields::canUpdate>("can_update"),
        col<&BookFields::order>("order"),
        col<&BookFields::originOrder>("origin_order"),
        col<&BookFields::variable>("variable"),
        col<&BookFields::readConfig>("read_config"),
        col<&BookFields::replaceRuleIds>("replace_rule_ids").def(""),
        col<&BookFields::opencc>("opencc").def(""),
        col<&BookFields::theme>("theme").def(""),
        col<&BookFields::ttsDices>("tts_dices").def(""),
        col<&BookFields::usedDice>("used_dice").def(""),
        col<&BookFields::bookSource>("book_source").def(""),
        col<&BookFields::renamed>("renamed").def(0),
        col<&BookFields::shelf>("shelf").def(0),
        col<&BookFields::createTime>("create_time").def(0),
    });

// Two books may share a chapter's address, but one book can't have it twice: "/1" in books A and B
// makes two rows, a second "/1" in A is a conflict. The index is neither in the key nor unique, so
// the table itself doesn't stop two chapters from having the same number. As url leads the key,
// its index is no help in finding chapters by book_url alone. "index" is an SQL keyword and needs
// quotes.
const Table<ChapterFields> chapters("chapters", key("url", "book_url"),
    {
        col<&ChapterFields::url>("url"),
        col<&ChapterFields::title>("title"),
        col<&ChapterFields::isVolume>("is_volume"),
        col<&ChapterFields::baseUrl>("base_url"),
        col<&ChapterFields::bookUrl>("book_url"),
        col<&ChapterFields::index>("index"),
        col<&ChapterFields::isVip>("is_vip"),
        col<&ChapterFields::isPay>("is_pay"),
        col<&ChapterFields::isRead>("is_read"),
        col<&ChapterFields::isGain>("is_gain"),
        col<&ChapterFields::resourceUrl>("resource_url"),
        col<&ChapterFields::tag>("tag"),
        col<&ChapterFields::start>("start"),
        col<&ChapterFields::end>("end"),
        col<&ChapterFields::startFragmentId>("start_fragment_id"),
        col<&ChapterFields::endFragmentId>("end_fragment_id"),
        col<&ChapterFields::variable>("variable"),
    });

// Has the same key as chapters, so a text is found by the chapter's address and its book's
// together. The two tables lie in different files, where SQLite can't tie them by a foreign key:
// when a chapter is deleted, its text stays until it is deleted here as well.
const Table<ChapterContent> chapterContents("chapter_contents", key("url", "book_url"),
    {
        col<&ChapterContent::url>("url"),
        col<&ChapterContent::bookUrl>("book_url"),
        col<&ChapterContent::title>("title"),
        col<&ChapterContent::content>("content"),
        col<&ChapterContent::pureTitle>("pure_title"),
        col<&ChapterContent::pureContent>("pure_content"),
    });

// One row for a whole book, beside the many rows that chapter_contents may have for the same
// book_url.
const Table<BookTexts> bookTexts("book_texts", key("book_url"),
    {
        col<&BookTexts::bookUrl>("book_url"),
        col<&BookTexts::storedAt>("stored_at"),
        col<&BookTexts::isKept>("is_kept"),
    });

// This name is in camel case in the database too, so SQL written by hand must not say read_record.
// All five key columns together make a row: the same start on two devices gives two rows, while a
// later end_time with the same five values is still the same row. The columns from year to hour
// are not computed by SQLite, so whoever writes a row must set them to fit its time.
const Table<ReadRecord> readRecord("readRecord", key("user_id", "device_id", "book_url", "start_time", "type"),
    {
        col<&ReadRecord::userId>("user_id"),
        col<&ReadRecord::deviceId>("device_id"),
        col<&ReadRecord::bookUrl>("book_url"),
        col<&ReadRecord::type>("type"),
        col<&ReadRecord::deviceName>("device_name"),
        col<&ReadRecord::bookName>("book_name"),
        col<&ReadRecord::origin>("origin"),
        col<&ReadRecord::startTime>("start_time"),
        col<&ReadRecord::endTime>("end_time"),
        col<&ReadRecord::duration>("duration"),
        col<&ReadRecord::year>("year"),
        col<&ReadRecord::month>("month"),
        col<&ReadRecord::week>("week"),
        col<&ReadRecord::day>("day"),
        col<&ReadRecord::hour>("hour"),
    });

// The place is the key, so a place holds one bookmark at most, whatever its text or time. When
// chapters get new numbers, the keys change with them: a bookmark that goes from chapter 7 to 8
// conflicts with one that is already at the same position in 8.
const Table<Bookmark> bookmarks("bookmarks", key("book_url", "chapter_index", "chapter_pos"),
    {
        col<&Bookmark::createAt>("create_at"),
        col<&Bookmark::bookUrl>("book_url"),
        col<&Bookmark::bookName>("book_name"),
        col<&Bookmark::bookAuthor>("book_author"),
        col<&Bookmark::chapterIndex>("chapter_index"),
        col<&Bookmark::chapterPos>("chapter_pos"),
        col<&Bookmark::chapterName>("chapter_name"),
        col<&Bookmark::bookText>("book_text"),
        col<&Bookmark::content>("content"),
    });

// The number comes from SQLite when an insert leaves it out, and AUTOINCREMENT doesn't give the
// number of a deleted group to a new one. The column must remain the only one in the key, because
// createStatement() writes no key clause for this table. Two groups can't have the same name: the
// second insert fails.
const Table<BookGroupFields> bookGroups("book_groups", key("group_id"),
    {
        col<&BookGroupFields::groupId>("group_id").autoIncrement(),
        col<&BookGroupFields::groupName>("group_name").unique(),
        col<&BookGroupFields::cover>("cover"),
        col<&BookGroupFields::order>("order"),
        col<&BookGroupFields::enableRefresh>("enable_refresh"),
        col<&BookGroupFields::show>("show"),
        col<&BookGroupFields::bookSort>("book_sort"),
    });

// One row for each book address. Both chapter counts are plain numbers that SQLite doesn't compare
// with each other or with the chapters, so the code that writes them must keep them right.
const Table<CacheBookFields> cacheBook("cache_book", key("book_url"),
    {
        col<&CacheBookFields::bookUrl>("book_url"),
        col<&CacheBookFields::bookName>("book_name"),
        col<&CacheBookFields::sourceName>("source_name"),
        col<&CacheBookFields::author>("author"),
        col<&CacheBookFields::totalChapterNum>("total_chapter_num"),
        col<&CacheBookFields::cachedChapterNum>("cached_chapter_num"),
        col<&CacheBookFields::createAt>("create_at"),
        col<&CacheBookFields::updateAt>("update_at"),
        col<&CacheBookFields::completeAt>("complete_at"),
    });

// A find belongs to its source and keyword: one address found by 3 sources under 2 keywords makes
// 6 rows, and finding it again under the same three values meets the existing row. The order of
// the key lets its index serve a search by origin, or by origin and keyword, but not one by
// keyword alone.
const Table<SearchBook> searchBook("search_book", key("origin", "keyword", "book_url"),
    {
        col<&SearchBook::bookUrl>("book_url"),
        col<&SearchBook::origin>("origin"),
        col<&SearchBook::originName>("origin_name"),
        col<&SearchBook::keyword>("keyword"),
        col<&SearchBook::type>("type"),
        col<&SearchBook::name>("name"),
        col<&SearchBook::author>("author"),
        col<&SearchBook::kind>("kind"),
        col<&SearchBook::coverUrl>("cover_url"),
        col<&SearchBook::intro>("intro"),
        col<&SearchBook::wordCount>("word_count"),
        col<&SearchBook::latestChapterTitle>("latest_chapter_title"),
        col<&SearchBook::tocUrl>("toc_url"),
        col<&SearchBook::time>("time"),
        col<&SearchBook::variable>("variable"),
        col<&SearchBook::originOrder>("origin_order"),
        col<&SearchBook::chapterWordCountText>("chapter_word_count_text"),
        col<&SearchBook::chapterWordCount>("chapter_word_count"),
        col<&SearchBook::respondTime>("respond_time"),
        col<&SearchBook::reserved>("reserved"),
    });

// One row for each word, so a word searched three times is one row whose usage is counted up, and
// a repeat must change the row instead of adding one. The column has no collation of its own, so
// SQLite compares exactly: "Dune" and "dune" are two words.
const Table<SearchKeyword> searchKeywords("search_keywords", key("word"),
    {
        col<&SearchKeyword::word>("word"),
        col<&SearchKeyword::usage>("usage"),
        col<&SearchKeyword::lastUseTime>("last_use_time"),
    });

}
