// Shows a hot key, and takes another one while it has the focus: click it, then press the keys.
import QtQuick
import Reader.Ui

Rectangle {
    id: picker

    property alias hotKey: recorder.hotKey

    signal changed(var hotKey)

    function start() {
        recorder.forceActiveFocus(Qt.MouseFocusReason);
    }

    border.color: recorder.activeFocus ? Theme.primary : "transparent"
    border.width: 1
    color: Theme.surfaceContainer
    implicitHeight: 32
    implicitWidth: Math.max(64, keys.width + 24)
    radius: 8

    HotKeyRecorder {
        id: recorder
        Accessible.focusable: true
        Accessible.name: recorder.caps.join(" + ")
        Accessible.role: Accessible.HotkeyField
        anchors.fill: parent

        onRecorded: hotKey => picker.changed(hotKey)
        onRefused: Toast.show(Trans.tr("common_unsupported"))

        TapHandler {
            onTapped: picker.start()
        }
    }
    Row {
        id: keys
        anchors.centerIn: parent
        spacing: 4

        Repeater {
            model: recorder.caps

            Rectangle {
                required property string modelData

                border.color: Theme.outlineVariant
                color: Theme.surfaceContainerHighest
                height: 22
                radius: 4
                width: Math.max(height, label.implicitWidth + 12)

                Rectangle {
                    anchors.bottom: parent.bottom
                    anchors.bottomMargin: 1
                    color: Theme.outlineVariant
                    height: 1
                    width: parent.width - 6
                    x: 3
                }
                AppText {
                    id: label
                    anchors.centerIn: parent
                    anchors.verticalCenterOffset: -1
                    font.pixelSize: 11
                    text: parent.modelData
                }
            }
        }
    }
}
