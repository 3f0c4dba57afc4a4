// Finds a chapter again where another site lists the same book. It may number and name the chapters otherwise, and put notices
// among them.
#pragma once

#include "model/chapter.h"

#include <optional>

namespace reader {

// The number of a chapter, not that of its volume.
std::optional<double> numberIn(const QString& title);

// Its number and its name: the same for "第1章 夜雨" and "第一章：夜雨".
QString plainTitle(const QString& title);
// All novels have a "第1章".
bool isNumberAlone(const QString& title);

// Where the chapter of the one list stands in the other one; -1 when nothing tells.
qint64 sameChapter(const QList<ChapterPtr>& before, qint64 index, const QList<ChapterPtr>& now);

}
