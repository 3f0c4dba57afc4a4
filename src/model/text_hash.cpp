/*
 * Mixes the UTF-16 units one by one in wrapping 32-bit arithmetic; an empty text ends at 0 and
 * gives 1.
 */
#include "model/text_hash.h"

namespace reader {

qint64 textHash(QStringView text)
{
    quint32 hash = 0;
    for (const QChar unit : text) {
        hash += unit.unicode();
        hash += hash << 10;
        hash ^= hash >> 6;
    }
    hash += hash << 3;
    hash ^= hash >> 11;
    hash += hash << 15;
    hash &= (1U << 30) - 1;
    return hash == 0 ? 1 : hash;
}

}
