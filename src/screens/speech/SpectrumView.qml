// How loud the voice is, and was a moment ago: bars side by side, or around the book's cover.
import QtQuick
import Reader.Ui

Item {
    id: spectrum

    property bool circular: false
    readonly property int count: circular ? 72 : 36
    // 0 to 1, the newest last.
    property var levels: []
    readonly property real room: Math.min(width, height)

    Accessible.ignored: true

    Timer {
        interval: 40
        repeat: true
        running: spectrum.visible && Speech.isPlaying

        onTriggered: {
            Speech.measure();
            spectrum.levels = spectrum.levels.concat(Speech.loudness).slice(-spectrum.count);
        }
    }
    CoverWidget {
        anchors.centerIn: parent
        book: Speech.book
        height: width / 0.7
        width: spectrum.circular ? 0.3 * spectrum.room : Math.min(0.45 * spectrum.room, 240)
    }
    Repeater {
        model: spectrum.count

        Item {
            id: place

            required property int index
            readonly property real level: spectrum.levels[index] ?? 0

            rotation: spectrum.circular ? index * 360 / spectrum.count : 0
            x: spectrum.circular ? spectrum.width / 2 : (index + 0.5) * spectrum.width / spectrum.count
            y: spectrum.circular ? spectrum.height / 2 : spectrum.height - 8

            Rectangle {
                color: Theme.primary
                height: 4 + place.level * 0.14 * spectrum.room
                opacity: 0.4 + 0.6 * place.level
                radius: 2
                width: 4
                x: -2
                y: -height - (spectrum.circular ? 0.32 * spectrum.room : 0)
            }
        }
    }
}
