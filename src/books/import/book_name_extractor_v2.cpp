/*
 * Tries the title first: text in brackets, then leading Chinese characters, then what stands
 * before a separator. When that yields nothing or just the whole title, Chinese characters from
 * the address replace it, if there is an address. The result loses its extras, and is cleaned and
 * cut only when it is still too long.
 */
#include "books/import/book_name_extractor_v2.h"

#include "base/regex.h"
#include "base/string_ext.h"

namespace reader {

namespace {

constexpr qsizetype kLongestName = 20;

// What sites write behind a name. One that begins with such a word keeps it.
QString withoutExtras(const QString& name)
{
    static const Regex words(u"最新|全文|全本|全集|全部|列表|章节|阅读|目录|章節|閱讀|目錄"_qs);
    // The search starts at the second character, so the result keeps at least one: "三体全文阅读"
    // becomes "三体".
    const auto found = words.match(name, 1);
    return found ? name.first(found->start()) : name;
}

QString extractFromTitle(const QString& title)
{
    for (const QString& brackets : {u"《([^》]+)》"_qs, u"【([^】]+)】"_qs}) {
        if (const auto found = Regex(brackets).match(title))
            return found->text(1);
    }
    static const Regex chinese(u"^[\\u4e00-\\u9fa5]{2,}"_qs);
    if (const auto found = chinese.match(title)) {
        const QString run = found->text();
        const QString name = withoutExtras(run);
        return name.size() < run.size() ? name : run.first(std::min<qsizetype>(run.size(), 10));
    }
    for (const QString& separator : {u"-"_qs, u"—"_qs, u"|"_qs, u"："_qs, u":"_qs, u"、"_qs, u"，"_qs, u","_qs, u"·"_qs}) {
        const qsizetype end = title.indexOf(separator);
        // A missing separator gives -1, thus an empty name, and the next one is tried. Their order
        // in the list decides, not their place: "Foo, Bar - Baz" gives "Foo, Bar".
        if (const QString name = StringExt::trim(title.left(std::max<qsizetype>(end, 0))); name.size() >= 2)
            return name;
    }
    return title;
}

QString extractFromUrl(const QString& address)
{
    static const Regex separators(u"[/?&=]+"_qs);
    static const Regex chinese(u"[\\u4e00-\\u9fa5]{2,10}"_qs);
    for (const QString& piece : separators.split(address)) {
        if (const auto found = chinese.match(piece))
            return found->text();
    }
    return {};
}

QString cleanLongTitle(QString name)
{
    // Closing marks go last, since removing brackets may bare them: "Name!(x)" becomes "Name!",
    // then "Name".
    for (const QString& extra : {u"[（(][^）)]*[）)]"_qs, u"[\\[【][^\\]]*[】\\]]"_qs, u"[，,、。.：:；;！!？?…]+$"_qs})
        name = Regex(extra).replace(name, QString());
    return StringExt::trim(name).left(kLongestName);
}

}

QString BookNameExtractorV2::extract(const QString& title, const QString& address)
{
    QString name = extractFromTitle(title);
    if ((name.isEmpty() || name == title) && !address.isEmpty())
        name = extractFromUrl(address);
    name = withoutExtras(name);
    return name.size() <= kLongestName ? name : cleanLongTitle(name);
}

}
