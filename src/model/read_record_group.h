// The periods of the reading statistics.
#pragma once

namespace reader {

enum class ReadRecordGroup { day, week, month, year, all };

}
