/*
 * Reads Chinese, full-width and plain numerals through one table, in which the position of a group
 * of signs is its value.
 */
#include "base/numerals.h"

#include <array>

namespace reader {

namespace {

// By their value, the units from ten on behind the digits.
const QString signs[] = {u"0０〇零"_qs, u"1１一壹"_qs, u"2２二两兩贰貳"_qs, u"3３三叁"_qs, u"4４四肆"_qs, u"5５五伍"_qs,
    u"6６六陆陸"_qs, u"7７七柒"_qs, u"8８八捌"_qs, u"9９九玖"_qs, u"十拾"_qs, u"百佰"_qs, u"千仟"_qs, u"万萬"_qs, u"亿億"_qs};
constexpr double units[] = {1e1, 1e2, 1e3, 1e4, 1e8};

}

// Has to stand below signs: globals of one file are initialised in the order of their definition.
const QString numerals = [] {
    QString all;
    for (const QString& each : signs)
        all += each;
    return all;
}();

int numeral(QChar sign)
{
    // Whole novels are looked through.
    static const auto values = [] {
        std::array<qint8, 0x10000> values;
        values.fill(-1);
        for (qint8 value = 0; value < qint8(std::size(signs)); ++value) {
            for (const QChar sign : signs[value])
                values[sign.unicode()] = value;
        }
        return values;
    }();
    return values[sign.unicode()];
}

double numberOf(QStringView text)
{
    double all = 0, part = 0, digits = 0;
    for (const QChar sign : text) {
        // The text must hold numerals alone, since the -1 of any other sign would be taken for a
        // digit.
        const int value = numeral(sign);
        if (value < 10) {
            digits = digits * 10 + value;
        } else if (const double unit = units[value - 10]; unit < 1e4) {
            // "十二" is twelve.
            part += std::max(digits, 1.0) * unit;
            digits = 0;
        } else {
            // A large unit multiplies all that precedes it: in "一万二千亿", 亿 takes 10000 + 2000 and
            // gives 1.2e12.
            all = (all + part + digits) * unit;
            part = digits = 0;
        }
    }
    return all + part + digits;
}

}
