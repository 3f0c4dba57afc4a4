// The page of the book sources over 5,000 of them, in a window that is drawn frame by frame.
#pragma once

#include "screens/source/source_service.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "support/source_list.h"
#include "support/stepped_window.h"

#include <thread>

namespace reader {

inline SourceService& service() { return SourceService::shared(); }

inline QList<BookSourceFields> sampleSources()
{
    QList<BookSourceFields> sources;
    const auto list = parseJson(sourceList());
    for (const Json& entry : *list)
        sources.append(BookSourceFields::fromJson(entry));
    return sources;
}

// With the sources stored, and their page open.
inline SteppedWindow& sourceWindow()
{
    SteppedWindow& window = SteppedWindow::shared();
    if (await(Dbm::bookSource().count()) < 5000)
        await(Dbm::bookSource().upsertAll(sampleSources()));
    if (Navigator::shared().current() != u"/source")
        Navigator::shared().open(QStringLiteral("/source"));
    while (service().list()->count() < 5000)
        window.step();
    window.settle();
    return window;
}

// Steps until it is so. Gives the longest step.
inline double until(SteppedWindow& window, const std::function<bool()>& done, const std::function<void()>& begin = [] { })
{
    double longest = window.step(begin);
    while (!done()) {
        // As between frames: a busy interface thread would take a core from what it waits for.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        longest = std::max(longest, window.step());
    }
    return longest;
}

}
