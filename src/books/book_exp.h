// The patterns by which plain-text novels are read.
#pragma once

#include "base/regex.h"

namespace reader::BookExp {

const Regex& punctuation();
const Regex& sentence();
const Regex& splitLines();
const Regex& newline();

}
