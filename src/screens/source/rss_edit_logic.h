// Creates a feed, or changes the RssSourcePtr that it is opened with, on a copy.
#pragma once

#include "model/rss_source.h"
#include "screens/source/source_form_logic.h"

#include <qqmlregistration.h>

namespace reader {

class RssEditLogic : public SourceFormLogic {
    Q_OBJECT
    QML_ELEMENT

public:
    RssEditLogic();
    QString name() const override;

protected:
    void onInit() override;
    Task<bool> save() override;
    QString leaveQuestion() const override;

private:
    static Task<> write(QPointer<RssEditLogic> self, RssSourceFields feed, std::optional<RssSourceFields> saved);

    RssSourceFields m_feed;
    // As it was read or last saved; none for a new one.
    std::optional<RssSourceFields> m_saved;
};

}
