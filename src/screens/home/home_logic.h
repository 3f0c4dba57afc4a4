// The first page: the tabs of the program, as a bar or in a drawer, and what starts once the window stands.
#pragma once

#include "base/task.h"
#include "model/crash_source.h"
#include "ui/navigation/drawer.h"
#include "ui/navigation/routes.h"

#include <qqmlregistration.h>

namespace reader {

class HomeLogic : public Logic, public Drawer {
    Q_OBJECT
    QML_ELEMENT
    // The routes of all pages that tabs can show, and the one in view.
    Q_PROPERTY(QStringList pages READ pages CONSTANT)
    Q_PROPERTY(QString page MEMBER m_page NOTIFY tabChanged)
    // The tabs that the user wants: {label, symbol} each.
    Q_PROPERTY(QVariantList tabs READ tabs NOTIFY tabsChanged)
    Q_PROPERTY(int tab READ tab WRITE setTab NOTIFY tabChanged)
    // The tabs are in a drawer.
    Q_PROPERTY(bool drawer READ hasDrawer NOTIFY tabsChanged)
    Q_PROPERTY(bool drawerOpen READ isDrawerOpen WRITE setDrawerOpen NOTIFY drawerOpenChanged)

public:
    QStringList pages() const;
    QVariantList tabs() const;
    int tab() const;
    void setTab(int tab);
    bool hasDrawer() const;
    bool isDrawerOpen() const { return m_drawerOpen; }
    void setDrawerOpen(bool open) override;

    // Shows the shelf with all its books, and no page over it.
    static void showShelf();
    Q_INVOKABLE void importFiles(const QList<QUrl>& files);

signals:
    void tabsChanged();
    void tabChanged();
    void drawerOpenChanged();

protected:
    void onInit() override;
    void onReady() override;
    bool onBack() override;

private:
    void setup();
    void followPrefs();

    QString m_page;
    // The sources that ran when the last program ended.
    Deferred<QList<CrashSource>> m_crashed;
    bool m_drawerOpen = false;
};

}
