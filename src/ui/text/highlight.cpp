#include "ui/text/highlight.h"

#include "base/string_ext.h"
#include "books/simple_open_cc.h"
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
        sought += SimpleOpenCC::comparable(Marks::fitted(word));
    sought.removeAll(QString());
    if (sought.isEmpty())
        return escaped(shown);
    QString markup;
    qsizetype offset = 0;
    for (const auto& [piece, matched] : StringExt::splitTextWithHighlightWords(SimpleOpenCC::comparable(shown), sought)) {
        const QString own = escaped(shown.mid(offset, piece.size()));
        markup += matched ? open + own + close : own;
        offset += piece.size();
    }
    return markup;
}

}
