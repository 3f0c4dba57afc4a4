/*
 * Counts time and text per thread while rules run, and throws when a limit is passed. A RuleLimits
 * object sets the thread-local deadline that check and add consult. The caps on nodes and items
 * are plain comparisons that need no such object.
 */
#include "rules/rule_limits.h"

#include "base/task.h"

namespace reader {

namespace {

using Clock = std::chrono::steady_clock;

// A novel of 20 MB several times over, with its paragraphs.
constexpr qsizetype kMostText = 200'000'000;
constexpr std::size_t kMostNodes = 1'000'000;
constexpr std::size_t kMostItems = 200'000;

// The largest time point stands for no limit.
thread_local Clock::time_point deadline = Clock::time_point::max();
thread_local qsizetype textFound = 0;

}

thread_local std::size_t RuleLimits::s_steps = 0;

RuleLimits::RuleLimits(std::chrono::milliseconds time)
{
    deadline = Clock::now() + time;
    textFound = 0;
}

// Lifts the limit for the whole thread, so objects on one thread must not overlap.
RuleLimits::~RuleLimits() { deadline = Clock::time_point::max(); }

void RuleLimits::check()
{
    // The count of steps starts anew with each look at the clock.
    s_steps = 0;
    if (Clock::now() >= deadline)
        throw Error(QStringLiteral("the rules take too long"));
}

static void add(qsizetype size)
{
    textFound += size;
    if (textFound > kMostText && deadline != Clock::time_point::max())
        throw Error(QStringLiteral("the rules find too much text"));
}

QString RuleLimits::foundText(QString text)
{
    add(text.size());
    return text;
}

void RuleLimits::foundList(qsizetype count)
{
    // What an entry takes besides its text.
    constexpr qsizetype kEntry = 20;
    check();
    add(count * kEntry);
}

void RuleLimits::foundNodes(std::size_t count)
{
    if (count > kMostNodes)
        throw Error(QStringLiteral("the rules find too much"));
}

void RuleLimits::foundItems(std::size_t count)
{
    if (count > kMostItems)
        throw Error(QStringLiteral("the list is too long"));
}

std::chrono::milliseconds RuleLimits::timeLeft()
{
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(deadline - Clock::now());
    // Without a deadline the difference is huge and becomes an hour; once the deadline has passed
    // it is 0.
    return std::clamp<std::chrono::milliseconds>(left, std::chrono::milliseconds(0), std::chrono::hours(1));
}

}
