// A short tone as a file, for services that speak.
#pragma once

#include "support/test_site.h"

#include <QByteArray>
#include <QDataStream>
#include <QIODevice>

#include <cmath>

namespace reader {

inline QByteArray toneOf(double seconds)
{
    constexpr quint32 rate = 8000;
    const auto count = quint32(seconds * rate);
    QByteArray file;
    QDataStream stream(&file, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    stream.writeRawData("RIFF", 4);
    stream << quint32(36 + 2 * count);
    stream.writeRawData("WAVEfmt ", 8);
    stream << quint32(16) << quint16(1) << quint16(1) << rate << 2 * rate << quint16(2) << quint16(16);
    stream.writeRawData("data", 4);
    stream << 2 * count;
    for (quint32 i = 0; i < count; ++i)
        stream << qint16(8000 * std::sin(i * 0.35));
    return file;
}

// From a server that gives any part of it. Elsewhere a player can only jump to what it has loaded already.
inline TestSite::Handler soundOf(double seconds)
{
    return [sound = toneOf(seconds)](const TestSite::Request& request) {
        const QByteArray range = request.headers.value("range");
        const qsizetype start = range.mid(6, range.indexOf('-') - 6).toLongLong();
        TestSite::Answer answer(sound.mid(start), "audio/wav");
        if (range.isEmpty())
            return answer;
        answer.status = 206;
        const QByteArray size = QByteArray::number(sound.size());
        return answer.with(
            "Content-Range", "bytes " + QByteArray::number(start) + '-' + QByteArray::number(sound.size() - 1) + '/' + size);
    };
}

}
