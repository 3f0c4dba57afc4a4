// The chapters of a book whose file lies in the library. The file is cut first; then the library takes them in one step, with all
// that is counted by them: read marks, the place, the listener's place and bookmarks. Until then the old ones stay.
#pragma once

#include "books/book_format.h"
#include "books/txt/recut_places.h"

namespace reader {

// A local book has other chapters now.
struct EditionEvent {
    QString bookUrl;
    QList<ChapterFields> chapters;
    std::shared_ptr<const RecutPlaces> places;

    // Gives them to a copy of the book, which stays at its words. False when it has them already.
    bool giveTo(const BookPtr& book) const;
};

namespace FileChapters {

// Gives the book its stored chapters, or else those that its file has.
Task<> load(BookPtr book);
// Cuts the file, which takes the place of the book's own. `tocUrl`: by another contents rule.
Task<> renew(QString bookUrl, std::shared_ptr<const BookFile> file, std::optional<QString> tocUrl = {});
// Cuts the books whose turn didn't come yet, one after another.
void cutOthers();

}

}
