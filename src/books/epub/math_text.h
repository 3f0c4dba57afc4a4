// Formulas as text that says the same: "(a+b)/2", "√3", "x²", "∑ᵢ₌₁ⁿ".
#pragma once

#include "base/html.h"

namespace reader {

// A "math" element of MathML. Tables, which hold matrices and systems of equations, have one line for each row.
QString mathText(const HtmlNode& math);

}
