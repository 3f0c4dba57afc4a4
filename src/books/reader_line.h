// A line of a chapter's text: a whole paragraph at first, and what stands on one line of a page after the layout.
#pragma once

#include "base/json.h"

#include <QList>
#include <QString>

namespace reader {

// A piece of a chapter's text, in UTF-16 units. That text is all paragraphs, each with a line break at its end.
struct TextSpan {
    qint64 start = 0;
    qint64 end = 0;

    bool operator==(const TextSpan&) const = default;
};

enum class TextScope { title, subTitle, content };

struct ReaderLine {
    // With the line break that ends its paragraph.
    QString text;
    // The break counts for a paragraph, but not for the line of a page.
    TextSpan range;
    TextScope scope = TextScope::content;
    bool indent = false;
    bool highlight = false;
    // Put between the characters so that the line fills its column.
    double justifyLetter = 0;
    double height = 0;
    // Quoted speech in the paragraph, with its marks.
    QList<TextSpan> talks;
    // Put above the line so that all lines fill the page.
    double justifyLine = 0;
    // On a page: the first line of its paragraph.
    bool opensParagraph = false;

    bool operator==(const ReaderLine&) const = default;
    Json toJson() const;
    QString toString() const;
};

namespace ReaderUtils {

// The paragraphs of a chapter, its title first. The reader and the voice that reads aloud count places in them.
QList<ReaderLine> generateLines(const QString& title, const QString& content, bool highlightTalk, bool splitTitle);
// Reads the preference `splitChTitle`.
QList<ReaderLine> generateLines(const QString& title, const QString& content, bool highlightTalk);
QString textOfLines(const QList<ReaderLine>& lines);

}

}
