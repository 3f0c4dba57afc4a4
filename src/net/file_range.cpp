/*
 * Reads a "Range" header with a single range and fits it to the file's length. Several ranges,
 * other units and malformed numbers give none, so the whole file is sent.
 */
#include "net/file_range.h"

#include <algorithm>
#include <limits>

namespace reader {

namespace {

// True for empty text as well, so the caller checks that itself.
bool isNumber(const QByteArray& text)
{
    return std::all_of(text.begin(), text.end(), [](char c) { return c >= '0' && c <= '9'; });
}

// What is too large for a number lies behind every file.
qint64 placeOf(const QByteArray& digits)
{
    bool fits = false;
    const qint64 place = digits.toLongLong(&fits);
    return fits ? place : std::numeric_limits<qint64>::max();
}

}

QByteArray FileRange::contentRange(qint64 fileLength) const
{
    const QByteArray length = '/' + QByteArray::number(fileLength);
    return isOutside ? "bytes *" + length : "bytes " + QByteArray::number(first) + '-' + QByteArray::number(last) + length;
}

std::optional<FileRange> FileRange::of(const QByteArray& header, qint64 fileLength)
{
    const QByteArray unit = "bytes=";
    const qsizetype dash = header.indexOf('-');
    if (!header.startsWith(unit) || dash < 0)
        return {};
    const QByteArray start = header.sliced(unit.size(), dash - unit.size());
    const QByteArray end = header.sliced(dash + 1);
    if (!isNumber(start) || !isNumber(end) || (start.isEmpty() && end.isEmpty()))
        return {};

    // Of 1000 bytes, "bytes=-200" gives 800 to 999, "bytes=500-" gives 500 to 999, and
    // "bytes=900-5000" ends at 999.
    FileRange range {0, fileLength - 1};
    if (start.isEmpty())
        range.first = std::max<qint64>(0, fileLength - placeOf(end));
    else
        range.first = placeOf(start);
    range.isOutside = range.first >= fileLength;
    if (!start.isEmpty() && !end.isEmpty())
        range.last = std::min(range.last, placeOf(end));
    // A range outside the file has its end before its start too, but must stay to be answered as
    // such.
    if (!range.isOutside && range.last < range.first)
        return {};
    return range;
}

}
