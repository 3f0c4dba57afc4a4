#include "ui/text/highlight.h"

#include "base/string_ext.h"
#include "ui/text/marks.h"

namespace reader {

namespace {
QString escaped(const QString& text)
{
    // Markup makes one narrow blank of several, and of the wide ones that paragraphs begin with.
    return text.toHtmlEscaped()
        .replace(QLatin1Char('\n'), QStringLiteral("<br>"))
        .replace(QChar(0x3000), QStringLiteral("&nbsp;&nbsp;&nbsp;&nbsp;"))
        .replace(QStringLiteral("  "), QStringLiteral(" &nbsp;"));
}
}

QString Highlight::markup(const QString& text, const QStringList& words, const QColor& color, bool bold)
{
    const QString open = QStringLiteral("<font color=\"%1\">").arg(color.name()) + (bold ? QStringLiteral("<b>") : QString());
    const QString close = (bold ? QStringLiteral("</b>") : QString()) + QStringLiteral("</font>");
    const QString shown = Marks::fitted(text);
    QStringList sought;
    for (const QString& word : words)
        sought += Marks::fitted(word);
    sought.removeAll(QString());
    if (sought.isEmpty())
        return escaped(shown);
    QString markup;
    for (const auto& [piece, matched] : StringExt::splitTextWithHighlightWords(shown, sought))
        markup += matched ? open + escaped(piece) + close : escaped(piece);
    return markup;
}

}
