// The pictures that the user imported, to choose, add and delete:
//   PictureFiles { chosen: logic.picture; onPicked: picture => logic.picture = picture }
import QtQuick
import Reader.Ui

Item {
    id: view

    // The file's name.
    property string chosen
    // What has room for the columns.
    property alias fullWidth: grid.fullWidth

    signal picked(string picture)

    OwnFiles {
        id: files
        kind: "image"
    }
    EmptyWidget {
        anchors.fill: parent
        icon: "image"
        load: files.reload
        minHeight: 0
        visible: files.names.length === 0

        EmptyButton {
            preset: "image"
        }
    }
    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        itemHeight: itemWidth / 0.618
        model: files.names
        padding: 16
        phoneColumns: 4
        rowSpacing: 16
        visible: files.names.length > 0

        delegate: LocalImageTile {
            required property string modelData

            chosen: modelData === view.chosen
            fileName: modelData

            onRemove: files.remove(modelData)
            onTap: view.picked(modelData)
        }
    }
}
