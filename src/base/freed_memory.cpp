#include "base/freed_memory.h"

#include <QThreadPool>

#include <atomic>

#include <malloc.h>

namespace reader {

void giveBackFreedMemory()
{
    static std::atomic<bool> isPending = false;
    if (isPending.exchange(true))
        return;
    QThreadPool::globalInstance()->start([] {
        isPending = false;
        malloc_trim(0);
    });
}

}
