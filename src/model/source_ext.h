// What a book source's weight means, with its labels and colours, the colour of its response time, and where one signs in.
#pragma once

#include "base/color.h"
#include "model/book_source.h"

#include <QMap>

namespace reader {

// `BookSource::weight` of a source that the user pinned: no run changes it.
inline constexpr qint64 kPinnedWeight = 9;

// By weight, from 0 (not tested) down to -6. A weight that they lack, such as every positive one, means that the
// source works. The labels are keys of texts.
const QMap<qint64, QString>& sourceWeightShortDescriptions();
const QMap<qint64, QString>& sourceWeightLongDescriptions();
const QMap<qint64, Color>& sourceWeightColors();

namespace SourceExt {
// For a response time in milliseconds.
Color getSignalColor(qint64 respondTime);
inline Color signalColor(const BookSourceFields& source) { return getSignalColor(source.respondTime); }
// The whole address of what a source of the site names as its login page. Empty when that is none: it may be a script.
QString loginPage(const QString& site, const QString& loginUrl);
// The whole address of a feed, however the user has typed it.
QString feedAddress(const QString& sourceUrl);
}

}
