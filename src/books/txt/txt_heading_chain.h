// Headings count up from the first page of a novel to the last. Other lines with numbers don't.
#pragma once

#include "books/txt/txt_heading_line.h"
#include "books/txt/txt_headings.h"

#include <QList>

namespace reader {

// A line, and one of the headings that it could be.
struct Candidate : HeadingLine {
    TextRange line;
    // How much text stands above the line in the whole novel, and how many volumes have begun there.
    qsizetype above = 0;
    int volume = 0;
};
using Candidates = QList<Candidate>;

struct Chain {
    double score = 0;
    Candidates lines;

    // Numbers that follow the one before.
    qsizetype steps() const;
};

inline qsizetype startOf(const Candidate& candidate) { return candidate.line.start; }

// Leaves out lists and tables of contents: at least three lines that count up, with hardly any text between them.
Candidates withoutLists(const Candidates& candidates);

// Of each form of heading the lines that count up best, the best chain first. Numbers may be missing or come twice, and each
// volume may begin anew. Items may do so without a volume's heading only if `mayBeginAnew`.
QList<Chain> findChains(const Candidates& candidates, bool mayBeginAnew = false);

// Where a number is missing, whatever stands there with it is the heading, or else a line of the same form: it is misprinted.
Candidates withGapsFilled(const Candidates& chain, const Candidates& candidates);

// The lines of another form that count on where these end, or up to where they begin: the author has changed his ways.
Candidates continuationOf(const Candidates& chain, const Candidates& other);

}
