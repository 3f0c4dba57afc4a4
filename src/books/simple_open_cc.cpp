#include "books/simple_open_cc.h"

#include "books/book_exp.h"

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
    for (size_t unit = 0; unit < tables->toSimplified.size(); ++unit)
        tables->toTraditional[unit] = tables->toSimplified[unit] = char16_t(unit);
    for (const QString& line : BookExp::newline().split(QString::fromUtf8(file.readAll()))) {
        if (line.size() != 2 || line.startsWith('#') || line.front().isSurrogate())
            continue;
        tables->toTraditional[line[0].unicode()] = line[1].unicode();
        tables->toSimplified[line[1].unicode()] = line[0].unicode();
    }
    return tables;
}

std::shared_ptr<const Tables>& tables()
{
    static std::shared_ptr<const Tables> tables;
    return tables;
}

QString convert(const QString& text, const Table& table)
{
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
    co_await loading.run([]() -> Task<> { tables() = co_await runOnPool(load); });
}

QString SimpleOpenCC::simplifiedToTraditional(const QString& text) { return convert(text, tables()->toTraditional); }

QString SimpleOpenCC::traditionalToSimplified(const QString& text) { return convert(text, tables()->toSimplified); }

QString SimpleOpenCC::comparable(const QString& text) { return tables() ? traditionalToSimplified(text) : text; }

}
