/*
 * Replaces raised and lowered text in markup with Unicode characters that are small by themselves.
 * withShiftedText finds the elements and hands the bare text of each to shifted, whose empty
 * result leaves the element as it was.
 */
#include "books/shifted_text.h"

#include "base/html.h"
#include "base/reg_exps.h"

namespace reader {

QString shifted(const QString& text, Shift shift)
{
    // The two strings of a set run in parallel: a unit's place in one picks its replacement in the
    // other, so their lengths must stay equal. The three dashes at places 11 to 13 all become one
    // small minus.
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

QString withShiftedText(const QString& html)
{
    // Longer ones are words. They may have tags of their own.
    static const Regex element(
        u"<(su[bp])\\b[^>]*>([^<]{0,40}(?:<(?!/?su[bp]\\b)[^<]{0,40}){0,6})</\\1\\s*>"_qs, Regex::IgnoreCase);
    if (!html.contains(u"<su", Qt::CaseInsensitive))
        return html;
    return element.replace(html, [](const Regex::Match& match) {
        const Shift shift = match.text(1).toLower() == u"sup" ? Shift::up : Shift::down;
        const QString small = shifted(unescapeHtml(RegExps::htmlTag().replace(match.text(2), QString())), shift);
        return small.isEmpty() ? match.text() : small;
    });
}

}
