// The track of a slider that runs on below the whole thumb at both ends:
//   T.Slider { id: slider; background: FullRoundedRectSliderTrackShape { control: slider } }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Item {
    id: track

    property color activeColor: Theme.primary
    required property T.Slider control
    property color inactiveColor: Theme.surfaceContainerHighest
    property color secondaryColor: Theme.primaryContainer
    // 0 to 1, as how much is loaded; negative for none.
    property real secondaryPosition: -1
    readonly property real thumbCentre: control.handle.x + control.handle.width / 2 - x
    property real trackHeight: 2

    height: trackHeight
    opacity: control.enabled ? 1 : 0.38
    width: control.availableWidth
    x: control.leftPadding
    y: (control.height - height) / 2

    Rectangle {
        anchors.fill: parent
        color: track.inactiveColor
        radius: height / 2
    }
    Rectangle {
        readonly property real end: track.secondaryPosition * (track.width - track.control.handle.width) + track.control.handle.width / 2
        readonly property real from: track.control.mirrored ? track.width - track.thumbCentre : track.thumbCentre

        color: track.secondaryColor
        height: parent.height
        radius: height / 2
        visible: track.secondaryPosition > track.control.position
        width: Math.abs(end - from)
        x: track.control.mirrored ? track.width - end : from
    }
    // A little thicker than the rest.
    Rectangle {
        color: track.activeColor
        height: parent.height + 2
        radius: height / 2
        visible: track.control.position > 0
        width: track.control.mirrored ? track.width - x : track.thumbCentre + track.trackHeight / 2
        x: track.control.mirrored ? track.thumbCentre - track.trackHeight / 2 : 0
        y: -1
    }
}
