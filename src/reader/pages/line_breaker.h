// Decides where the lines of paragraphs end, as a typesetter does: marks give up their blanks at either end of a line, and more
// of them where that pulls in a last line of a single character.
#pragma once

#include "reader/pages/page_style.h"

#include <QTextLayout>

#include <vector>

namespace reader {

class LineBreaker {
public:
    LineBreaker(const ScopeStyle& style, double room, bool isHeading);

    struct Line {
        int start;
        int end;
        // What its text takes before it is justified.
        double width;
    };
    // The first line has less room: by `indent`.
    std::vector<Line> lines(const QString& text, const QList<QTextLayout::FormatRange>& formats, double indent);

private:
    // What no line ends within. From `ink` on, spaces.
    struct Unit {
        int start;
        int ink;
        int end;
        // The unit's edges, were the paragraph set on one line, and what marks up to there could give up besides.
        float left;
        float right;
        float spareLeft;
        float spareRight;
        // Goes when a line begins or ends with it.
        float lead;
        float trail;
    };
    class Ruler;

    void measure(const QString& text, const QList<QTextLayout::FormatRange>& formats, double indent);
    double widthOf(std::size_t first, std::size_t end) const;
    double spareOf(std::size_t first, std::size_t end) const { return m_units[end - 1].spareRight - m_units[first].spareLeft; }
    std::size_t fill(std::size_t first, double room, bool isSqueezed) const;
    // Both give, for each line, the number of the unit behind it.
    std::vector<std::size_t> breakText(const QString& text, double indent) const;
    std::vector<std::size_t> breakHeading(const QString& text, double indent) const;
    bool isSingle(const QString& text, std::size_t first) const;
    void pullInLast(std::vector<std::size_t>& ends, double indent) const;
    static bool endsClause(const QString& text, const Unit& unit);

    Punctuation m_marks;
    QFont m_font;
    double m_size;
    // The widths of a Chinese character and of a space.
    double m_wide;
    double m_blank;
    double m_room;
    bool m_isHeading;
    std::vector<Unit> m_units;
};

}
