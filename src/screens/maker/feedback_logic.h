// How users reach the maker.
#pragma once

#include "base/reload.h"
#include "model/feedback_channel.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Holds the channels and the action on a chosen one. Once the page is ready, m_reload runs load(),
// which fills m_channels; use() takes an index into those same records.
class FeedbackLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(reader::RecordModel* channels READ channels CONSTANT)

public:
    Reload* reload() { return &m_reload; }
    RecordModel* channels() { return &m_channels; }
    // Opens or copies the channel's link, or shows its picture.
    Q_INVOKABLE void use(int index) const;

protected:
    void onReady() override { m_reload.now(); }

private:
    PageTask<> load();

    // Its columns are set in the constructor, as one of them needs a function local to the source
    // file.
    RecordList<FeedbackChannel, &FeedbackChannel::id> m_channels;
    Reload m_reload {this, &FeedbackLogic::load, QStringLiteral("loading the feedback channels")};

public:
    FeedbackLogic();
};

}
