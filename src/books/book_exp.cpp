#include "books/book_exp.h"

namespace reader {

namespace {
const QString kZhDigits = QStringLiteral("〇零一壹二两贰三叁四肆五伍六陆七柒八捌九玖十拾百佰千仟万萬亿億");
}

const Regex& BookExp::chapter()
{
    static const Regex regex(
        // Blanks behind the unit, and between the parts of a title, don't count.
        u"^[^\\n\\r]{0,10}第?[0-9"_qs + kZhDigits
            + u"]+(?:[^\\n\\r]{0,20}|[卷集章回节節篇部则則](?:[^\\S\\n\\r]*\\S){0,20}[^\\S\\n\\r]*)$"_qs,
        Regex::Multiline);
    return regex;
}

const Regex& BookExp::chapterZHJ()
{
    static const Regex regex(u"[卷集章回节節篇部则則]"_qs);
    return regex;
}

const Regex& BookExp::chapterPunctuation()
{
    static const Regex regex(u"[.,!?;'\"、，。！？；‘’“”]"_qs);
    return regex;
}

const Regex& BookExp::whiteDi()
{
    static const Regex regex(u"[\\s\\p{P}]第"_qs, Regex::Unicode);
    return regex;
}

const Regex& BookExp::chapterDigit()
{
    static const Regex regex(u"\\d+"_qs);
    return regex;
}

const Regex& BookExp::chapterZhDigit()
{
    static const Regex regex(u"["_qs + kZhDigits + u"]+"_qs);
    return regex;
}

const Regex& BookExp::chapterAllDigit()
{
    static const Regex regex(u"[\\d"_qs + kZhDigits + u"]+"_qs);
    return regex;
}

const Regex& BookExp::punctuation()
{
    static const Regex regex(u"[!\"#$%&'()*+,\\-./:;<=>?@[\\]^_`{|}~，。！？、；：“”‘’（）《》【】〔〕〈〉…—～]"_qs);
    return regex;
}

const Regex& BookExp::sentence()
{
    // With its closing marks, and never inside a number.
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
