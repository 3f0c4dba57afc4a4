// What is known of a book's stored texts as a whole.
#pragma once

#include <QString>

namespace reader {

struct BookTexts {
    QString bookUrl;
    // When the last text was stored, in milliseconds since 1970.
    qint64 storedAt = 0;
    // The user wanted to have them offline: only the user deletes them.
    bool isKept = false;
};

}
