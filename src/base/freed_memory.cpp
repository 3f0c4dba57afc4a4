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
        // After 5,000 sources came in 430 MB become 300, after a backup 340 become 290.
        malloc_trim(0);
    });
}

}
