/*
 * Recognises book sources in the older flat layout and reads them into the fields of the current
 * one. Tables pair each old key with a member of a rule group, and `readAll` goes through the
 * plain fields and the tables with one `RecordReader`. That reader remembers the key it is at,
 * which is how `fromV2Json` can name the one that failed.
 */
#include "model/legacy_book_source.h"

#include "base/task.h"
#include "model/rule_keys.h"

namespace reader {

namespace {

// "ruleChapterUrl" stands in `kToc` as well: one old value fills both the table of contents
// address here and the chapter address there.
constexpr RuleKey<RuleBookInfo> kBookInfo[] = {
    {"ruleBookInfoInit", &RuleBookInfo::init},
    {"ruleBookAuthor", &RuleBookInfo::author},
    {"ruleCoverUrl", &RuleBookInfo::coverUrl},
    {"ruleIntroduce", &RuleBookInfo::intro},
    {"ruleBookKind", &RuleBookInfo::kind},
    {"ruleBookLastChapter", &RuleBookInfo::lastChapter},
    {"ruleBookName", &RuleBookInfo::name},
    {"canReName", &RuleBookInfo::canReName, true},
    {"ruleChapterUrl", &RuleBookInfo::tocUrl},
    {"ruleBookWordCount", &RuleBookInfo::wordCount},
};

constexpr RuleKey<RuleContent> kContent[] = {
    {"ruleBookContent", &RuleContent::content},
    {"ruleContentUrlNext", &RuleContent::nextContentUrl},
    {"ruleBookContentWebJs", &RuleContent::webJs},
    {"ruleBookContentSourceRegex", &RuleContent::sourceRegex},
    {"ruleBookContentReplaceRegex", &RuleContent::replaceRegex},
};

// Serves two groups, search and explore, so a change to a row affects both.
constexpr RuleKey<RuleSearch> kSearch[] = {
    {"ruleSearchAuthor", &RuleSearch::author},
    {"ruleSearchList", &RuleSearch::bookList},
    {"ruleSearchNoteUrl", &RuleSearch::bookUrl},
    {"ruleSearchCoverUrl", &RuleSearch::coverUrl},
    {"ruleSearchIntroduce", &RuleSearch::intro},
    {"ruleSearchKind", &RuleSearch::kind},
    {"ruleSearchLastChapter", &RuleSearch::lastChapter},
    {"ruleSearchName", &RuleSearch::name},
    {"ruleSearchWordCount", &RuleSearch::wordCount},
};

constexpr RuleKey<RuleReview> kReview[] = {{"review", &RuleReview::review}};

constexpr RuleKey<RuleToc> kToc[] = {
    {"ruleChapterList", &RuleToc::chapterList},
    {"ruleChapterName", &RuleToc::chapterName},
    {"ruleChapterUrl", &RuleToc::chapterUrl},
    {"isVip", &RuleToc::isVip},
    {"ruleChapterUrlNext", &RuleToc::nextTocUrl},
    {"ruleChapterUpdateTime", &RuleToc::updateTime},
};

// The order decides which key is reported when several are wrong. With a bad "bookSourceName", the
// comment and the group are already read and everything after the name is untouched.
void readAll(RecordReader& in, BookSourceFields& source)
{
    in.text("bookSourceComment", source.bookSourceComment);
    in.text("bookSourceGroup", source.bookSourceGroup);
    in.text("bookSourceName", source.bookSourceName);
    in.integer("bookSourceType", source.bookSourceType);
    in.text("bookSourceUrl", source.bookSourceUrl);
    in.text("ruleBookUrlPattern", source.bookUrlPattern);
    in.text("concurrentRate", source.concurrentRate);
    in.text("coverDecodeJs", source.coverDecodeJs);
    in.integer("customOrder", source.customOrder);
    // The old key is "enable", unlike the field's name and the two keys below.
    in.strictFlag("enable", source.enabled);
    in.strictFlag("enabledCookieJar", source.enabledCookieJar);
    in.strictFlag("enabledExplore", source.enabledExplore);
    in.text("exploreUrl", source.exploreUrl);
    in.text("exploreScreen", source.exploreScreen);
    in.text("header", source.header);
    in.integer("lastUpdateTime", source.lastUpdateTime);
    in.text("loginCheckJs", source.loginCheckJs);
    in.text("loginUi", source.loginUi);
    in.text("loginUrl", source.loginUrl);
    in.integer("respondTime", source.respondTime);
    source.ruleBookInfo = readRules(in, kBookInfo);
    source.ruleContent = readRules(in, kContent);
    // The older layout has no list rules of its own for exploring, so the search rules are read a
    // second time.
    source.ruleExplore = readRules(in, kSearch);
    source.ruleReview = readRules(in, kReview);
    source.ruleSearch = readRules(in, kSearch);
    source.ruleToc = readRules(in, kToc);
    in.text("ruleSearchUrl", source.searchUrl);
    in.text("variableComment", source.variableComment);
    in.integer("weight", source.weight);
}

}

// Both keys must be there and not null; one alone isn't enough. Their kind isn't looked at, so a
// wrong one only shows when the source is read.
bool isV2Json(const Json& json) { return !at(json, "ruleSearchList").is_null() && !at(json, "ruleChapterList").is_null(); }

std::optional<QString> fromV2Json(const Json& json, BookSourceFields& source)
{
    // Stands outside the `try` so that the handler can still ask it for the key.
    RecordReader in(json);
    try {
        readAll(in, source);
        return std::nullopt;
    } catch (...) {
        qWarning().noquote() << "BookSource.fromV2Json:" << currentErrorText();
        // What was read before the failure stays in `source`, so a caller that gets a key back
        // holds a half-filled source.
        return in.key();
    }
}

}
