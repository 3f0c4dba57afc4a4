/*
 * Reads what the page script reports into a Story and writes it back. Story::fromJson works in
 * three stages: the address and title, then the nested parts under a try block, then the flags and
 * the text. The helpers above it treat null as empty and throw at other wrong kinds, which ends
 * the middle stage but not the reading.
 */
#include "model/story.h"

#include "base/task.h"
#include "model/json_fields.h"

namespace reader {

namespace {

// Null entries are skipped, so the result can be shorter than the list. One bad entry throws and
// loses the whole list, since the caller's assignment never happens.
QList<StoryNode> nodesOf(const Json& list)
{
    if (!list.is_null() && !list.is_array())
        throw Error(QStringLiteral("no list of links"));
    QList<StoryNode> nodes;
    for (const Json& node : list) {
        if (!node.is_null())
            nodes.append(StoryNode::fromJson(node));
    }
    return nodes;
}

// An absent part reads as an empty one.
template <typename Part> Part partOf(const Json& map, const char* key)
{
    // Null becomes an empty object because the parts' own readers are given objects only; the
    // optional in the story is then set, with blank texts inside.
    const Json& part = at(map, key);
    return Part::fromJson(part.is_null() ? Json::object() : part);
}

Json listOf(const QList<StoryNode>& nodes)
{
    Json list = Json::array();
    for (const StoryNode& node : nodes)
        list.push_back(node.toJson());
    return list;
}

// An unset part is written as null, which partOf reads back as a set but blank one: a round trip
// does not keep the difference.
template <typename Part> Json jsonOf(const std::optional<Part>& part) { return part ? part->toJson() : Json(); }

}

Story Story::fromJson(const Json& map)
{
    jsonFields::object(map);
    Story story;
    story.href = jsonFields::text(map, "href");
    story.title = jsonFields::text(map, "title");
    // The order matters: if "toc" throws, both lists are kept, but all six links and the book stay
    // unset and the article stays as it was made.
    try {
        story.chapters = nodesOf(at(map, "chapters"));
        story.maybePages = nodesOf(at(map, "maybePages"));
        story.toc = partOf<StoryNode>(map, "toc");
        story.moreToc = partOf<StoryNode>(map, "moreToc");
        story.prevChapter = partOf<StoryNode>(map, "prevChapter");
        story.nextChapter = partOf<StoryNode>(map, "nextChapter");
        story.prevPage = partOf<StoryNode>(map, "prevPage");
        story.nextPage = partOf<StoryNode>(map, "nextPage");
        story.article = partOf<Article>(map, "article");
        story.book = partOf<StoryBook>(map, "book");
    } catch (const std::exception&) {
        // The page's script met an odd page: what it found until here still serves.
    }
    // Outside the try block, like href and title: an exception here reaches the caller, and the
    // story is lost.
    story.isToc = jsonFields::flag(map, "isToc");
    story.isBook = jsonFields::flag(map, "isBook");
    story.isContent = jsonFields::flag(map, "isContent");
    story.textContent = jsonFields::text(map, "textContent");
    return story;
}

Json Story::toJson() const
{
    return {{"href", href}, {"title", title}, {"chapters", listOf(chapters)}, {"toc", jsonOf(toc)}, {"moreToc", jsonOf(moreToc)},
        {"prevChapter", jsonOf(prevChapter)}, {"nextChapter", jsonOf(nextChapter)}, {"prevPage", jsonOf(prevPage)},
        {"nextPage", jsonOf(nextPage)}, {"maybePages", listOf(maybePages)}, {"isToc", isToc}, {"isBook", isBook},
        {"isContent", isContent}, {"article", article.toJson()}, {"textContent", textContent}, {"book", jsonOf(book)}};
}

}
