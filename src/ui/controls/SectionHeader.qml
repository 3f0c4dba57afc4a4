// The title over a group of rows, with what one can do with the whole group at its end.
import QtQuick
import Reader.Ui

Item {
    id: header

    property alias actions: actionRow.data
    property real bottomPadding: 4
    property real leftPadding: 16
    property real rightPadding: 16
    property string title
    property real topPadding: 12

    implicitHeight: Math.max(label.implicitHeight, actionRow.implicitHeight) + topPadding + bottomPadding
    implicitWidth: label.implicitWidth + actionRow.implicitWidth + leftPadding + rightPadding + 4

    AppText {
        id: label
        Accessible.role: Accessible.Heading
        anchors.verticalCenter: actionRow.verticalCenter
        color: Theme.secondary
        elide: Text.ElideRight
        font.pixelSize: 12
        maximumLineCount: 2
        text: header.title
        width: Math.min(implicitWidth, header.width - header.leftPadding - header.rightPadding - actionRow.width - (actionRow.width > 0 ? 4 : 0))
        wrapMode: Text.Wrap
        x: header.leftPadding
    }
    Row {
        id: actionRow
        anchors.right: parent.right
        anchors.rightMargin: header.rightPadding
        y: header.topPadding + (header.height - header.topPadding - header.bottomPadding - height) / 2
    }
}
