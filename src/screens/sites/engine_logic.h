// The web search engines, one of which is the user's own choice.
#pragma once

#include "base/reload.h"
#include "model/site.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class EngineLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* engines READ engines CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    RecordList<Site, &Site::id>* engines() { return &m_engines; }
    Reload* reload() { return &m_reload; }

    Q_INVOKABLE static void add();
    // These take the id of an engine.
    Q_INVOKABLE void edit(const QString& id);
    Q_INVOKABLE static void remove(const QString& id);
    Q_INVOKABLE static void setDefault(const QString& id);
    // Leaves just those that the program brings along.
    Q_INVOKABLE static void reset();
    Q_INVOKABLE static void askForReset();

protected:
    void onReady() override;

private:
    PageTask<> load();

    RecordList<Site, &Site::id> m_engines {{"siteId", &Site::id}, {"name", &Site::name}, {"address", &Site::url}};
    Reload m_reload {this, &EngineLogic::load, QStringLiteral("loading the search engines")};
};

}
