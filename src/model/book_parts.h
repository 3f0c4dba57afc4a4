// The parts of a book's stored fields, for those who take over no more than that. Each field belongs to one of them.
//
//   PlaceInBook::copy(*from, *to);
#pragma once

#include "model/book.h"

namespace reader {

template <auto... members> struct BookPart {
    static constexpr std::size_t size = sizeof...(members);
    static void copy(const BookFields& from, BookFields& to) { ((to.*members = from.*members), ...); }
    // Copies the fields that are others than before.
    static void copyChanges(const BookFields& before, const BookFields& from, BookFields& to)
    {
        ((from.*members == before.*members ? void() : void(to.*members = from.*members)), ...);
    }
};

// Where somebody is in the book, and since when. The words at the top of the page stand among the reading settings.
using PlaceInBook = BookPart<&BookFields::durChapterTitle, &BookFields::durChapterIndex, &BookFields::durChapterPos,
    &BookFields::durChapterTime>;

// What belongs to the person, besides the place: it goes along to another edition of the book. The name is the site's until the
// person gives it another one, and the settings hold both: BookNames.
using PersonsPart = BookPart<&BookFields::name, &BookFields::renamed, &BookFields::customCoverUrl, &BookFields::customIntro,
    &BookFields::canUpdate, &BookFields::shelf, &BookFields::group, &BookFields::customTag, &BookFields::order,
    &BookFields::createTime, &BookFields::theme, &BookFields::readConfig, &BookFields::usedDice,
    // Which news were seen.
    &BookFields::lastCheckCount>;

// What a load of the book's page and its chapters fills. The book gets it once it is stored; on the first load, with the first
// chapters.
using LoadedPart = BookPart<&BookFields::tocUrl, &BookFields::author, &BookFields::kind, &BookFields::coverUrl,
    &BookFields::intro, &BookFields::latestChapterTitle, &BookFields::latestChapterTime, &BookFields::totalChapterNum,
    &BookFields::lastCheckTime, &BookFields::wordCount, &BookFields::ttsDices>;

// By what an edition is known, whence it comes and how its texts are made. A load leaves it alone.
using EditionPart = BookPart<&BookFields::bookUrl, &BookFields::firstBookUrl, &BookFields::origin, &BookFields::originName,
    &BookFields::originOrder, &BookFields::bookSource, &BookFields::type, &BookFields::charset, &BookFields::variable,
    &BookFields::replaceRuleIds, &BookFields::opencc>;

namespace detail {

struct AnyField {
    template <typename T> operator T() const;
};

template <typename... Fields> consteval std::size_t countFields()
{
    if constexpr (requires { BookFields {Fields()..., AnyField()}; })
        return countFields<Fields..., AnyField>();
    else
        return sizeof...(Fields);
}

static_assert(PlaceInBook::size + PersonsPart::size + LoadedPart::size + EditionPart::size == countFields(),
    "a new field of a book needs its place in one of these parts: else it is lost where only parts are taken over");

}

}
