// Reads the rows of a damaged database out of its pages, where SQLite gives up at the first fault. The file stays as it is.
#pragma once

#include "base/task.h"
#include "store/sql.h"

#include <QFile>

#include <functional>

namespace reader::store {

class DamagedFile {
public:
    // A row as it stands in the file: without columns that were added later, and with null for a number that is the row's id.
    // What can't be read of a row is null, too.
    struct StoredRow {
        qint64 id = 0;
        std::vector<Value> values;
    };
    using OnRow = std::function<void(const StoredRow&)>;

    explicit DamagedFile(const QString& path);

    // The version that the program has given it; 0 when nobody knows.
    int version() const { return m_version; }

    // The first page of the schema's own table.
    static constexpr quint32 schema = 1;
    // All rows of the table that begins on this page. False when some may be missing.
    bool read(quint32 firstPage, const OnRow& onRow);
    // How many rows the index has that begins there; none when that is damaged itself.
    std::optional<qint64> countIndex(quint32 firstPage);
    // The pages that belong to no table that was read, each with its rows.
    void readStrays(const std::function<void(const std::vector<StoredRow>&)>& onPage);

private:
    struct Page {
        QByteArray bytes;
        // Where the page's own header begins.
        int start = 0;
        int type() const;
        int cellCount() const;
        // Where the cell begins; 0 when it lies outside.
        int cell(int index) const;
        bool isInner() const;
        // The pages below it.
        std::vector<quint32> children() const;
    };

    std::optional<Page> take(quint32 number);
    QByteArray bytesOf(quint32 number);
    void noteFreePages(quint32 first);
    bool readPage(quint32 number, int depth, const OnRow& onRow);
    // False when some of its rows can't be read.
    bool readRows(const Page& page, const OnRow& onRow);
    std::optional<StoredRow> readRow(const Page& page, int place);
    QByteArray payload(const Page& page, int place, qint64 size);
    Value valueOf(const QByteArray& payload, qint64 place, qint64 size, quint64 type) const;

    QFile m_file;
    qint64 m_pageSize = 4096;
    // The size of a page without the bytes that the file keeps for others at its end.
    qint64 m_usable = 4096;
    quint32 m_pageCount = 0;
    int m_version = 0;
    int m_encoding = 1;
    // The pages that were taken as part of a table or an index.
    std::vector<bool> m_taken;
    std::vector<bool> m_free;
};

}
