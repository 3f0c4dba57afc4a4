/*
 * Makes markup of a plain text in which some words, or one range, stand out in colour. Both ways
 * first fit the quotes and dots with Marks, then cut the fitted text into pieces and escape each
 * piece before tags are put around it. markup finds its places by searching, while markupAt is
 * given positions in the unfitted text and has to shift them.
 */
#include "ui/text/highlight.h"

#include "base/string_ext.h"
#include "books/simple_open_cc.h"
#include "ui/text/marks.h"

namespace reader {

namespace {
// Escaping comes first, or it would spoil the tags and entities that are added after it. Of two
// blanks the first stays an ordinary one, so the line can still break there.
QString escaped(const QString& text)
{
    // Markup makes one narrow blank of several, and of the wide ones that paragraphs begin with.
    return text.toHtmlEscaped()
        .replace(QLatin1Char('\n'), QStringLiteral("<br>"))
        .replace(QChar(0x3000), QStringLiteral("&nbsp;&nbsp;&nbsp;&nbsp;"))
        .replace(QStringLiteral("  "), QStringLiteral(" &nbsp;"));
}

QString marked(const QString& text, const QColor& color, bool bold)
{
    const QString shown = bold ? "<b>" + escaped(text) + "</b>" : escaped(text);
    return "<font color=\"" + color.name() + "\">" + shown + "</font>";
}
}

QString Highlight::markup(const QString& text, const QStringList& words, const QColor& color, bool bold)
{
    const QString shown = Marks::fitted(text);
    QStringList sought;
    // The words take the same two steps as the text. Otherwise a word with a curly quote would
    // miss a text whose quotes have become straight.
    for (const QString& word : words)
        sought += SimpleOpenCC::comparable(Marks::fitted(word));
    sought.removeAll(QString());
    if (sought.isEmpty())
        return escaped(shown);
    QString markup;
    qsizetype offset = 0;
    for (const auto& [piece, matched] : StringExt::splitTextWithHighlightWords(SimpleOpenCC::comparable(shown), sought)) {
        // The search runs on the comparable form, but the user sees the text's own characters, cut
        // out at the same offset. This relies on the comparable form having the same length as
        // `shown`.
        const QString own = shown.mid(offset, piece.size());
        markup += matched ? marked(own, color, bold) : escaped(own);
        offset += piece.size();
    }
    return markup;
}

QString Highlight::markupAt(const QString& text, int start, int length, const QColor& color)
{
    // Marks are fitted to what stands around them, and an ellipsis may become three full stops.
    const QString shown = Marks::fitted(text);
    if (start < 0)
        return escaped(shown);
    const auto placeOf = [&](qsizetype place) {
        qsizetype shownPlace = 0;
        // An ellipsis that became three full stops counts three, any other character one. With
        // "a…b" fitted to "a...b", place 2 becomes 4, where the b stands. A place beyond the text
        // counts as its end.
        for (const QChar unit : QStringView(text).first(std::min(place, text.size())))
            shownPlace += unit == u'…' && shown[shownPlace] == u'.' ? 3 : 1;
        return shownPlace;
    };
    const qsizetype from = placeOf(start), to = placeOf(start + length);
    return escaped(shown.first(from)) + marked(shown.sliced(from, to - from), color, true) + escaped(shown.sliced(to));
}

}
