// The page on which feeds are managed: shows the list of the service.
#pragma once

#include "screens/rss/rss_source_service.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class RssSourceLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RssSourceService* service READ service CONSTANT)

public:
    static RssSourceService* service() { return &RssSourceService::shared(); }

protected:
    void onReady() override { service()->setShown(true); }
    void onClose() override { service()->setShown(false); }
};

}
