// What a book can be marked as.
#pragma once

namespace reader {

enum class BookReadStatus { unread, setAside, reading, finished };

}
