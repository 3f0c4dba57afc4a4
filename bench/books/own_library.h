// What the benchmarks of this folder share: an empty library in a home of its own.
#pragma once

#include "store/book_dbm.h"
#include "store/library.h"
#include "support/outcome.h"
#include "support/pulse.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>

namespace reader {

// The user's own library stays out of it.
inline void openOwnLibrary()
{
    static const QTemporaryDir home;
    static int count = 1;
    static char name[] = "bench";
    static char* arguments[] = {name, nullptr};
    if (QCoreApplication::instance())
        return emptyLibrary();
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, home.path().toUtf8());
    new QCoreApplication(count, arguments);
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) { });
    openLibrary();
}

inline double milliseconds(const QElapsedTimer& timer) { return double(timer.nsecsElapsed()) / 1e6; }

}
