// Parts of a book's stored fields, for those who take over no more than that.
//
//   PlaceInBook::copy(*from, *to);
#pragma once

#include "model/book.h"

namespace reader {

template <auto... members> struct BookPart {
    static void copy(const BookFields& from, BookFields& to) { ((to.*members = from.*members), ...); }
};

// Where somebody is in the book, and since when. The words at the top of the page stand among the reading settings.
using PlaceInBook = BookPart<&BookFields::durChapterTitle, &BookFields::durChapterIndex, &BookFields::durChapterPos,
    &BookFields::durChapterTime>;

// What belongs to the person, besides the place: it goes along to another edition of the book. All that isn't named here
// belongs to the edition: what its site or file tells of it, and what was worked out from that.
using PersonsPart = BookPart<&BookFields::name, &BookFields::renamed, &BookFields::customCoverUrl, &BookFields::customIntro,
    &BookFields::canUpdate, &BookFields::shelf, &BookFields::group, &BookFields::customTag, &BookFields::order,
    &BookFields::createTime, &BookFields::theme, &BookFields::readConfig, &BookFields::usedDice,
    // Which news were seen, and when the last ones came to the shelf.
    &BookFields::lastCheckCount, &BookFields::latestChapterTime>;

// What each load of the book's page and its chapters fills. The name, too, unless the user has given it one.
using LoadedPart = BookPart<&BookFields::tocUrl, &BookFields::author, &BookFields::kind, &BookFields::coverUrl,
    &BookFields::intro, &BookFields::latestChapterTitle, &BookFields::latestChapterTime, &BookFields::totalChapterNum,
    &BookFields::wordCount, &BookFields::ttsDices>;

}
