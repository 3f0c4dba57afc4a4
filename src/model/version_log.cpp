/*
 * Converts change log entries from JSON and back under the same five keys, so that what toJson()
 * writes can be read again.
 */
#include "model/version_log.h"

#include "model/json_fields.h"

namespace reader {

VersionLog VersionLog::fromJson(const Json& map)
{
    jsonFields::object(map);
    VersionLog log;
    log.intro = jsonFields::text(map, "intro");
    log.reserved = jsonFields::text(map, "reserved");
    log.url = jsonFields::text(map, "url");
    log.version = jsonFields::text(map, "version");
    // Needs log.version to be read first: version "1.2" without a date gives the date "1.2".
    log.date = jsonFields::text(map, "date", log.version);
    return log;
}

Json VersionLog::toJson() const
{
    return {{"intro", intro}, {"reserved", reserved}, {"url", url}, {"version", version}, {"date", date}};
}

}
