/*
 * Gives format ranges that put back to normal weight those characters that a heavier or lighter
 * font lacks.
 */
#include "reader/pages/regular_runs.h"

#include <QFontMetrics>

namespace reader {

QList<QTextLayout::FormatRange> regularRuns(const QString& text, const QFont& font)
{
    // Fonts have Latin and Chinese characters in all weights, and most texts have no others.
    const auto isOther = [](QChar unit) { return unit >= u'\u0370' && unit < u'\u2000'; };
    // Without units from U+0370 to U+1FFF, no font metrics are needed.
    if (font.weight() == QFont::Normal || std::ranges::none_of(text, isOther))
        return {};
    QTextCharFormat regular;
    regular.setFontWeight(QFont::Normal);
    const QFontMetrics metrics(font);
    QList<QTextLayout::FormatRange> runs;
    for (int i = 0; i < text.size(); ++i) {
        if (!isOther(text[i]) || metrics.inFont(text[i]))
            continue;
        // Neighbours share a range: lacking units at 3, 4 and 6 give {3, 2} and {6, 1}.
        if (!runs.isEmpty() && runs.last().start + runs.last().length == i)
            ++runs.last().length;
        else
            runs.append({i, 1, regular});
    }
    return runs;
}

}
