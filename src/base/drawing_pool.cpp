/*
 * Makes a thread pool that is never deleted; the application object must exist first, to signal
 * its end.
 */
#include "base/drawing_pool.h"

#include <QCoreApplication>

namespace reader {

QThreadPool& newDrawingPool(int threads)
{
    auto* pool = new QThreadPool;
    pool->setMaxThreadCount(threads);
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, [pool] {
        pool->clear();
        pool->waitForDone();
    });
    return *pool;
}

}
