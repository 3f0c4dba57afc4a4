/*
 * Holds the preset pairs of text and page colour for day and night, joins them into tuples, and
 * compares and hashes them.
 */
#include "settings/prefs_read_theme.h"

namespace reader {

const QList<ColorPair>& ColorPair::lights()
{
    static const QList<ColorPair> pairs {value(0xFF2C2C2C, 0xFFF9F7F4), value(0xFF2C2C2C, 0xFFE5DBC6),
        value(0xFF2C2C2C, 0xFFE8E2DB), value(0xFF2C2C2C, 0xFFD6E0C6), value(0xFFC2C2C2, 0xFF565454)};
    return pairs;
}

const QList<ColorPair>& ColorPair::darks()
{
    static const QList<ColorPair> pairs {value(0xFFEEEEEE, 0xFF202020), value(0xFFCCCCCC, 0xFF181818),
        value(0xFFAAAAAA, 0xFF101010), value(0xFF888888, 0xFF080808), value(0xFF666666, 0xFF000000)};
    return pairs;
}

bool ColorPair::operator==(const ColorPair& other) const
{
    return foreground.toArgb() == other.foreground.toArgb() && background.toArgb() == other.background.toArgb();
}

const QList<ColorPairTuple>& ColorPairTuple::values()
{
    // Light and dark presets are joined by position: the first tuple has 0xFF2C2C2C on 0xFFF9F7F4
    // by day and 0xFFEEEEEE on 0xFF202020 by night. darks() must have at least as many pairs as
    // lights(), or the loop reads past its end.
    static const QList<ColorPairTuple> tuples = [] {
        QList<ColorPairTuple> tuples;
        for (qsizetype i = 0; i < ColorPair::lights().size(); ++i)
            tuples << ColorPairTuple {ColorPair::lights()[i], ColorPair::darks()[i]};
        return tuples;
    }();
    return tuples;
}

size_t qHash(const ColorPair& pair, size_t seed)
{
    // Hashes the same ARGB numbers that operator== compares, since equal pairs must have equal
    // hashes.
    return ::qHash(pair.foreground.toArgb(), seed) ^ ::qHash(pair.background.toArgb(), seed);
}

size_t qHash(const ColorPairTuple& tuple, size_t seed) { return qHashMulti(seed, tuple.light, tuple.dark); }

}
