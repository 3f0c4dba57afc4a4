/*
 * Writes a stored cookie text and its address as JSON.
 */
#include "model/cookie.h"

namespace reader::store {

Json Cookie::toJson() const
{
    return {{"url", url}, {"cookie", cookie}};
}

}
