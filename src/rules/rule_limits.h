// What the rules of one evaluation may take altogether, whatever their syntax: sources come from strangers, and so do the
// pages that they read.
#pragma once

#include <QString>

#include <chrono>

namespace reader {

// Holds on its thread for as long as it lives. Where none does, there are no limits.
class RuleLimits {
public:
    explicit RuleLimits(std::chrono::milliseconds time = std::chrono::seconds(60));
    ~RuleLimits();
    RuleLimits(const RuleLimits&) = delete;
    RuleLimits& operator=(const RuleLimits&) = delete;

    // All throw an Error once the time is over, or too much was found.
    static void check();
    // For steps that are many: looks at the clock now and then.
    static void step(std::size_t steps = 1)
    {
        if ((s_steps += steps) > kStepsBetweenLooks)
            check();
    }
    // For each text that a rule gives. Elements hold the texts of those within them: a small page can give a huge one.
    static QString foundText(QString text);
    // For the elements and values that a rule selects, and for the items of a list.
    static void foundNodes(std::size_t count);
    static void foundItems(std::size_t count);
    // For the list that one of a rule's pieces gives: all are kept until they are joined.
    static void foundList(qsizetype count);

    // For scripts, which have a deadline of their own.
    static std::chrono::milliseconds timeLeft();

private:
    static constexpr std::size_t kStepsBetweenLooks = 10'000;
    static thread_local std::size_t s_steps;
};

}
