#include "books/shifted_text.h"

namespace reader {

QString shifted(const QString& text, Shift shift)
{
    static const QString plain[] = {u"0123456789+-−–=()in"_qs, u"0123456789+-−–=()aehijklmnoprstuvx"_qs};
    static const QString small[] = {u"⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁻⁼⁽⁾ⁱⁿ"_qs, u"₀₁₂₃₄₅₆₇₈₉₊₋₋₋₌₍₎ₐₑₕᵢⱼₖₗₘₙₒₚᵣₛₜᵤᵥₓ"_qs};
    const int set = shift == Shift::down;
    QString result;
    for (const QChar unit : text) {
        const qsizetype place = plain[set].indexOf(unit);
        if (place >= 0)
            result += small[set][place];
        else if (!unit.isSpace())
            return {};
    }
    return result;
}

}
