// What a list shows while it has nothing to show:
//   EmptyWidget { anchors.fill: parent; icon: "inbox"; loading: logic.loading; EmptyButton { preset: "source" } }
import QtQuick
import Reader.Ui

Flickable {
    id: view

    default property alias buttons: buttonColumn.data
    // A symbol.
    property string icon
    property bool loading: false
    property real minHeight: 0.618 * (Window.height ?? 0)
    property string subtitle
    property string title: Trans.tr("empty_title_common")

    clip: true
    contentHeight: Math.max(minHeight, (loading ? ring.height : column.height) + 32)
    contentWidth: width
    implicitHeight: contentHeight
    implicitWidth: 232

    ProgressRing {
        id: ring
        anchors.centerIn: parent
        running: view.loading
        visible: view.loading
    }
    Column {
        id: column
        anchors.centerIn: parent
        spacing: 16
        visible: !view.loading
        width: Math.min(200, view.width - 32)

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: view.icon
            opacity: 0.5
            size: 100
            visible: name !== ""
        }
        AppText {
            font.weight: Font.Bold
            horizontalAlignment: Text.AlignHCenter
            text: view.title
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        AppText {
            color: Theme.outline
            font.pixelSize: 12
            horizontalAlignment: Text.AlignHCenter
            text: view.subtitle
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        Column {
            id: buttonColumn
            spacing: 16
            topPadding: 16
            visible: children.length > 0
            width: parent.width
        }
    }
}
