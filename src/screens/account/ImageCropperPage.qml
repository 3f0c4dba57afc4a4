// Lets the user choose a part of a picture.
import QtQuick
import Reader.Screens
import Reader.Ui

FocusScope {
    id: page

    required property ImageCropperLogic logic

    Theme.data: logic.theme

    Rectangle {
        anchors.fill: parent
        color: Theme.surface
    }
    FileImage {
        id: picture
        anchors.bottom: tools.top
        anchors.left: parent.left
        anchors.margins: 24
        anchors.right: parent.right
        anchors.top: parent.top
        file: page.logic.file
        fit: Image.PreserveAspectFit

        onStatusChanged: {
            if (status === Image.Ready)
                page.logic.begin(paintedWidth, paintedHeight);
        }
    }
    ProgressRing {
        anchors.centerIn: picture
        visible: picture.status === Image.Loading
    }
    Column {
        anchors.centerIn: picture
        spacing: 8
        visible: picture.status === Image.Null || picture.status === Image.Error

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            color: Theme.onSurface
            name: "person"
            size: 120
        }
        AppText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: Trans.tr("common_imageFailure")
            visible: picture.status === Image.Error
        }
    }
    Item {
        id: whole
        height: picture.paintedHeight
        visible: picture.status === Image.Ready
        width: picture.paintedWidth
        x: picture.x + (picture.width - width) / 2
        y: picture.y + (picture.height - height) / 2

        // What is left out is dimmed.
        Repeater {
            model: [Qt.rect(0, 0, whole.width, frame.y), Qt.rect(0, frame.y, frame.x, frame.height), Qt.rect(frame.x + frame.width, frame.y, whole.width - frame.x - frame.width, frame.height), Qt.rect(0, frame.y + frame.height, whole.width, whole.height - frame.y - frame.height)]

            Rectangle {
                required property rect modelData

                color: Qt.rgba(0, 0, 0, 0.6)
                height: modelData.height
                width: modelData.width
                x: modelData.x
                y: modelData.y
            }
        }
        Item {
            id: frame
            height: page.logic.part.height * whole.height
            width: page.logic.part.width * whole.width
            x: page.logic.part.x * whole.width
            y: page.logic.part.y * whole.height

            Rectangle {
                anchors.fill: parent
                border.color: "white"
                border.width: 1
                color: "transparent"
            }
            Repeater {
                model: 4

                Rectangle {
                    required property int index

                    color: "white"
                    height: 12
                    radius: 6
                    width: 12
                    x: (index % 2) * frame.width - 6
                    y: Math.floor(index / 2) * frame.height - 6
                }
            }
        }
        MouseArea {
            function place(mouse) {
                return Qt.point((mouse.x - 24) / whole.width, (mouse.y - 24) / whole.height);
            }

            anchors.fill: parent
            anchors.margins: -24
            preventStealing: true

            onPositionChanged: mouse => page.logic.drag(place(mouse))
            onPressed: mouse => page.logic.press(place(mouse), Qt.size(24 / whole.width, 24 / whole.height))
            onReleased: page.logic.release()
        }
    }
    Column {
        id: tools
        anchors.bottom: parent.bottom
        bottomPadding: 8
        width: parent.width

        Item {
            height: 48
            width: parent.width

            IconButton {
                anchors.left: parent.left
                anchors.leftMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                enabled: page.logic.canUndo
                label: Trans.tr("common_undo")
                symbol: "undo"

                onClicked: page.logic.undo()
            }
            IconButton {
                anchors.right: parent.right
                anchors.rightMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                enabled: page.logic.canRedo
                label: Trans.tr("common_redo")
                symbol: "redo"

                onClicked: page.logic.redo()
            }
        }
        Rectangle {
            color: Qt.alpha("white", 0.1)
            height: 1
            width: parent.width
        }
        Item {
            height: 48
            width: parent.width

            AppButton {
                anchors.left: parent.left
                anchors.leftMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                text: Trans.tr("common_cancel")

                onClicked: Route.close()
            }
            AppButton {
                anchors.right: parent.right
                anchors.rightMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                enabled: picture.status === Image.Ready
                focus: true
                text: Trans.tr("common_complete")

                onClicked: page.logic.crop()
            }
        }
    }
}
