/*
 * Converts Chinese text between scripts without changing its length. A mode with a word conversion
 * tries that first; when there is none, or its result has another length, a table of single
 * characters takes over. init reads both tables from a resource on the pool and has to finish
 * before convert can fall back on them, while inOneScript and comparable also work without them.
 */
#include "books/simple_open_cc.h"

#include "base/string_ext.h"
#include "books/book_exp.h"
#include "books/word_conversion.h"
#include "store/comparable_text.h"

#include <QFile>

#include <memory>

namespace reader {

namespace {

// What stands for each unit of the Basic Multilingual Plane. The table knows no others, and halves of surrogate pairs
// stand for themselves.
using Table = std::array<char16_t, 0x10000>;

struct Tables {
    Table toTraditional;
    Table toSimplified;
};

std::shared_ptr<const Tables> load()
{
    QFile file(QStringLiteral(":/assets/opencc/opencc.txt"));
    if (!file.open(QIODevice::ReadOnly))
        throw Error(QStringLiteral("no table for Chinese conversion: ") + file.errorString());
    auto tables = std::make_shared<Tables>();
    // Each unit first stands for itself, so characters that the file doesn't name pass through
    // unchanged.
    for (size_t unit = 0; unit < tables->toSimplified.size(); ++unit)
        tables->toTraditional[unit] = tables->toSimplified[unit] = char16_t(unit);
    for (const QString& line : BookExp::newline().split(QString::fromUtf8(file.readAll()))) {
        if (line.size() != 2 || line.startsWith('#') || line.front().isSurrogate())
            continue;
        // The simplified character comes first in a line, the traditional one second. When a
        // character occurs in several lines, the last of them decides its replacement.
        tables->toTraditional[line[0].unicode()] = line[1].unicode();
        tables->toSimplified[line[1].unicode()] = line[0].unicode();
    }
    return tables;
}

std::shared_ptr<const Tables>& tables()
{
    // The library's threads may search until the program has ended.
    static auto& tables = *new std::shared_ptr<const Tables>;
    return tables;
}

QString byCharacters(const QString& text, const Table& table)
{
    // The contents may stay uninitialized because the loop below writes exactly one unit for each
    // unit of the text.
    QString converted(text.size(), Qt::Uninitialized);
    std::transform(text.utf16(), text.utf16() + text.size(), reinterpret_cast<char16_t*>(converted.data()),
        [&](ushort unit) { return table[unit]; });
    return converted;
}

}

Task<> SimpleOpenCC::init()
{
    static SharedLoad<> loading;
    if (tables())
        co_return;
    co_await loading.run([]() -> Task<> {
        tables() = co_await runOnPool(load);
        store::setSimplifiedCharacters(tables()->toSimplified);
    });
}

QString SimpleOpenCC::convert(const QString& mode, const QString& text)
{
    if (const WordConversion* const words = WordConversion::named(mode)) {
        // Texts with null characters in them lose their ends.
        if (const QString converted = words->convert(text); converted.size() == text.size())
            return converted;
    }
    // The direction is read from the mode's name: "s2t" holds "s2" and goes to traditional,
    // "tw2sp" holds only "2s" and goes to simplified. A mode with neither returns the text as it
    // is.
    if (mode.contains(u"s2"))
        return byCharacters(text, tables()->toTraditional);
    return mode.contains(u"2s") ? byCharacters(text, tables()->toSimplified) : text;
}

QString SimpleOpenCC::convertBack(const QString& mode, const QString& text)
{
    return convert(WordConversion::reverseOf(mode), text);
}

QString SimpleOpenCC::simplifiedToTraditional(const QString& text) { return convert(QStringLiteral("s2t"), text); }

QString SimpleOpenCC::traditionalToSimplified(const QString& text) { return convert(QStringLiteral("t2s"), text); }

QString SimpleOpenCC::inOneScript(const QString& text) { return tables() ? byCharacters(text, tables()->toSimplified) : text; }

QString SimpleOpenCC::comparable(const QString& text) { return StringExt::withStraightMarks(inOneScript(text)); }

}
