// The maker's notice above the books.
import QtQuick
import Reader.Screens
import Reader.Ui

Item {
    id: bar

    // A ShelfNotice.
    required property ShelfNotice notice

    height: visible ? 40 : 0
    visible: notice.text !== ""

    PressArea {
        id: line
        Accessible.name: bar.notice.text
        anchors.fill: parent
        anchors.leftMargin: 8
        anchors.rightMargin: 8
        horizontalPadding: 12

        background: Rectangle {
            color: Theme.secondaryContainer
            radius: Theme.radius

            StateLayer {
                control: line
            }
        }
        contentItem: AppText {
            color: Theme.onSecondaryContainer
            elide: Text.ElideRight
            font.pixelSize: 12
            maximumLineCount: 1
            rightPadding: 36
            text: bar.notice.text
            verticalAlignment: Text.AlignVCenter
        }

        onClicked: bar.notice.open()
    }
    IconButton {
        anchors.right: line.right
        anchors.verticalCenter: parent.verticalCenter
        label: Trans.tr("common_close")
        symbol: "close"

        onClicked: bar.notice.close()
    }
}
