#include "books/text_samples.h"

#include <algorithm>
#include <utility>

namespace reader {

namespace {

constexpr qsizetype kSamples = 12;
// Headings and exclamations stand in many novels.
constexpr qsizetype kShortest = 8;
// Out of a paragraph: in the rest somebody may have mended a letter.
constexpr qsizetype kLongest = 20;
constexpr qsizetype kLastLines = 8;
// Where each chapter ends with the same words, the end is looked for no further.
constexpr int kMostLastLines = 60;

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

// Empty for a line that tells nothing.
QString sampleOf(QStringView line)
{
    const QString letters = lettersOf(line);
    const QString sample = letters.mid(std::max<qsizetype>(letters.size() - kLongest, 0) / 2, kLongest);
    return sample.size() < kShortest || line.contains(u'<') ? QString() : sample;
}

// Sites end each chapter with the same words.
QStringList endOf(const QString& text)
{
    const QString letters = lettersOf(text);
    QStringList samples;
    qsizetype end = text.size();
    for (int i = 0; i < kMostLastLines && end > 0 && samples.size() < kLastLines; ++i) {
        const qsizetype start = text.lastIndexOf(u'\n', end - 1) + 1;
        const QString sample = sampleOf(QStringView(text).sliced(start, end - start));
        if (!sample.isEmpty() && letters.indexOf(sample) == letters.lastIndexOf(sample))
            samples.append(sample);
        end = start - 1;
    }
    return samples;
}

}

TextSamples TextSamples::of(const QString& text)
{
    TextSamples samples;
    for (qsizetype i = 0; i < kSamples; ++i) {
        // What stands before the story is of the edition: a foreword, or whoever made the file.
        const qsizetype start = text.size() * std::max(2 * i, qsizetype(1)) / (2 * kSamples);
        const qsizetype end = text.size() * (i + 1) / kSamples;
        const QString sample = sampleOf(longestLine(QStringView(text).sliced(start, end - start)));
        if (!sample.isEmpty() && !samples.m_spread.contains(sample))
            samples.m_spread.append(sample);
    }
    if (!samples.isEmpty())
        samples.m_end = endOf(text);
    return samples;
}

bool TextSamples::recurIn(const QString& text) const
{
    const QString letters = lettersOf(text);
    const auto isIn = [&](const QString& sample) { return letters.contains(sample); };
    qsizetype found = 0;
    bool isLastIn = false;
    for (const QString& sample : m_spread) {
        const bool wasIn = std::exchange(isLastIn, isIn(sample));
        // Of a sentence that was written anew both neighbours recur. Here a part is missing, or the beginning.
        if (!wasIn && !isLastIn)
            return false;
        found += isLastIn;
    }
    // Whoever made the file may have signed it below its last words.
    return 2 * found > m_spread.size() && 3 * std::ranges::count_if(m_end, isIn) >= m_end.size();
}

}
