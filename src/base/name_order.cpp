/*
 * Orders names with a numeric collator, after numerals behind 第 have become digits: "第十部" is
 * compared as "第10部".
 */
#include "base/name_order.h"

#include "base/numerals.h"
#include "base/regex.h"

namespace reader {

namespace {

QString withDigits(const QString& name)
{
    static const Regex ordinal(u"第([〇零一二两三四五六七八九十百千]{1,8})"_qs);
    return name.contains(u'第')
        ? ordinal.replace(name, [](const Regex::Match& match) { return u'第' + QString::number(qint64(numberOf(match.text(1)))); })
        : name;
}

}

NameOrder::NameOrder() : m_collator(QLocale(QLocale::Chinese)) { m_collator.setNumericMode(true); }

int NameOrder::compare(const QString& name, const QString& other) const
{
    const int order = m_collator.compare(withDigits(name), withDigits(other));
    // "第十部" and "第10部" are equal to the collator, so the plain comparison has to tell them apart.
    return order != 0 ? order : name.compare(other);
}

}
