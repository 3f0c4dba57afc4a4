// A ring that fills with `progress` (0 to 1), or turns while nobody knows how long it takes (negative).
import QtQuick
import QtQuick.Shapes
import Reader.Ui

Item {
    id: ring

    property color color: Theme.primary
    property real progress: -1
    property bool running: true
    property real stroke: Math.max(2, width / 10)
    property real turn: 0

    Accessible.role: Accessible.ProgressBar
    implicitHeight: implicitWidth
    implicitWidth: 36

    NumberAnimation on turn  {
        duration: 900
        from: 0
        loops: Animation.Infinite
        running: ring.progress < 0 && ring.running && ring.visible
        to: 360
    }

    Shape {
        anchors.fill: parent
        // For smooth edges. Software draws them anyway, and cuts layers on sharp screens.
        layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
        layer.samples: 4

        ShapePath {
            capStyle: ShapePath.RoundCap
            fillColor: "transparent"
            strokeColor: ring.color
            strokeWidth: ring.stroke

            PathAngleArc {
                centerX: ring.width / 2
                centerY: ring.height / 2
                radiusX: (ring.width - ring.stroke) / 2
                radiusY: radiusX
                startAngle: ring.turn - 90
                sweepAngle: ring.progress < 0 ? 90 : 360 * Math.min(1, ring.progress)
            }
        }
    }
}
