/*
 * Keeps a tree of weighted steps in which only the leaves hold values that count. A change calls
 * the listener, which asks for the fraction; that is computed anew through the tree each time, so
 * nothing has to be passed upwards.
 */
#include "base/my_progress.h"

#include "base/task.h"

#include <cmath>

namespace reader {

void MyProgress::setValue(double value)
{
    m_value = value;
    // A copy: the listener may let go of the tree.
    if (const auto onChange = m_onChange)
        onChange();
}

double MyProgress::progress() const
{
    if (m_children.empty())
        return m_value;
    double weights = 0;
    for (const auto& child : m_children)
        weights += double(child->m_weight);
    if (weights == 0)
        return 0;
    double sum = 0;
    // Children of weight 1 and 3 at 1.0 and 0.5 give 0.25 + 0.375 = 0.625.
    for (const auto& child : m_children)
        sum += double(child->m_weight) / weights * child->progress();
    return sum;
}

QString MyProgress::percentage() const
{
    // JSON writes a whole number among reals with its ".0".
    return toText(Json(std::trunc(progress() * 10000) / 100)) + u'%';
}

void MyProgress::setOnChange(std::function<void()> onChange)
{
    for (const auto& child : m_children)
        child->m_onChange = onChange;
    m_onChange = std::move(onChange);
}

std::shared_ptr<MyProgress> MyProgress::addChild(std::shared_ptr<MyProgress> child)
{
    // Replaces whatever listener the child had, even by an empty one.
    child->m_onChange = m_onChange;
    m_children.push_back(child);
    return child;
}

void MyProgress::autoIncreaseTo(double target)
{
    if (!m_children.empty())
        return;
    constexpr int ticks = 100;
    m_rise = std::make_unique<QTimer>();
    // Each tick counts from the value at the start, not the current one: from 0.2 to 0.8, tick 50
    // sets 0.5, even if something else has set 0.3 meanwhile.
    m_rise->callOnTimeout([this, target, start = m_value, tick = 0]() mutable {
        if (m_value >= target) {
            m_rise->stop();
            return;
        }
        ++tick;
        // The sum of the steps may miss the target by a rounding.
        const double value = tick == ticks ? target : start + tick * (target - start) / ticks;
        guarded("progress listener", [&] { setValue(value); });
    });
    m_rise->start(100);
}

Json MyProgress::toJson() const
{
    Json json {{"progress", progress()}};
    if (!m_name.isEmpty())
        json["name"] = m_name;
    for (const auto& child : m_children)
        json["children"].push_back(child->toJson());
    return json;
}

}
