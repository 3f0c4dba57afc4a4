// Raised and lowered text in plain characters.
#pragma once

#include <QString>

namespace reader {

enum class Shift { none, up, down };

// "⁻¹" for "−1"; empty when not all of it has such a form.
QString shifted(const QString& text, Shift shift);

// A page whose "<sub>" and "<sup>" are written so, where they can be: without its tags "H₂O" would become "H2O".
QString withShiftedText(const QString& html);

}
