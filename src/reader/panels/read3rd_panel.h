// Which of the reader's menus and panels is shown, and how the pages turn meanwhile.
//
// A new panel is a QML file beside this one and a line in the table in read3rd_panel.cpp.
#pragma once

#include "base/enums.h"

#include <qqmlregistration.h>
#include <QList>
#include <QObject>
#include <QVariant>

namespace reader {

class Reader3rdLogic;

class Read3rdPanel : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(ReadPanel)
    QML_UNCREATABLE("")
    Q_PROPERTY(int shown READ shownIndex NOTIFY changed)
    // How the panel comes in, by the table; empty while nothing is shown.
    Q_PROPERTY(QString way READ way NOTIFY changed)
    // The rows as PanelSlot takes them.
    Q_PROPERTY(QVariantList table READ table CONSTANT)
    // The open tab of the side panel.
    Q_PROPERTY(int tab MEMBER m_tab NOTIFY tabChanged)

public:
    // In QML: `logic.panel.shown === ReadPanel.Menu`.
    enum Panel {
        None,
        Menu,
        Toc,
        Layout,
        BasicLayout,
        Font,
        Color,
        Image,
        ThemeList,
        ThemeEdit,
        Flip,
        Light,
        Auto,
        AutoMini,
        WakeLock,
        TapArea
    };
    Q_ENUM(Panel)

    // The tabs beside the table of contents, in their order.
    enum Tab { Contents, Bookmarks, Search, Rules };
    Q_ENUM(Tab)

    explicit Read3rdPanel(Reader3rdLogic& reader);

    Panel panel() const { return m_panel; }
    int shownIndex() const { return m_panel; }
    QString way() const;
    static QVariantList table();
    // Showing the open panel again goes back to the one before.
    Q_INVOKABLE void show(int panel);
    Q_INVOKABLE void back();
    Q_INVOKABLE void home();
    void showSide(Tab tab);
    void editTheme();
    // The menu stays open as on the page before, and pages go on turning by themselves.
    void goOnFrom(const Read3rdPanel& former);

    void changeFlip(FlipMode mode, bool toast = true);
    // The way of turning that the preferences name.
    void applyFlip(bool toast = true);

    // --- Pages that turn by themselves, from one of their panels on until another one than that of the wake lock is shown.

    // Pauses and goes on.
    void toggleAutoReading();
    // The speed in words.
    Q_INVOKABLE static QString speedText(int speed);
    Q_INVOKABLE void changeFlipAutoMode(const QString& mode);
    // Makes the pages turn by themselves as the preferences have it.
    void applyAutoReading();

signals:
    void changed();
    void tabChanged();

private:
    static bool isAutoReading(Panel panel) { return panel == Auto || panel == AutoMini; }
    void followAutoReading();

    Reader3rdLogic& m_reader;
    Panel m_panel = None;
    QList<Panel> m_history {None};
    int m_tab = Contents;
    // Whether the pages turn by themselves, also while that is paused.
    bool m_isAuto = false;
};

}
