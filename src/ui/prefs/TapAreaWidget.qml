// What a tap does in each of a page's nine zones, over the page; a press on one offers others.
import QtQuick
import Reader.Ui

Rectangle {
    id: editor

    readonly property color veil: Qt.alpha("black", 0.66)

    signal closed

    color: veil

    // Beside the zones.
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true

        onClicked: editor.closed()
        onWheel: wheel => wheel.accepted = true
    }
    Item {
        id: header
        height: Prefs.marginTop + 40
        width: parent.width

        AppText {
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 12
            anchors.left: parent.left
            anchors.leftMargin: 20
            anchors.right: closeButton.left
            color: "white"
            elide: Text.ElideRight
            text: Trans.tr("pref_tapArea_label")
        }
        IconButton {
            id: closeButton
            anchors.bottom: parent.bottom
            anchors.right: parent.right
            anchors.rightMargin: 12
            color: "white"
            label: Trans.tr("common_close")
            symbol: "close"

            onClicked: editor.closed()
        }
    }
    Grid {
        id: zones
        anchors.bottom: footer.top
        anchors.left: parent.left
        anchors.right: parent.right
        anchors.top: header.bottom
        bottomPadding: 2
        columns: 3
        spacing: 2
        topPadding: 2

        Repeater {
            model: TapAreas.zones

            PressArea {
                id: zone

                required property string modelData

                Accessible.name: label.text
                height: Math.max(0, (zones.height - 8) / 3)
                width: (zones.width - 4) / 3

                background: Rectangle {
                    // Black pages would hide the gaps.
                    border.color: Qt.alpha("white", 0.15)
                    color: editor.veil

                    StateLayer {
                        color: "white"
                        control: zone
                        radius: 0
                    }
                }
                contentItem: AppText {
                    id: label
                    color: "white"
                    elide: Text.ElideRight
                    horizontalAlignment: Text.AlignHCenter
                    text: Trans.tr("pref_read_action_" + Prefs[zone.modelData])
                    verticalAlignment: Text.AlignVCenter
                    wrapMode: Text.Wrap
                }

                onClicked: Navigator.openDialog("Ui/TapActionDialog.qml", {
                        "zone": modelData
                    })
            }
        }
    }
    Rectangle {
        id: footer
        anchors.bottom: parent.bottom
        color: editor.veil
        height: Prefs.marginBottom + 40
        width: parent.width
    }
}
