// The page of the book sources: shows the list of the service, and keeps it fresh while it is open.
#pragma once

#include "screens/source/source_service.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class SourceLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::SourceService* service READ service CONSTANT)

public:
    static SourceService* service() { return &SourceService::shared(); }

protected:
    void onReady() override;
    void onClose() override;

private:
    static Task<> reloadNow();

    // Something has changed while another page lay over it.
    bool m_isStale = false;
    // A test changes sources many times a second.
    DebounceExecutor m_pace {std::chrono::seconds(1), std::chrono::seconds(3)};
};

}
