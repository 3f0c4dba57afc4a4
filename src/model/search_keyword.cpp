/*
 * Writes a searched word and its usage numbers as one JSON object.
 */
#include "model/search_keyword.h"

namespace reader {

Json SearchKeyword::toJson() const
{
    return {{"word", word}, {"usage", usage}, {"lastUseTime", lastUseTime}};
}

}
