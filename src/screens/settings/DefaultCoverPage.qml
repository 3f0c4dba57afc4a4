// The picture for books that have none of their own. Chosen again it makes way for the drawn one.
import QtQuick
import Reader.Ui

PageFrame {
    title: Trans.tr("mine_read_defaultCover")

    actions: AppButton {
        text: Trans.tr("common_importImage")

        onClicked: pictures.add()
    }

    OwnFiles {
        id: pictures
        kind: "image"
    }
    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        focus: true
        itemHeight: itemWidth / 0.66
        model: pictures.names
        padding: 16
        phoneColumns: 4
        rowSpacing: 16

        delegate: LocalImageTile {
            required property string modelData

            chosen: Prefs.defaultCover === fileName
            fileName: modelData

            onRemove: pictures.remove(fileName)
            onTap: Prefs.defaultCover = chosen ? "" : fileName
        }
    }
    EmptyWidget {
        anchors.fill: parent
        icon: "image"
        load: pictures.reload
        visible: grid.count === 0

        EmptyButton {
            preset: "image"
        }
    }
}
