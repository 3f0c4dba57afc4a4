#include "base/name_order.h"

#include "base/regex.h"

namespace reader {

namespace {

// "二百零五" is 205. Numerals without a unit are written digit by digit: "二〇五".
int valueOf(QStringView numerals)
{
    static const QString digits = QStringLiteral("〇一二三四五六七八九"), units = QStringLiteral("个十百千");
    int sum = 0, digit = 0;
    for (const QChar c : numerals) {
        if (const qsizetype unit = units.indexOf(c); unit > 0) {
            int factor = 1;
            for (qsizetype i = 0; i < unit; ++i)
                factor *= 10;
            sum += std::max(digit, 1) * factor;
            digit = 0;
        } else {
            const qsizetype value = c == u'零' ? 0 : c == u'两' ? 2 : digits.indexOf(c);
            digit = digit * 10 + int(value);
        }
    }
    return sum + digit;
}

QString withDigits(const QString& name)
{
    static const Regex ordinal(u"第([〇零一二两三四五六七八九十百千]{1,8})"_qs);
    return name.contains(u'第')
        ? ordinal.replace(name, [](const Regex::Match& match) { return u'第' + QString::number(valueOf(match.text(1))); })
        : name;
}

}

NameOrder::NameOrder() : m_collator(QLocale(QLocale::Chinese)) { m_collator.setNumericMode(true); }

int NameOrder::compare(const QString& name, const QString& other) const
{
    const int order = m_collator.compare(withDigits(name), withDigits(other));
    return order != 0 ? order : name.compare(other);
}

}
