// While the pages turn by themselves: how long the screen stays awake, and how fast they turn. While they rest: the way out.
import QtQuick
import Reader.Ui
import Reader.Reading

Item {
    id: panel

    required property Reader3rdLogic logic
    readonly property bool runs: logic.flip.autoReading

    implicitHeight: 48

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        height: 32
        width: face.width

        SoftShadow {
            radius: 16
        }
        Rectangle {
            anchors.fill: parent
            color: Theme.secondaryContainer
            radius: 16
        }
        Row {
            id: face
            height: parent.height

            ChipButton {
                Accessible.name: Trans.tr("read_wakelock_titleLong") + ", " + text
                symbol: "timer"
                text: panel.logic.wake.brief
                visible: panel.runs

                onClicked: panel.logic.panel.show(ReadPanel.WakeLock)
            }
            AppText {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.secondary
                font.pixelSize: 12
                text: "|"
                visible: panel.runs
            }
            ChipButton {
                endSymbol: "keyboard_arrow_up"
                text: Trans.tr("read_scrollSpeed") + ": " + panel.logic.panel.speedText(Prefs.flipAutoSpeed)
                visible: panel.runs

                onClicked: panel.logic.panel.show(ReadPanel.Auto)
            }
            ChipButton {
                text: Trans.tr("read_exitAutoRead")
                visible: !panel.runs

                onClicked: panel.logic.panel.home()
            }
        }
    }

    component ChipButton: PressArea {
        id: button

        property string endSymbol
        property string symbol

        Accessible.name: text
        height: 32
        horizontalPadding: 12
        implicitWidth: implicitContentWidth + leftPadding + rightPadding

        background: StateLayer {
            control: button
            radius: 16
        }
        contentItem: Row {
            spacing: 4

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                name: button.symbol
                size: 14
                visible: name !== ""
            }
            AppText {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                font.pixelSize: 12
                text: button.text
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                name: button.endSymbol
                size: 14
                visible: name !== ""
            }
        }
    }
}
