/*
 * Passes the worker's progress on as posted closures, each holding its own share of the state, so
 * the state outlives the report if need be. begin has to come first, since it creates the children
 * that setValue and riseTo index without a check.
 */
#include "store/upgrade_state.h"

#include "base/task.h"

namespace reader::store {

void UpgradeReport::begin()
{
    post([state = m_state] {
        // A failed upgrade has left its steps.
        while (state->progress->children().size() < stepCount)
            state->progress->addChild(std::make_shared<MyProgress>());
        for (const auto& step : state->progress->children())
            step->setValue(0);
        state->migrating = true;
    });
}

void UpgradeReport::end()
{
    post([state = m_state] { state->migrating = false; });
}

void UpgradeReport::setValue(std::size_t step, double value)
{
    post([state = m_state, step, value] { state->progress->children()[step]->setValue(value); });
}

void UpgradeReport::riseTo(std::size_t step, double target)
{
    post([state = m_state, step, target] { state->progress->children()[step]->autoIncreaseTo(target); });
}

}
