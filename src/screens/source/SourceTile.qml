// A book source in a list: besides its name and address how it last fared, whether one can discover with it, and how fast its
// site answers.
//   SourceTile { editor: page.editor; onOpened: list.toggle(url, !sourceEnabled) }
import QtQuick
import Reader.Ui

SourceCell {
    id: tile

    required property bool discovers
    // With the result of the last check.
    property bool showsWeight: true
    required property color signalColor
    required property color weightColor
    required property string weightLabel

    Accessible.description: (showsWeight ? weightLabel + ", " : "") + (group === "" ? "" : group + ", ") + url
    lift: showsWeight ? 5 : 0

    mark: Rectangle {
        readonly property real brightness: 0.3 * tile.weightColor.r + 0.6 * tile.weightColor.g + 0.1 * tile.weightColor.b

        // Dark enough for white letters.
        color: Qt.darker(tile.weightColor, Math.max(1, brightness / 0.4))
        height: 14
        radius: 3
        visible: tile.showsWeight
        width: parent.width
        y: 25

        AppText {
            id: label
            anchors.centerIn: parent
            color: "white"
            elide: Text.ElideRight
            // Three Chinese characters just fit.
            font.letterSpacing: -0.5
            font.pixelSize: 11
            maximumLineCount: 1
            text: tile.weightLabel
            width: Math.min(implicitWidth, parent.width)
        }
    }
    signs: [
        Icon {
            color: tile.discovers ? "#4caf50" : Theme.outline
            name: tile.discovers ? "explore" : "explore_off"
            size: 14
        },
        Icon {
            color: tile.signalColor
            name: "signal_cellular_alt"
            size: 14
        }
    ]
}
