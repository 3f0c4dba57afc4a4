// What the screen follows while a file is upgraded. The state belongs to the interface thread, the report is how the
// worker changes it.
#pragma once

#include "base/my_progress.h"

#include <QProperty>

#include <array>
#include <memory>

namespace reader::store {

struct UpgradeState {
    QProperty<bool> migrating {false};
    std::shared_ptr<MyProgress> progress = std::make_shared<MyProgress>();
};

class UpgradeReport {
public:
    // The creation of missing tables, and the steps from each version to the next.
    static constexpr std::size_t stepCount = 7;

    explicit UpgradeReport(std::shared_ptr<UpgradeState> state) : m_state(std::move(state)) { }

    // Adds the steps to the progress.
    void begin();
    void end();
    void setValue(std::size_t step, double value);
    // For work that can't tell how far it is.
    void riseTo(std::size_t step, double target);

private:
    std::shared_ptr<UpgradeState> m_state;
};

}
