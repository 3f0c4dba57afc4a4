// What the page script found on a web page that can be read as part of a book.
#pragma once

#include "base/json.h"
#include "model/article.h"
#include "model/story_book.h"
#include "model/story_node.h"

#include <QList>

#include <optional>

namespace reader {

struct Story {
    QString href;
    QString title;
    QList<StoryNode> chapters;
    // A story that was read from JSON has all six links, if with blank texts.
    std::optional<StoryNode> toc;
    std::optional<StoryNode> moreToc;
    std::optional<StoryNode> prevChapter;
    std::optional<StoryNode> nextChapter;
    std::optional<StoryNode> prevPage;
    std::optional<StoryNode> nextPage;
    QList<StoryNode> maybePages;
    bool isToc = false;
    bool isBook = false;
    bool isContent = false;
    Article article;
    QString textContent;
    std::optional<StoryBook> book;

    // Throws at a value of a wrong kind, except in the links, the article and the book: there it skips what follows.
    static Story fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
