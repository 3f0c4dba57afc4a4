// The feeds behind their tab: those of the service's list that are switched on.
#pragma once

#include "screens/rss/rss_source_service.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class RssMainLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RssSourceService* service READ service CONSTANT)

public:
    static RssSourceService* service() { return &RssSourceService::shared(); }

protected:
    void onReady() override { service()->reload()->now(); }
};

}
