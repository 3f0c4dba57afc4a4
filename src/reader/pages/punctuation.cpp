#include "reader/pages/punctuation.h"

namespace reader {

namespace {

enum class Mark { none, opening, closing };

Mark markOf(QChar unit)
{
    static const QString opening = QStringLiteral("“‘（《〈「『【〔"), closing = QStringLiteral("”’）》〉」』】〕，。、；：");
    // Most characters are no marks.
    const char16_t code = unit.unicode();
    if ((code < 0x2018 || code > 0x201D) && (code < 0x3000 || code > 0x3020) && code < 0xFF00)
        return Mark::none;
    return opening.contains(unit) ? Mark::opening : closing.contains(unit) ? Mark::closing : Mark::none;
}

bool isQuote(QChar unit) { return unit >= QChar(0x2018) && unit <= QChar(0x201D); }

// From here on scripts that set their characters side by side without blanks, and their punctuation.
bool isWide(QChar unit) { return unit.unicode() >= 0x2E80; }

// So much of a quote is blank that stands among Latin letters.
double blankOf(QChar quote) { return quote == u'‘' || quote == u'’' ? 0.72 : 0.56; }

bool isLatinQuote(const QString& text, qsizetype i) { return isQuote(text[i]) && !Punctuation::isChinese(text, i); }

// Two marks meet, and the first has its blank half between them, or the second.
bool losesHalf(const QString& text, qsizetype i)
{
    const Mark mark = markOf(text[i]);
    if (mark == Mark::none || i + 1 == text.size())
        return false;
    const Mark next = markOf(text[i + 1]);
    return mark == Mark::closing ? next != Mark::none : next == Mark::opening;
}

}

bool Punctuation::isChinese(const QString& text, qsizetype index)
{
    const auto isWideAt = [&](qsizetype place) { return place >= 0 && place < text.size() && isWide(text[place]); };
    const char16_t code = text[index].unicode();
    return isWide(text[index]) || (code >= 0x2014 && code <= 0x2026 && (isWideAt(index - 1) || isWideAt(index + 1)));
}

QString Punctuation::measured(const QString& text)
{
    QString measured = text;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const Mark mark = markOf(text[i]);
        if (mark == Mark::none)
            continue;
        if (isLatinQuote(text, i))
            measured[i] = text[i] == u'‘' || text[i] == u'’' ? u'\'' : u'"';
        else if (losesHalf(text, i))
            measured[i] = mark == Mark::opening ? u'｢' : u'｣';
        else if (isQuote(text[i]))
            measured[i] = mark == Mark::opening ? u'「' : u'」';
    }
    return measured;
}

QList<Punctuation::Surplus> Punctuation::surplus(const QString& text)
{
    QList<Surplus> all;
    for (qsizetype i = 0; i + 1 < text.size(); ++i) {
        double width = 0;
        if (isLatinQuote(text, i))
            width = markOf(text[i]) == Mark::closing ? blankOf(text[i]) : 0;
        else if (losesHalf(text, i))
            width = 0.5;
        // The blank of an opening quote lies before it.
        if (isLatinQuote(text, i + 1) && markOf(text[i + 1]) == Mark::opening)
            width += blankOf(text[i + 1]);
        if (width > 0)
            all.append({int(i), width});
    }
    return all;
}

}
