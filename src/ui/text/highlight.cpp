#include "ui/text/highlight.h"

#include "base/string_ext.h"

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
    QStringList sought = words;
    sought.removeAll(QString());
    if (sought.isEmpty())
        return escaped(text);
    QString markup;
    for (const auto& [piece, matched] : StringExt::splitTextWithHighlightWords(text, sought))
        markup += matched ? open + escaped(piece) + close : escaped(piece);
    return markup;
}

}
