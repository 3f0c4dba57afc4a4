// A chapter as it is read aloud: the reader's own text, so that both count places alike, cut into what is said at a time.
#pragma once

#include "model/book.h"
#include "speech/text_splitting.h"

#include <QStringList>

namespace reader {

struct SpokenChapter {
    int index = 0;
    QString text;
    QStringList paragraphs;
    QList<TextFragment> fragments;
    // Nothing but its title: a heading of a volume, an empty chapter, a row of dots.
    bool isEmpty = false;

    double progressAt(qsizetype offset) const { return text.isEmpty() ? 0 : double(offset) / double(text.size()); }
    qsizetype offsetAt(double progress) const;
    int paragraphAt(qsizetype offset) const;
    qsizetype startOf(int paragraph) const;

    // Null when the text can't be loaded.
    static Task<std::shared_ptr<const SpokenChapter>> load(BookPtr book, int index, QList<RoleRule> rules, bool isCustom);
};

using SpokenChapterPtr = std::shared_ptr<const SpokenChapter>;

}
