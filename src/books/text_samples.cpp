#include "books/text_samples.h"

#include <algorithm>

namespace reader {

namespace {

constexpr qsizetype kSamples = 12;
// Headings and exclamations stand in many novels.
constexpr qsizetype kShortest = 8;
// Out of a paragraph: in the rest somebody may have mended a letter.
constexpr qsizetype kLongest = 20;

QString lettersOf(QStringView text)
{
    QString letters(text.size(), Qt::Uninitialized);
    const auto end = std::copy_if(text.begin(), text.end(), letters.begin(), [](QChar c) { return c.isLetterOrNumber(); });
    letters.truncate(end - letters.begin());
    return letters;
}

// Lines with tags are pictures, which have the same names in many books.
QStringView longestLine(QStringView text)
{
    QStringView longest;
    for (const QStringView line : text.tokenize(u'\n')) {
        if (line.size() > longest.size() && !line.contains(u'<'))
            longest = line;
    }
    return longest;
}

}

QStringList TextSamples::of(const QString& text)
{
    QStringList samples;
    for (qsizetype i = 0; i < kSamples; ++i) {
        const qsizetype start = text.size() * i / kSamples, end = text.size() * (i + 1) / kSamples;
        const QString letters = lettersOf(longestLine(QStringView(text).sliced(start, end - start)));
        const QString sample = letters.mid(std::max<qsizetype>(letters.size() - kLongest, 0) / 2, kLongest);
        if (sample.size() >= kShortest && !samples.contains(sample))
            samples.append(sample);
    }
    return samples;
}

bool TextSamples::recurIn(const QStringList& samples, const QString& text)
{
    const QString letters = lettersOf(text);
    const auto found = std::ranges::count_if(samples, [&](const QString& sample) { return letters.contains(sample); });
    return 2 * found > samples.size();
}

}
