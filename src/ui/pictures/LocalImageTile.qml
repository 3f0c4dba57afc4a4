// A file of the picture folder, to choose and to delete:
//   LocalImageTile { onRemove: pictures.remove(fileName) }     // OwnFiles { id: pictures; kind: "image" }
import QtQuick
import Reader.Ui

PressArea {
    id: tile

    required property string fileName

    signal remove
    signal tap

    Accessible.name: fileName
    implicitHeight: 160
    implicitWidth: 100
    role: Accessible.RadioButton

    contentItem: FileImage {
        file: Pictures.localFile(tile.fileName)
        radius: 5

        StateLayer {
            control: tile
            radius: 5
        }
        ImageButton {
            anchors.left: parent.left
            anchors.margins: 4
            anchors.top: parent.top
            filled: true
            focusPolicy: Qt.NoFocus
            label: Trans.tr("common_selectImage")
            symbol: "check_circle"
            visible: tile.chosen
        }
        ImageButton {
            anchors.margins: 4
            anchors.right: parent.right
            anchors.top: parent.top
            label: Trans.tr("common_delete")
            symbol: "delete"

            onClicked: tile.remove()
        }
    }

    onClicked: tap()
}
