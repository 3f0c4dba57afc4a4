// Sets the lines of one column as a printed page does, and draws them.
#pragma once

#include "reader/pages/page_layout.h"

#include <QTextLayout>

#include <memory>
#include <vector>

class QPainter;

namespace reader {

// What is marked in the text.
struct TextMarks {
    // The place that is read aloud: its line is marked.
    std::optional<qint64> spoken;
    // Found words.
    QList<TextSpan> found;
    // What the user selected.
    TextSpan selection;
    QColor selectionColor;
    // What lies behind the text.
    QColor ground;

    bool operator==(const TextMarks&) const = default;
};

class ColumnPainter {
public:
    // Pages that scroll lie end to end: `isStrip` keeps the gap above a paragraph that begins one.
    ColumnPainter(const TextColumn& lines, const PageStyle& style, const QSizeF& size, bool isStrip = false);

    void paint(QPainter& painter, const TextMarks& marks) const;
    // The chapter's offset that lies nearest to a point of the column: between two characters, or before the one that is there.
    qint64 offsetAt(const QPointF& point, QTextLine::CursorPosition kind = QTextLine::CursorBetweenCharacters) const;
    // Where the line begins that holds a place; none when it is in another column.
    std::optional<qint64> lineAt(qint64 place) const;
    // Where the characters stand, a rectangle for each line.
    QList<QRectF> rectsOf(const TextSpan& span) const;
    double height() const { return m_lines.empty() ? 0 : m_lines.back().bottom; }
    // Where the first line begins that isn't whole above an edge at that height; none below the last line.
    std::optional<double> restBelow(double edge) const;
    // Where the last line ends that isn't whole below such an edge; 0 above the first line.
    double restAbove(double edge) const;

private:
    struct Line {
        ReaderLine data;
        double top;
        double bottom;
        // The corner of the first character's cell; the text hangs from the baseline.
        QPointF origin;
        std::unique_ptr<QTextLayout> layout;
    };

    Line setLine(const ReaderLine& line, double top, double height) const;
    QRectF rectOf(const Line& line, const TextSpan& span) const;
    void paintDecoration(QPainter& painter, const Line& line) const;

    PageStyle m_style;
    QSizeF m_size;
    std::vector<Line> m_lines;
};

}
