// A word that was searched before.
import QtQuick
import Reader.Ui

PressArea {
    id: chip

    property bool removable: false

    signal remove

    Accessible.name: text
    implicitHeight: 32
    implicitWidth: label.implicitWidth + 28 + (removable ? 16 : 0)
    leftPadding: 14
    rightPadding: 14

    background: Rectangle {
        color: Theme.surfaceContainer
        radius: 16

        StateLayer {
            control: chip
        }
    }
    contentItem: AppText {
        id: label
        elide: Text.ElideRight
        font.pixelSize: 12
        rightPadding: chip.removable ? 16 : 0
        text: chip.text
        verticalAlignment: Text.AlignVCenter
    }

    Keys.onDeletePressed: event => {
        if (removable && !event.isAutoRepeat)
            remove();
    }

    IconButton {
        anchors.right: parent.right
        focusPolicy: Qt.NoFocus
        height: parent.height
        iconSize: 14
        label: Trans.tr("common_delete")
        padding: 8
        radius: 16
        symbol: "close"
        visible: chip.removable

        onClicked: chip.remove()
    }
}
