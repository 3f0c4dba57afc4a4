/*
 * Describes the tables of each file and works out how they looked in older versions. `layoutAt`
 * starts from today's layout and takes away what came later, and `layoutWith` adds back what a
 * particular file has nonetheless. For files known just by their create statements, `plainSql`
 * evens out the spelling and `definitionsIn` cuts the result into columns and keys. Tables are
 * recognised by their address, so the lists hold pointers to the global layouts, and callers must
 * pass those and not copies.
 */
#include "store/schema.h"

#include "store/tables.h"

#include <QRegularExpression>

namespace reader::store {

const TableList& dataTables()
{
    static const TableList list {
        &tables::books,
        &tables::bookGroups,
        &tables::bookSources,
        &tables::bookmarks,
        &tables::caches,
        &tables::cacheBook,
        &tables::chapters,
        &tables::chapterContents,
        &tables::cookies,
        &tables::crashSource,
        &tables::dialogRecords,
        &tables::dictRules,
        &tables::discoveries,
        &tables::downTask,
        &tables::engines,
        &tables::histories,
        &tables::httpTTS,
        &tables::interceptors,
        &tables::keyboardAssists,
        &tables::noticeRecords,
        &tables::readRecord,
        &tables::replaceRules,
        &tables::roleRules,
        &tables::roomMasterTable,
        &tables::rssArticles,
        &tables::rssReadRecords,
        &tables::rssSources,
        &tables::rssStars,
        &tables::rssSubs,
        &tables::searchBook,
        &tables::searchKeywords,
        &tables::servers,
        &tables::favorites,
        &tables::speechRecord,
        &tables::ttsProvider,
        &tables::txtTocRules,
        &tables::voice,
        &tables::webdavItems,
    };
    return list;
}

// Chapters, chapter contents and the read record are in both lists; `bookTexts` is just in this
// one.
const TableList& contentTables()
{
    static const TableList list {&tables::chapters, &tables::chapterContents, &tables::readRecord, &tables::bookTexts};
    return list;
}

namespace {

// Names that the layout doesn't have are ignored.
void remove(Layout& layout, const QByteArrayList& names)
{
    std::erase_if(layout.columns, [&](const Column& column) { return names.contains(column.name); });
}

Column plainColumn(const char* name, ColumnType type)
{
    Column column;
    column.name = name;
    column.type = type;
    return column;
}

}

// Works on a copy, so today's layout isn't touched. The steps add up: books of version 5 lack just
// `first_book_url`, those of version 3 also the nine columns of the inner step.
Layout layoutAt(const Layout& table, int version)
{
    Layout layout = table;
    if (&table == &tables::books && version < 7) {
        remove(layout, {"first_book_url"});
        if (version < 4)
            remove(layout,
                {"replace_rule_ids", "opencc", "theme", "tts_dices", "used_dice", "book_source", "renamed", "shelf",
                    "create_time"});
    }
    if (&table == &tables::ttsProvider && version < 6) {
        remove(layout, {"api_url"});
        // The key has to change along with the column, or it would name one that is no longer
        // there.
        layout.key = key("api");
    }
    if (&table == &tables::readRecord && version < 4) {
        // This table was built differently, so its columns are replaced as a whole.
        layout.columns = {plainColumn("device_id", ColumnType::text), plainColumn("book_name", ColumnType::text),
            plainColumn("read_time", ColumnType::integer), plainColumn("last_read", ColumnType::integer)};
        layout.key = key("device_id", "book_name");
    }
    if (&table == &tables::rssSources && version < 3) {
        remove(layout, {"cache_first", "preload", "show_web_log", "type", "userid", "usertocken", "reserved"});
        for (auto& column : layout.columns)
            column.isChecked = false;
    }
    return layout;
}

QString plainSql(QString sql)
{
    // Quotes go just around plain words, so a name with a blank keeps them. Brackets and commas
    // get a blank on each side: `CREATE TABLE "a"("x" TEXT,y)` becomes `CREATE TABLE a ( x TEXT ,
    // y )`.
    static const QRegularExpression quotes(QStringLiteral("\"(\\w+)\"")), blanks(QStringLiteral("\\s*([(),])\\s*|\\s+"));
    sql.replace(quotes, QStringLiteral("\\1"));
    sql.replace(blanks, QStringLiteral(" \\1 "));
    return sql.simplified();
}

QStringList definitionsIn(const QString& sql, const QByteArray& table)
{
    const QString text = plainSql(sql), begin = QStringLiteral("CREATE TABLE %1 ( ").arg(QString::fromUtf8(table));
    // The start must match exactly, and the last bracket must end the text. A statement with "IF
    // NOT EXISTS" or with "WITHOUT ROWID" after the bracket therefore gives an empty list.
    if (!text.startsWith(begin) || !text.endsWith(')'))
        return {};
    const QString body = text.mid(begin.size()).chopped(1);
    QStringList parts;
    int depth = 0;
    qsizetype start = 0;
    for (qsizetype i = 0; i <= body.size(); ++i) {
        // Commas inside brackets don't separate: "a TEXT , PRIMARY KEY ( a , b )" gives two parts.
        // The loop runs one step past the end to take the last part, and the first test keeps it
        // from reading there.
        if (i == body.size() || (body[i] == ',' && depth == 0)) {
            parts += body.mid(start, i - start).trimmed();
            start = i + 1;
        } else if (body[i] == '(') {
            ++depth;
        } else if (body[i] == ')') {
            --depth;
        }
    }
    return parts;
}

Layout layoutWith(const Layout& table, int version, const QByteArrayList& present)
{
    Layout own = layoutAt(table, std::clamp(version, kOldestLayout, kSchemaVersion));
    // The additions go to the end. If a books file of version 5 has `first_book_url` already, the
    // column comes back here, and its values aren't lost.
    std::ranges::copy_if(table.columns, std::back_inserter(own.columns),
        [&](const Column& column) { return present.contains(column.name.toLower()) && !own.find(column.name); });
    return own;
}

// Builds SQL text, so the default has to be a finished SQL expression. For "?" and a text column
// without a default the result is `ifnull(?, '')`; other types get 0.
QByteArray valueOf(const Column& column, const QByteArray& given)
{
    if (column.isNullable)
        return given;
    QByteArray empty = column.defaultValue;
    if (empty.isEmpty())
        empty = column.type == ColumnType::text ? "''" : "0";
    return "ifnull(" + given + ", " + empty + ')';
}

}
