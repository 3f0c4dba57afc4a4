// Reads a single line of a novel: what heading could it be?
#pragma once

#include <QStringView>

#include <vector>

namespace reader {

struct HeadingLine {
    enum class Kind {
        // "第三卷 桃园", "Part Two".
        volume,
        // "第十二章 归途", "Chapter Twelve".
        chapter,
        // Without a number: "楔子", "Prologue".
        named,
        // A number that may as well belong to a list or a sentence: "12、归途", "（三）", "第二天".
        item,
        // Of a diary: "3月12日 晴".
        date,
        // "第十二章 完": below a chapter, or above one that is called so.
        end,
    };

    Kind kind = Kind::item;
    // What stands round the number: headings of one kind share it.
    size_t form = 0;
    qint64 number = 0;
    // How much the line looks like a heading: from 1 for a plain one to -1 for a sentence.
    double look = 0;
    // How many chapters the heading stands for beside the first one: 1 for "第12、13章".
    qint64 further = 0;

    qint64 lastNumber() const { return number + further; }
};

// Adds all that the line could be. It has no blanks at its ends.
void readHeadingLine(QStringView line, std::vector<HeadingLine>& readings);
// The same for books in Latin letters.
void readLatinHeadingLine(QStringView line, std::vector<HeadingLine>& readings);

}
