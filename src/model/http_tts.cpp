/*
 * Writes a speech engine as one JSON object. The three number fields have no initial value, so
 * they must be set before this is called.
 */
#include "model/http_tts.h"

namespace reader {

Json HttpTts::toJson() const
{
    return {
        {"id", id},
        {"name", name},
        {"url", url},
        {"contentType", contentType},
        {"concurrentRate", concurrentRate},
        {"loginUrl", loginUrl},
        {"loginUi", loginUi},
        {"header", header},
        {"jsLib", jsLib},
        {"enabledCookieJar", enabledCookieJar},
        {"loginCheckJs", loginCheckJs},
        {"lastUpdateTime", lastUpdateTime},
    };
}

}
