// All pages for settings, resources and what was done, in groups.
#pragma once

#include "screens/mine/entry_counts.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class EntriesLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EntryCounts* counts READ counts CONSTANT)
    // The group that is shown first, from 1.
    Q_PROPERTY(int group READ group CONSTANT)

public:
    EntryCounts* counts() { return &m_counts; }
    int group() const;
    // The maker's page of frequent ones.
    Q_INVOKABLE static void openQuestions();

protected:
    void onReady() override;

private:
    EntryCounts m_counts;
};

}
