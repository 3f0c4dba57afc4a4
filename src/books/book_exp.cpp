#include "books/book_exp.h"

namespace reader {

const Regex& BookExp::punctuation()
{
    static const Regex regex(u"[!\"#$%&'()*+,\\-./:;<=>?@[\\]^_`{|}~，。！？、；：“”‘’（）《》【】〔〕〈〉…—～]"_qs);
    return regex;
}

const Regex& BookExp::sentence()
{
    // The end of a sentence with its closing marks, and never inside a number.
    static const Regex regex(u"[.?!。？！]+[”’」』）)】]*(?![\\d”’」』）)】])"_qs);
    return regex;
}

const Regex& BookExp::splitLines()
{
    static const Regex regex(u"[\\n\\r\\t]+"_qs);
    return regex;
}

const Regex& BookExp::newline()
{
    static const Regex regex(u"[\\r\\n]+"_qs);
    return regex;
}

}
