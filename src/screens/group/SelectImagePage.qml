// The imported pictures, to choose one.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property SelectImageLogic logic

    title: Trans.tr("common_selectImage")

    actions: AppButton {
        text: Trans.tr("common_importImage")

        onClicked: pictures.add()
    }

    OwnFiles {
        id: pictures
        kind: "image"
    }
    AppText {
        id: tips
        color: Theme.secondary
        font.pixelSize: 12
        horizontalAlignment: Text.AlignHCenter
        padding: 4
        text: Trans.tr("common_selectImageTips")
        width: parent.width
        wrapMode: Text.Wrap
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: tips.bottom
        focus: true
        fullWidth: Window.width - 16
        itemHeight: itemWidth * Window.height / Math.max(1, Window.width)
        model: pictures.names
        padding: 16
        phoneColumns: 4
        rowSpacing: 16
        width: parent.width

        delegate: LocalImageTile {
            required property string modelData

            chosen: page.logic.selected === fileName
            fileName: modelData

            onRemove: pictures.remove(fileName)
            onTap: Route.close(chosen ? "" : fileName)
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
