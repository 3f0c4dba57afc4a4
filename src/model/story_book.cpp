/*
 * Reads and writes the book details of a web page as a flat JSON object of texts. An exception
 * from a read leaves fromJson with no partial result, and Story::fromJson then goes on without a
 * book.
 */
#include "model/story_book.h"

#include "model/json_fields.h"

namespace reader {

StoryBook StoryBook::fromJson(const Json& map)
{
    const auto text = [&](const char* key) { return jsonFields::text(map, key); };
    // Checks the kind of the whole value before the first key is looked up in it.
    jsonFields::object(map);
    return {
        .name = text("name"),
        .cover = text("cover"),
        .url = text("url"),
        .intro = text("intro"),
        .author = text("author"),
        .kind = text("kind"),
        .lastChapter = text("lastChapter"),
    };
}

Json StoryBook::toJson() const
{
    return {{"name", name}, {"cover", cover}, {"url", url}, {"intro", intro}, {"author", author}, {"kind", kind},
        {"lastChapter", lastChapter}};
}

}
