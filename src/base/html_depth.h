// Tells before parsing how deeply a page's tags are nested: the parser's time grows with the square of the depth.
#pragma once

#include <string_view>

namespace reader {

// Follows the tags as the parser would, roughly: end tags that may be left out don't count as nesting.
bool isHtmlDeeperThan(std::string_view utf8, size_t limit);

}
