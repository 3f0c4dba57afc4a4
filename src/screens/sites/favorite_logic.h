// The user's favourite sites.
#pragma once

#include "base/reload.h"
#include "model/site.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class FavoriteLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* sites READ sites CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    RecordList<Site, &Site::id>* sites() { return &m_sites; }
    Reload* reload() { return &m_reload; }

    Q_INVOKABLE static void add();
    // These take the id of a site.
    Q_INVOKABLE void edit(const QString& id);
    // Static, as the id is enough for the store, while toggleTop() and open() need the loaded
    // record.
    Q_INVOKABLE static void remove(const QString& id);
    Q_INVOKABLE void toggleTop(const QString& id);
    // Its first page.
    Q_INVOKABLE void open(const QString& id);

protected:
    void onReady() override;

private:
    PageTask<> load();

    // Rows are found by id; each pair ties a name that the view uses to a field of the site.
    RecordList<Site, &Site::id> m_sites {
        {"siteId", &Site::id}, {"name", &Site::name}, {"address", &Site::url}, {"pinned", &Site::top}};
    // Declared after m_sites and so destroyed before it, as the load() that it runs writes to that
    // list.
    Reload m_reload {this, &FavoriteLogic::load, QStringLiteral("loading the favourites")};
};

}
