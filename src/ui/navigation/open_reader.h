// The reading screen as the rest of the program knows it. Its logic implements this; Logic::find<OpenReader>() finds it
// while it is open.
#pragma once

#include "model/book.h"

namespace reader {

class OpenReader {
public:
    virtual ~OpenReader() = default;

    virtual BookPtr book() const = 0;
    // Goes on with another book, where it was left: this reader's page gives way to another one. The same book is shown as it has
    // become.
    virtual void setBook(BookPtr book) = 0;
    // Goes on with another book, in that chapter, or that far within it.
    virtual void openAt(BookPtr book, std::optional<qint64> chapter, std::optional<double> progress) = 0;
    // Goes on where one was, without the menus.
    virtual void readOn() = 0;
    // Turns to that place within the chapter, 0 to 1.
    virtual void toChapterAtProgress(qint64 chapter, double progress) = 0;
};

}
