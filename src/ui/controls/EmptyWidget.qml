// What a list shows while it has nothing to show:
//   EmptyWidget { anchors.fill: parent; icon: "inbox"; load: logic.reload; EmptyButton { preset: "source" } }
import QtQuick
import Reader.Ui

Flickable {
    id: view

    default property alias buttons: buttonColumn.data
    readonly property bool failed: failure !== ""
    readonly property string failure: load?.failure ?? ""
    // A symbol.
    property string icon
    // A Reload: a ring turns until something is there, and after a failure one can try again.
    property Reload load: null
    property bool loading: load?.pending ?? false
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
        opacity: patience.running ? 0 : 1
        running: view.loading
        visible: view.loading

        // Mostly there is something to show at once.
        Timer {
            id: patience
            interval: 300
            running: view.loading && view.visible
        }
    }
    Column {
        id: column
        anchors.centerIn: parent
        spacing: 16
        visible: !view.loading
        width: Math.min(280, view.width - 32)

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: view.failed ? "cloud_off" : view.icon
            opacity: 0.5
            size: 100
            visible: name !== ""
        }
        AppText {
            font.weight: Font.Bold
            horizontalAlignment: Text.AlignHCenter
            text: view.failed ? Trans.tr("empty_message_error") : view.title
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        AppText {
            color: Theme.onSurfaceVariant
            font.pixelSize: 12
            horizontalAlignment: Text.AlignHCenter
            text: view.failed ? view.failure : view.subtitle
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        AppButton {
            anchors.horizontalCenter: parent.horizontalCenter
            kind: "filled"
            text: Trans.tr("common_clickRetry")
            visible: view.failed

            onClicked: view.load.now()
        }
        Column {
            id: buttonColumn
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 16
            topPadding: 16
            visible: children.length > 0 && !view.failed
            width: Math.min(200, parent.width)
        }
    }
}
