// The patterns by which plain-text novels are read.
#pragma once

#include "base/regex.h"

namespace reader::BookExp {

// A whole line that may be a chapter's heading.
const Regex& chapter();
// The units that chapters are counted in.
const Regex& chapterZHJ();
const Regex& chapterPunctuation();
// The "第" of a heading that doesn't begin its line.
const Regex& whiteDi();
const Regex& chapterDigit();
const Regex& chapterZhDigit();
const Regex& chapterAllDigit();
const Regex& punctuation();
const Regex& sentence();
const Regex& splitLines();
const Regex& newline();

}
