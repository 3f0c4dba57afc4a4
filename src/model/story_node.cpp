/*
 * Reads and writes a link as JSON and turns it into a chapter.
 */
#include "model/story_node.h"

#include "model/chapter.h"
#include "model/json_fields.h"

namespace reader {

StoryNode StoryNode::fromJson(const Json& map)
{
    jsonFields::object(map);
    // The index is not read and stays 0, so whoever collects the links has to set it before
    // calling chapter(), which passes it on.
    return {
        .title = jsonFields::text(map, "title"),
        .href = jsonFields::text(map, "href"),
        .ref = jsonFields::number(map, "ref", -1),
    };
}

Json StoryNode::toJson() const { return {{"title", title}, {"href", href}, {"ref", ref}}; }

ChapterPtr StoryNode::chapter() const
{
    return std::make_shared<Chapter>(ChapterFields {.url = href, .title = title, .index = index});
}

}
