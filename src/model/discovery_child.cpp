/*
 * Converts a discovery category from and to JSON. Only the four texts take part: a category that
 * was read starts with no books, page 0 and no failure.
 */
#include "model/discovery_child.h"

#include "model/json_fields.h"

namespace reader {

DiscoveryChildPtr DiscoveryChild::fromJson(const Json& json)
{
    auto child = std::make_shared<DiscoveryChild>();
    child->title = jsonFields::text(json, "title");
    child->url = jsonFields::text(json, "url");
    child->parent = jsonFields::text(json, "parent");
    child->baseUrl = jsonFields::text(json, "baseUrl");
    return child;
}

Json DiscoveryChild::toJson() const { return {{"title", title}, {"url", url}, {"parent", parent}, {"baseUrl", baseUrl}}; }

}
