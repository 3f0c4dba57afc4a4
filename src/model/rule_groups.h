// The rules of a book source, grouped by the page that they read. The texts belong to the rule engine.
#pragma once

#include "base/json.h"

#include <QString>

namespace reader {

// Every `fromJson` takes an object or a text that holds one, gives an empty group for anything else, and fails at a
// value that is no text.

// A list of books: search results, or a page of a discovery category.
struct RuleSearch {
    QString author;
    QString bookList;
    QString bookUrl;
    QString coverUrl;
    QString intro;
    QString kind;
    QString lastChapter;
    QString name;
    QString wordCount;

    static RuleSearch fromJson(const Json& json);
    Json toJson() const;
    // The same as a text.
    QString toString() const;
    bool operator==(const RuleSearch&) const = default;
};

struct RuleBookInfo {
    QString init;
    QString author;
    QString coverUrl;
    QString intro;
    QString kind;
    QString lastChapter;
    QString name;
    QString canReName;
    QString tocUrl;
    QString wordCount;
    QString ttsDice;

    static RuleBookInfo fromJson(const Json& json);
    Json toJson() const;
    QString toString() const;
    bool operator==(const RuleBookInfo&) const = default;
};

struct RuleToc {
    QString chapterList;
    QString chapterName;
    QString chapterUrl;
    QString isVip;
    QString isVolume;
    QString nextTocUrl;
    QString updateTime;

    static RuleToc fromJson(const Json& json);
    Json toJson() const;
    QString toString() const;
    bool operator==(const RuleToc&) const = default;
};

struct RuleContent {
    QString content;
    QString nextContentUrl;
    QString imageStyle;
    QString webJs;
    QString sourceRegex;
    QString replaceRegex;

    static RuleContent fromJson(const Json& json);
    Json toJson() const;
    QString toString() const;
    bool operator==(const RuleContent&) const = default;
};

struct RuleReview {
    QString review;

    static RuleReview fromJson(const Json& json);
    Json toJson() const;
    QString toString() const;
    bool operator==(const RuleReview&) const = default;
};

}
