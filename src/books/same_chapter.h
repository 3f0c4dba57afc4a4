// Finds a chapter again where another site lists the same book. It may number and name the chapters otherwise, and put notices
// among them.
#pragma once

#include "model/chapter.h"

#include <QHash>

#include <optional>

namespace reader {

// The number of a chapter, not that of its volume.
std::optional<double> numberIn(const QString& title);

// Its number and its name: the same for "第1章 夜雨" and "第一章：夜雨".
QString plainTitle(const QString& title);
// All novels have a "第1章".
bool isNumberAlone(const QString& title);

// Where each chapter stood before: the one with its address and title; else with its title; else its name; else its address; in
// another source, else its number. Each counts among those of the same kind. New ones are missing.
QHash<qsizetype, qsizetype> formerPlaces(
    const QList<ChapterPtr>& before, const QList<ChapterPtr>& now, bool isOtherSource = false);

// Where the chapter of the one list stands in the other one; -1 when nothing tells.
qint64 sameChapter(const QList<ChapterPtr>& before, qint64 index, const QList<ChapterPtr>& now);

}
