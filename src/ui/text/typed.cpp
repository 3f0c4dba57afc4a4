/*
 * Reads a document's raw text, which keeps its non-breaking blanks, and turns the paragraph and
 * line separators that also remain in it into newlines.
 */
#include "ui/text/typed.h"

#include <QTextDocument>

namespace reader {

QString Typed::text(QQuickTextDocument* document)
{
    QString text = document->textDocument()->toRawText();
    for (const char16_t end : {QChar::ParagraphSeparator, QChar::LineSeparator})
        text.replace(QChar(end), u'\n');
    return text;
}

}
