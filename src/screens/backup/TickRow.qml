// A row with a box to tick, as dialogs have them.
import QtQuick
import Reader.Ui

PressArea {
    id: row

    property string note
    // Behind the title.
    property string size
    required property string title
    property bool value: false

    signal changed(bool value)

    Accessible.description: note
    Accessible.name: title + size
    chosen: value
    implicitHeight: Math.max(44, texts.height + 12)
    role: Accessible.CheckBox
    width: parent?.width ?? 0

    background: Rectangle {
        color: "transparent"
        radius: Theme.radius

        StateLayer {
            control: row
        }
    }
    contentItem: Item {
        Column {
            id: texts
            anchors.left: parent.left
            anchors.right: box.left
            anchors.rightMargin: 8
            anchors.verticalCenter: parent.verticalCenter
            spacing: 2

            Row {
                width: parent.width

                AppText {
                    id: name
                    color: Theme.primary
                    elide: Text.ElideRight
                    text: row.title
                    width: Math.min(implicitWidth, parent.width)
                }
                AppText {
                    anchors.baseline: name.baseline
                    color: Theme.secondary
                    elide: Text.ElideRight
                    font.pixelSize: 11
                    text: row.size
                    width: Math.min(implicitWidth, parent.width - name.width)
                }
            }
            AppText {
                color: Theme.onSurfaceVariant
                font.pixelSize: 11
                text: row.note
                visible: text !== ""
                width: parent.width
                wrapMode: Text.Wrap
            }
        }
        Icon {
            id: box
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            color: row.value ? Theme.primary : Theme.onSurfaceVariant
            filled: row.value
            name: row.value ? "check_box" : "check_box_outline_blank"
            opacity: row.enabled ? 1 : 0.38
            size: 20
        }
    }

    onClicked: changed(!value)
}
