/*
 * Walks the b-trees of an SQLite file page by page and checks each size and page number before
 * following it, so that damage costs single rows or branches. The constructor takes the page size,
 * encoding and free pages from the header. Reading a table or counting an index goes through take,
 * which marks pages in m_taken. readStrays then looks at what is neither taken nor free, so it
 * belongs after the other reads. Cells become rows through readRow, payload and valueOf.
 */
#include "store/damaged_file.h"

#include <QStringDecoder>
#include <QtEndian>

#include <algorithm>
#include <cstring>

namespace reader::store {

namespace {

// The kinds of pages that hold rows or entries.
constexpr int kInnerIndex = 2, kInnerTable = 5, kIndex = 10, kTable = 13;
constexpr int kHeaderSize = 100;
// Ends the recursion of readPage when damaged pages form an overlong chain.
constexpr int kDeepest = 20;

// Big-endian, as SQLite stores its numbers. A place outside the bytes gives 0, which callers take
// as no page or no cells.
template <typename T> T numberIn(const QByteArray& bytes, qint64 place)
{
    return place >= 0 && place + qint64(sizeof(T)) <= bytes.size() ? qFromBigEndian<T>(bytes.constData() + place) : T(0);
}

// A number of one to nine bytes; moves the place behind it. None past the end.
std::optional<quint64> varint(const QByteArray& bytes, qint64& place)
{
    // Seven bits come from each byte, the highest bit meaning that more follow: 0x81 0x00 is 1 <<
    // 7 | 0 = 128. A ninth byte gives all its eight bits, which makes 64.
    quint64 number = 0;
    for (int i = 0; i < 9; ++i) {
        if (place >= bytes.size())
            return std::nullopt;
        const auto byte = quint8(bytes[place++]);
        if (i == 8)
            return number << 8 | byte;
        number = number << 7 | (byte & 0x7F);
        if (byte < 0x80)
            return number;
    }
    return number;
}

// How many bytes a value of this type takes.
qint64 sizeOf(quint64 type)
{
    // From 12 on, even types are blobs and odd ones texts, with the length in the type: 17 is a
    // text of (17 - 12) / 2 = 2 bytes.
    constexpr int numbers[] = {0, 1, 2, 3, 4, 6, 8, 8, 0, 0, 0, 0};
    return type < 12 ? numbers[type] : qint64((type - 12) / 2);
}

qint64 integer(const QByteArray& bytes, qint64 place, qint64 size)
{
    // The first byte is read as signed, so that short negative numbers keep their sign: FF FE
    // gives -1, then -2. The caller makes sure that the bytes are there and that size is at least
    // 1.
    qint64 number = qint8(bytes[place]);
    for (qint64 i = 1; i < size; ++i)
        number = qint64(quint64(number) << 8 | quint8(bytes[place + i]));
    return number;
}

}

int DamagedFile::Page::type() const { return start < bytes.size() ? quint8(bytes[start]) : 0; }
int DamagedFile::Page::cellCount() const { return numberIn<quint16>(bytes, start + 3); }
bool DamagedFile::Page::isInner() const { return type() == kInnerIndex || type() == kInnerTable; }

int DamagedFile::Page::cell(int index) const
{
    // Inner pages have four more header bytes, for their rightmost child. The cells' places follow
    // as two-byte numbers, and a cell can't begin inside that list.
    const int first = start + (isInner() ? 12 : 8);
    const int place = numberIn<quint16>(bytes, first + 2 * index);
    return place >= first + 2 * cellCount() && place < bytes.size() ? place : 0;
}

std::vector<quint32> DamagedFile::Page::children() const
{
    // An unreadable cell becomes page 0, which take refuses, so that the tree counts as incomplete
    // instead of losing a branch silently. The rightmost child has no cell and comes from the
    // header.
    std::vector<quint32> children;
    for (int i = 0; i < cellCount(); ++i) {
        const int place = cell(i);
        children.push_back(place ? numberIn<quint32>(bytes, place) : 0);
    }
    children.push_back(numberIn<quint32>(bytes, start + 8));
    return children;
}

DamagedFile::DamagedFile(const QString& path) : m_file(path)
{
    if (!m_file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        throw Error(path + u": "_qs + m_file.errorString());
    const QByteArray header = m_file.read(kHeaderSize);
    // Without a readable header the defaults stay: pages of 4096 bytes, UTF-8, version 0 and no
    // known free pages.
    quint32 freePages = 0;
    if (header.startsWith("SQLite format 3")) {
        // The field has two bytes, too few for 65536, which is therefore written as 1. Other sizes
        // must be powers of two from 512 up.
        const int size = numberIn<quint16>(header, 16);
        if (size == 1 || (size >= 512 && (size & (size - 1)) == 0))
            m_pageSize = size == 1 ? 65536 : size;
        m_usable = m_pageSize - quint8(header[20]);
        m_encoding = int(numberIn<quint32>(header, 56));
        m_version = int(numberIn<quint32>(header, 60));
        freePages = numberIn<quint32>(header, 32);
    }
    // An incomplete page at the end isn't counted. The upper limit keeps m_pageCount + 1 from
    // wrapping round to 0.
    m_pageCount = quint32(std::min<qint64>(m_file.size() / m_pageSize, 0xFFFFFFFE));
    m_taken.resize(m_pageCount + 1);
    m_free.resize(m_pageCount + 1);
    // Needs the page count and the resized m_free.
    noteFreePages(freePages);
}

QByteArray DamagedFile::bytesOf(quint32 number)
{
    if (number < 1 || number > m_pageCount || !m_file.seek((number - 1) * m_pageSize))
        return {};
    const QByteArray bytes = m_file.read(m_pageSize);
    return bytes.size() == m_pageSize ? bytes.first(m_usable) : QByteArray();
}

// Each page belongs to one table only: damaged ones may lead anywhere.
std::optional<DamagedFile::Page> DamagedFile::take(quint32 number)
{
    if (number < 1 || number > m_pageCount || m_taken[number])
        return std::nullopt;
    Page page {bytesOf(number), number == schema ? kHeaderSize : 0};
    const int type = page.type();
    if (type != kInnerIndex && type != kInnerTable && type != kIndex && type != kTable)
        return std::nullopt;
    m_taken[number] = true;
    return page;
}

// Free pages may hold rows that were deleted.
void DamagedFile::noteFreePages(quint32 first)
{
    // A page already marked ends the walk, so a list that leads back into itself can't go on
    // forever. An unreadable page gives a count of -2 and 0 as the next page, which ends it too.
    for (quint32 list = first; list >= 1 && list <= m_pageCount && !m_free[list];) {
        m_free[list] = true;
        const QByteArray bytes = bytesOf(list);
        const auto count = std::min<qint64>(numberIn<quint32>(bytes, 4), bytes.size() / 4 - 2);
        for (qint64 i = 0; i < count; ++i) {
            const auto page = numberIn<quint32>(bytes, 8 + 4 * i);
            if (page <= m_pageCount)
                m_free[page] = true;
        }
        list = numberIn<quint32>(bytes, 0);
    }
}

bool DamagedFile::read(quint32 firstPage, const OnRow& onRow) { return readPage(firstPage, 0, onRow); }

bool DamagedFile::readPage(quint32 number, int depth, const OnRow& onRow)
{
    const auto page = depth < kDeepest ? take(number) : std::nullopt;
    if (!page || (page->type() != kTable && page->type() != kInnerTable))
        return false;
    if (page->type() == kTable)
        return readRows(*page, onRow);
    bool isWhole = true;
    // &= doesn't short-circuit: the remaining children are read even after one has failed.
    for (const quint32 child : page->children())
        isWhole &= readPage(child, depth + 1, onRow);
    return isWhole;
}

// In an index the cells of inner pages are entries themselves, so they count along with those of
// the leaves. Pages taken before a failure stay taken.
std::optional<qint64> DamagedFile::countIndex(quint32 firstPage)
{
    qint64 count = 0;
    std::vector<quint32> pages {firstPage};
    while (!pages.empty()) {
        const auto page = take(pages.back());
        pages.pop_back();
        if (!page || (page->type() != kIndex && page->type() != kInnerIndex))
            return std::nullopt;
        count += page->cellCount();
        if (page->isInner())
            std::ranges::copy(page->children(), std::back_inserter(pages));
    }
    return count;
}

void DamagedFile::readStrays(const std::function<void(const std::vector<StoredRow>&)>& onPage)
{
    for (quint32 number = 1; number <= m_pageCount; ++number) {
        if (m_taken[number] || m_free[number])
            continue;
        // Goes round take, so the page isn't marked and another call would bring it again. Only
        // leaf pages of tables have rows to give.
        const Page page {bytesOf(number), number == schema ? kHeaderSize : 0};
        std::vector<StoredRow> rows;
        if (page.type() == kTable)
            readRows(page, [&](const StoredRow& row) { rows.push_back(row); });
        if (!rows.empty())
            onPage(rows);
    }
}

bool DamagedFile::readRows(const Page& page, const OnRow& onRow)
{
    bool isWhole = true;
    for (int i = 0; i < page.cellCount(); ++i) {
        const int place = page.cell(i);
        const auto row = place ? readRow(page, place) : std::nullopt;
        if (row)
            onRow(*row);
        isWhole &= row.has_value();
    }
    return isWhole;
}

// A row's sizes fit each other only by design: noise is no row.
std::optional<DamagedFile::StoredRow> DamagedFile::readRow(const Page& page, int start)
{
    qint64 place = start;
    const auto size = varint(page.bytes, place);
    const auto id = varint(page.bytes, place);
    // The limit by file size keeps a damaged number from asking for a huge payload.
    if (!size || !id || *size < 1 || *size > quint64(m_file.size()))
        return std::nullopt;
    const QByteArray bytes = payload(page, int(place), qint64(*size));
    qint64 header = 0;
    const auto headerSize = varint(bytes, header);
    if (!headerSize || *headerSize > quint64(bytes.size()))
        return std::nullopt;
    // The header's size and the values' sizes must add up to the payload. With a header of 3 bytes
    // and the types 1 and 17, 3 + 1 + 2 fits a size of 6 and no other.
    std::vector<quint64> types;
    quint64 end = *headerSize;
    while (header < qint64(*headerSize)) {
        const auto type = varint(bytes, header);
        // SQLite reserves 10 and 11. A text as long as the whole payload would have the type 2 *
        // size + 13, so a larger one can't fit.
        if (!type || *type == 10 || *type == 11 || *type > 2 * *size + 13)
            return std::nullopt;
        types.push_back(*type);
        end += sizeOf(*type);
    }
    // The first test fails when the last type runs over the header's end.
    if (header != qint64(*headerSize) || end != *size)
        return std::nullopt;

    StoredRow row {qint64(*id), {}};
    row.values.reserve(types.size());
    qint64 begin = header;
    for (const quint64 type : types) {
        const qint64 length = sizeOf(type);
        // The payload may have been cut short: values that end behind the cut become null, while
        // those before it are kept.
        row.values.push_back(valueOf(bytes, begin, length, type));
        begin += length;
    }
    return row;
}

// What doesn't fit on the page goes on on others. Shorter when one of those can't be found.
QByteArray DamagedFile::payload(const Page& page, int place, qint64 size)
{
    // SQLite's rule for how much of a row stays on its leaf. With 4096 usable bytes, most is 4061
    // and least 489. A row of 5000 bytes keeps 489 + 4511 % 4092 = 908 here and fills one further
    // page with 4092. For 4500 bytes the formula gives 4500, above most, so only 489 stay.
    const qint64 most = m_usable - 35, least = (m_usable - 12) * 32 / 255 - 23;
    qint64 here = size;
    if (size > most) {
        here = least + (size - least) % (m_usable - 4);
        if (here > most)
            here = least;
    }
    QByteArray bytes = page.bytes.mid(place, here);
    if (here == size || bytes.size() < here)
        return bytes;
    // The number of the first further page stands right behind the local part. Each such page
    // begins with the number of the next one, and its data starts at byte 4.
    auto next = numberIn<quint32>(page.bytes, place + here);
    while (bytes.size() < size && next >= 1 && next <= m_pageCount) {
        const QByteArray page = bytesOf(next), piece = page.mid(4, size - bytes.size());
        next = numberIn<quint32>(page, 0);
        // The last page leads nowhere, and no other does. Neither texts nor numbers are written as nothing but zeros.
        const bool isLast = bytes.size() + piece.size() == size;
        if (isLast != (next == 0) || (piece.size() > 8 && piece.count('\0') == piece.size()))
            break;
        bytes += piece;
    }
    return bytes;
}

Value DamagedFile::valueOf(const QByteArray& payload, qint64 place, qint64 size, quint64 type) const
{
    // Values of these types take no room.
    if (type == 8 || type == 9)
        return qint64(type - 8);
    if (type == 0 || place + size > payload.size())
        return {};
    if (type == 7) {
        // numberIn has already put the bytes into the machine's order, so the bits can be copied
        // into the double as they are.
        const auto bits = numberIn<quint64>(payload, place);
        double number;
        std::memcpy(&number, &bits, sizeof number);
        return number;
    }
    if (type < 7)
        return integer(payload, place, size);
    const QByteArray bytes = payload.mid(place, size);
    if (type % 2 == 0)
        return bytes;
    // Stateless makes a character that is cut off at the end an error, instead of keeping it for a
    // next call.
    QStringDecoder decode(m_encoding == 2 ? QStringDecoder::Utf16LE
            : m_encoding == 3             ? QStringDecoder::Utf16BE
                                          : QStringDecoder::Utf8,
        QStringDecoder::Flag::Stateless);
    const QString text = decode(bytes);
    // Texts have neither: the disk has put something else there.
    return decode.hasError() || text.contains(QChar::Null) ? Value() : Value(text);
}

}
