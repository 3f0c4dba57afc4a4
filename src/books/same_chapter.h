// Which chapter of a book is which in another list of them: the site's next one, or that of another source.
#pragma once

#include "model/new_places.h"

#include <optional>

namespace reader {

// The number of a chapter, not that of its volume.
std::optional<double> numberIn(const QString& title);

// Whether both lists have the same addresses and titles, in the same order.
bool isSameList(const QList<ChapterPtr>& one, const QList<ChapterPtr>& other);

// Where each chapter stood before: the one with its address and title; else with its title; else its name; else its address; in
// another source, else its number. Each counts among those of the same kind. New ones are missing.
QHash<qsizetype, qsizetype> formerPlaces(
    const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool isOtherSource = false);
// Where everybody is now who was in the former chapters.
NewPlaces newPlaces(const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool isOtherSource = false);

}
