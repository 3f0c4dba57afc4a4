// The patterns that several parts of the program share.
#pragma once

#include "base/regex.h"

namespace reader::RegExps {

const Regex& htmlTag();
// Runs of what is neither digit nor letter.
const Regex& noLetters();
const Regex& htmlWhiteSpace();
// A link anywhere in a text, and one at its start.
const Regex& innerUrl();
const Regex& url();
const Regex& newline();
// What separates the speakable fragments of a text.
const Regex& noWords();
// A quotation with its marks, one following punctuation mark and the white space after it.
const Regex& talkNewline();

}

namespace reader::RegExpExt {

// The pattern without regard to case, or none when it is invalid.
std::optional<Regex> from(const QString& pattern);

}
