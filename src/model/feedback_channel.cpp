/*
 * Converts a feedback channel from and to JSON, using the strict field readers: an absent or null
 * key leaves an empty text or 0.
 */
#include "model/feedback_channel.h"

#include "model/json_fields.h"

namespace reader {

FeedbackChannel FeedbackChannel::fromJson(const Json& map)
{
    // Without this check a list or a plain text would pass as a channel with nothing in it.
    jsonFields::object(map);
    FeedbackChannel channel;
    channel.id = jsonFields::number(map, "id");
    channel.type = jsonFields::text(map, "type");
    channel.name = jsonFields::text(map, "name");
    channel.icon = jsonFields::text(map, "icon");
    channel.image = jsonFields::text(map, "image");
    channel.link = jsonFields::text(map, "link");
    channel.desc = jsonFields::text(map, "desc");
    channel.click = jsonFields::number(map, "click");
    return channel;
}

Json FeedbackChannel::toJson() const
{
    return {{"id", id}, {"type", type}, {"name", name}, {"icon", icon}, {"image", image}, {"link", link}, {"desc", desc},
        {"click", click}};
}

}
