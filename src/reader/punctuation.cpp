/*
 * Works out where Chinese punctuation may be squeezed, and gives the line breaker a text it can
 * break at quotes. Both functions sort units by markOf(), and treat a curly quote as Latin unless
 * one of its neighbours is Chinese. Places are counted in UTF-16 units.
 */
#include "reader/punctuation.h"

namespace reader {

namespace {

enum class Mark { none, opening, closing };

bool isQuote(QChar unit) { return unit >= QChar(0x2018) && unit <= QChar(0x201D); }

Mark markOf(QChar unit)
{
    switch (unit.unicode()) {
    case u'“':
    case u'‘':
    case u'（':
    case u'《':
    case u'〈':
    case u'「':
    case u'『':
    case u'【':
    case u'〔':
        return Mark::opening;
    case u'”':
    case u'’':
    case u'）':
    case u'》':
    case u'〉':
    case u'」':
    case u'』':
    case u'】':
    case u'〕':
    case u'，':
    case u'。':
    case u'、':
    case u'；':
    case u'：':
        return Mark::closing;
    default:
        return Mark::none;
    }
}

// Wider than ideographs: 。 (0x3002) and the halves of surrogate pairs count too.
bool isChinese(QChar unit) { return unit.unicode() >= 0x2E80; }

// Quotes belong to what they enclose.
bool isAmongChinese(const QString& text, qsizetype i)
{
    const auto at = [&](qsizetype place) { return place >= 0 && place < text.size() && isChinese(text[place]); };
    return at(i - 1) || at(i + 1);
}

}

QString Punctuation::breakable(QString text)
{
    for (qsizetype i = 0; i < text.size(); ++i) {
        // A replaced quote counts as Chinese for the one behind it: 说“‘a becomes 说「「a.
        if (isQuote(text[i]) && isAmongChinese(text, i))
            text[i] = markOf(text[i]) == Mark::opening ? u'「' : u'」';
    }
    return text;
}

QList<Punctuation::Gap> Punctuation::surplus(const QString& text, bool wideQuotes)
{
    constexpr double half = 0.5, latin = 0.6;
    QList<Gap> gaps;
    // 好。」 gives the gap {1, 0.5}. With wide quotes, a “b” c gives {1, 0.6} and {4, 0.6}.
    for (qsizetype i = 0; i + 1 < text.size(); ++i) {
        const Mark mark = markOf(text[i]), next = markOf(text[i + 1]);
        const bool isLatin = isQuote(text[i]) && !isAmongChinese(text, i);
        const bool isBeforeLatin = next == Mark::opening && isQuote(text[i + 1]) && !isAmongChinese(text, i + 1);
        if (!wideQuotes && (isQuote(text[i]) || isQuote(text[i + 1])))
            continue;
        if ((isLatin && mark == Mark::closing) || isBeforeLatin)
            gaps.append({int(i), latin});
        else if ((mark == Mark::closing && next != Mark::none) || (mark == Mark::opening && next == Mark::opening))
            gaps.append({int(i), half});
    }
    return gaps;
}

}
