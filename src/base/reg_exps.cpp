/*
 * Builds each shared pattern at its first use and keeps it for good, so the references stay valid.
 * Patterns from callers are built anew each time and may be refused.
 */
#include "base/reg_exps.h"

#include "base/fault_notes.h"

namespace reader {

const Regex& RegExps::htmlTag()
{
    static const Regex regex(u"<[^>]+>"_qs);
    return regex;
}

const Regex& RegExps::noLetters()
{
    static const Regex regex(u"[^0-9a-zA-Zа-яА-ЯёЁ\\u0F00-\\u0FFF\\u1800-\\u18AF\\u0900-\\u097F\\u4e00-\\u9fa5]+"_qs);
    return regex;
}

const Regex& RegExps::htmlWhiteSpace()
{
    static const Regex regex(u"[\\u00a0\\u2002\\u2003\\u2009]+"_qs);
    return regex;
}

const Regex& RegExps::innerUrl()
{
    // The scheme is optional but a dot is not: "a.com/b" matches, "localhost" doesn't.
    static const Regex regex(u"(((ht|f)tps?)://)?([^\\s:/?#]+\\.)+[^\\s:/?#]+([^\\s]*)?"_qs);
    return regex;
}

const Regex& RegExps::url()
{
    static const Regex regex(u"^"_qs + innerUrl().pattern());
    return regex;
}

const Regex& RegExps::newline()
{
    static const Regex regex(u"[\\r\\n]+"_qs);
    return regex;
}

// A hyphen separates only when no letter follows, so "a - b" is split.
const Regex& RegExps::noWords()
{
    // "l'été", "dix-huit" and "3.14" are whole.
    static const Regex regex(u"(?:(?!['’-]\\p{L}|[.,:]\\d)[^\\p{L}\\p{M}\\p{N}_])+"_qs, Regex::Unicode);
    return regex;
}

const Regex& RegExps::talkNewline()
{
    // Group 1 is the quoted text without its marks. It can't contain another mark, so of nested
    // quotations the inner one matches.
    static const Regex regex(
        u"[“\"『【〖﹃︻]([^“\"『【〖﹃︻︼﹄〗】』\"”]+)[︼﹄〗】』\"”]"
        "[\\u3002\\uff0c\\u3001\\uff1b\\uff1f\\uff01\\u201c\\u201d\\u2018\\u2019\\uff08\\uff09\\u3010\\u3011\\u300a\\u300b]?"
        "[\\s\\n\\r]*"_qs);
    return regex;
}

std::optional<Regex> RegExpExt::from(const QString& pattern)
{
    const Regex regex(pattern, Regex::IgnoreCase);
    if (regex.isValid())
        return regex;
    // The caller only learns that there is no pattern; the reason goes to the notes.
    FaultNotes::add(pattern + u": "_qs + regex.error());
    return std::nullopt;
}

}
