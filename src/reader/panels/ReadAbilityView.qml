// Everything that lies over the pages: the menu's bars, one panel at a time, and what dims the page behind it.
//   ReadAbilityView { anchors.fill: parent; logic: page.logic; pages: flipper }
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    id: host

    readonly property bool isMenuShow: logic.panel.way === "menu"
    required property Reader3rdLogic logic
    // Gets the keyboard back after each change of panels.
    required property Item pages
    readonly property int panel: logic.panel.shown

    Theme.data: logic.theme.data

    Keys.onEscapePressed: logic.panel.home()

    Connections {
        function onChanged() {
            host.pages.forceActiveFocus();
        }

        target: host.logic.panel
    }
    // Taps beside a panel reach the page.
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: host.panel === ReadPanel.Toc || host.panel === ReadPanel.BasicLayout ? 0.5 : 0
        visible: opacity > 0

        Behavior on opacity  {
            NumberAnimation {
                duration: 300
            }
        }
    }
    Loader {
        active: ScreenReader.active && Prefs.narrationButton
        anchors.centerIn: parent

        sourceComponent: NarrationButtons {
            logic: host.logic
        }

        // The focus would go with the button that had it.
        onActiveChanged: {
            if (!active)
                host.pages.focus = true;
        }
    }
    SlidePanel {
        atOnce: true
        direction: "top"
        keepChild: true
        show: host.isMenuShow

        ReadHeadBar {
            logic: host.logic
        }
    }
    SlidePanel {
        atOnce: true
        keepChild: true
        show: host.isMenuShow

        ReadFootBar {
            logic: host.logic
        }
    }
    Repeater {
        model: host.logic.panel.table.filter(row => row.way !== "menu")

        PanelSlot {
            logic: host.logic
        }
    }
    SlidePanel {
        atOnce: true
        show: host.logic.action.caching

        Rectangle {
            Accessible.role: Accessible.ProgressBar
            color: Theme.secondaryContainer
            implicitHeight: 2

            Rectangle {
                color: Theme.primary
                height: parent.height
                width: parent.width * host.logic.action.cacheProgress
            }
        }
    }
}
