// The part of a file that a request asks for in its "Range" header.
#pragma once

#include <QByteArray>

#include <optional>

namespace reader {

struct FileRange {
    // The last byte counts.
    qint64 first = 0;
    qint64 last = 0;
    // The file ends before the range begins: answer 416.
    bool isOutside = false;

    qint64 length() const { return last - first + 1; }
    // For the header "Content-Range".
    QByteArray contentRange(qint64 fileLength) const;

    // None when the whole file is meant.
    static std::optional<FileRange> of(const QByteArray& header, qint64 fileLength);
};

}
