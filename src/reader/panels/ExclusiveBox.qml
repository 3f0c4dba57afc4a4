// Whether the open book keeps a theme of its own.
import QtQuick
import Reader.Reading
import Reader.Ui

PressArea {
    id: box

    required property Reader3rdLogic logic

    Accessible.name: text
    chosen: logic.theme.exclusive
    implicitHeight: 32
    implicitWidth: row.width + 16
    role: Accessible.CheckBox
    text: Trans.tr("theme_more_exclusive")

    background: Item {
        StateLayer {
            control: box
            radius: 5
        }
    }
    contentItem: Item {
        Row {
            id: row
            anchors.centerIn: parent
            spacing: 4

            AppText {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                font.pixelSize: 12
                text: box.text
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                filled: box.logic.theme.exclusive
                name: box.logic.theme.exclusive ? "check_box" : "check_box_outline_blank"
                size: 16
            }
        }
    }

    onClicked: logic.theme.setExclusiveTheme()
}
