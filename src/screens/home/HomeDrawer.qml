// The tabs of the program in a drawer that comes in from the left.
import QtQuick
import QtQuick.Templates as T
import Reader.Screens
import Reader.Ui

Item {
    id: drawer

    required property HomeLogic logic
    readonly property bool open: logic.drawerOpen
    property real shown: open ? 1 : 0

    enabled: open
    visible: shown > 0

    Behavior on shown  {
        NumberAnimation {
            duration: 200
            easing.type: Easing.OutCubic
        }
    }

    onOpenChanged: {
        if (open)
            tabs.itemAt(logic.tab).forceActiveFocus(Qt.TabFocusReason);
    }

    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: 0.4 * drawer.shown
    }
    MouseArea {
        acceptedButtons: Qt.LeftButton | Qt.RightButton
        anchors.fill: parent
        hoverEnabled: true

        onClicked: drawer.logic.drawerOpen = false
        onWheel: wheel => wheel.accepted = true
    }
    Rectangle {
        Accessible.name: Trans.tr("common_drawer")
        Accessible.role: Accessible.PageTabList
        color: Theme.surfaceContainerLow
        height: parent.height
        width: Math.min(280, parent.width * 0.8)
        x: -width * (1 - drawer.shown)

        MouseArea {
            acceptedButtons: Qt.LeftButton | Qt.RightButton
            anchors.fill: parent
        }
        DragHandler {
            target: null
            xAxis.enabled: true
            yAxis.enabled: false

            onActiveChanged: {
                if (!active && translation.x < -40)
                    drawer.logic.drawerOpen = false;
            }
        }
        Column {
            spacing: 4
            width: parent.width - 24
            x: 12
            y: 20

            AppText {
                Accessible.role: Accessible.Heading
                bottomPadding: 16
                font.pixelSize: 20
                font.weight: Font.Bold
                leftPadding: 16
                text: Trans.tr("common_appName")
            }
            Repeater {
                id: tabs
                model: drawer.logic.tabs

                AppButton {
                    required property int index
                    required property var modelData

                    Accessible.selected: chosen
                    alignment: Qt.AlignLeft
                    chosen: index === drawer.logic.tab
                    fill: chosen ? Theme.secondaryContainer : "transparent"
                    foreground: chosen ? Theme.onSecondaryContainer : Theme.onSurfaceVariant
                    horizontalPadding: 16
                    implicitHeight: 48
                    radius: 24
                    role: Accessible.PageTab
                    symbol: modelData.symbol
                    text: Trans.tr(modelData.label)
                    width: parent?.width ?? 0

                    Keys.onDownPressed: tabs.itemAt((index + 1) % tabs.count).forceActiveFocus(Qt.TabFocusReason)
                    Keys.onUpPressed: tabs.itemAt((index + tabs.count - 1) % tabs.count).forceActiveFocus(Qt.BacktabFocusReason)
                    onClicked: {
                        drawer.logic.tab = index;
                        drawer.logic.drawerOpen = false;
                    }
                }
            }
        }
    }
}
