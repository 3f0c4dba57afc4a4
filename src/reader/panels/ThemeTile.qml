// How a theme looks, to choose it: ThemeTile { look: logic.theme.tiles[0]; onClicked: … }
import QtQuick
import Reader.Ui

PressArea {
    id: tile

    property alias fontSize: sample.pixelSize
    readonly property color foreground: look.color ?? "gray"
    // Empty for a moment when the theme is gone.
    required property var look

    Accessible.name: Trans.tr("read_theme") + ": " + (look.name ?? "")
    chosen: look.chosen === true
    clip: true
    role: Accessible.RadioButton

    background: Rectangle {
        color: tile.look.backgroundColor ?? "transparent"
        radius: 5

        FileImage {
            anchors.fill: parent
            file: tile.look.picture ?? ""
            radius: 5
            visible: file !== ""
        }
        StateLayer {
            color: tile.foreground
            control: tile
        }
    }
    contentItem: Item {
        FontSample {
            id: sample
            Accessible.ignored: true
            anchors.centerIn: parent
            color: tile.foreground
            font: tile.look.font ?? ""
            text: Trans.tr("theme_font_word")
            width: Math.min(implicitWidth, parent.width)
        }
    }
}
