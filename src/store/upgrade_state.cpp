#include "store/upgrade_state.h"

#include "base/task.h"

namespace reader::store {

void UpgradeReport::begin()
{
    post([state = m_state] {
        for (int step = 0; step < stepCount; ++step)
            state->progress->addChild(std::make_shared<MyProgress>());
        state->migrating = true;
    });
}

void UpgradeReport::end()
{
    post([state = m_state] { state->migrating = false; });
}

// A second upgrade after a failed one adds steps of its own, so the steps are counted from the end.
void UpgradeReport::setValue(int step, double value)
{
    post([state = m_state, step, value] {
        const auto& steps = state->progress->children();
        steps[steps.size() - stepCount + step]->setValue(value);
    });
}

void UpgradeReport::riseTo(int step, double target)
{
    post([state = m_state, step, target] {
        const auto& steps = state->progress->children();
        steps[steps.size() - stepCount + step]->autoIncreaseTo(target);
    });
}

}
