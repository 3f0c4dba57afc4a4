// What a list shows while it has nothing to show:
//   EmptyWidget { anchors.fill: parent; icon: "inbox"; loading: logic.loading; EmptyButton { preset: "source" } }
import QtQuick
import Reader.Ui

Flickable {
    id: view

    default property alias buttons: buttonColumn.data
    // Why there is nothing: the user can try again.
    property string failure
    // A symbol.
    property string icon
    property bool loading: false
    property real minHeight: 0.618 * (Window.height ?? 0)
    property string subtitle
    property string title: Trans.tr("empty_title_common")

    signal retry

    clip: true
    contentHeight: Math.max(minHeight, (ring.visible ? ring.height : column.height) + 32)
    contentWidth: width
    implicitHeight: contentHeight
    implicitWidth: 232

    ProgressRing {
        id: ring
        anchors.centerIn: parent
        running: visible
        visible: view.loading && view.failure === ""
    }
    Column {
        id: column
        anchors.centerIn: parent
        spacing: 16
        visible: !ring.visible
        width: Math.min(200, view.width - 32)

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: view.failure === "" ? view.icon : "error"
            opacity: 0.5
            size: 100
            visible: name !== ""
        }
        AppText {
            font.weight: Font.Bold
            horizontalAlignment: Text.AlignHCenter
            text: view.failure === "" ? view.title : Trans.tr("error_load")
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        AppText {
            color: Theme.outline
            font.pixelSize: 12
            horizontalAlignment: Text.AlignHCenter
            text: view.failure === "" ? view.subtitle : view.failure
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        Column {
            id: buttonColumn
            spacing: 16
            topPadding: 16
            visible: children.length > 0 && view.failure === ""
            width: parent.width
        }
        EmptyButton {
            text: Trans.tr("read_retry")
            visible: view.failure !== ""

            onClicked: view.retry()
        }
    }
}
