// Where a font has characters only in its regular weight, as many have Hebrew ones, these are set in that.
#pragma once

#include <QTextLayout>

namespace reader {

QList<QTextLayout::FormatRange> regularRuns(const QString& text, const QFont& font);

}
