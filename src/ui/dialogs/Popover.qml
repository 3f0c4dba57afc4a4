// A small panel with an arrow that points at the control that opened it. A tap on anything inside closes it.
//   Component { id: menu; Popover { Column { … } } }
//   Navigator.openPopover(menu, button)
// Its one view says by its implicit size how large it would like to be; it gets less where there is no room.
import QtQuick
import QtQuick.Shapes
import Reader.Ui

PopoverArea {
    id: popover

    default property alias content: holder.data
    // What screen readers call it.
    property string label: Trans.tr("common_moreCommand")
    readonly property real margin: 10
    // How wide the view can be.
    readonly property real room: width - 2 * margin - 2 * holder.anchors.margins

    Accessible.name: label
    Accessible.role: Accessible.PopupMenu
    frame: panel

    Item {
        id: panel

        readonly property real wanted: (holder.view?.implicitHeight ?? 0) + 2 * holder.anchors.margins + popover.margin

        height: Math.min(wanted, popover.placed ? popover.maximumHeight : popover.height - 2 * popover.margin)
        opacity: popover.placed ? Route.shown : 0
        width: Math.min(Math.max(50, (holder.view?.implicitWidth ?? 0) + 2 * holder.anchors.margins), popover.width - 2 * popover.margin)
        x: popover.frameX
        y: popover.above ? Route.anchor.y - height : Route.anchor.y + Route.anchor.height

        transform: Scale {
            origin.x: popover.scaleOrigin.x * panel.width
            origin.y: popover.scaleOrigin.y * panel.height
            xScale: panel.Route.shown
            yScale: panel.Route.shown
        }

        // A light shadow; in the dark a thin edge, since nothing is darker than the ground.
        Repeater {
            model: Theme.dark ? 1 : 4

            Rectangle {
                required property int index

                anchors.fill: box
                anchors.margins: -index - 1
                color: Theme.dark ? Theme.outline : "black"
                opacity: Theme.dark ? 0.5 : 0.035
                radius: box.radius + index + 1
            }
        }
        Shape {
            id: arrow

            // From the box to the tip.
            readonly property real base: popover.above ? 0 : height
            readonly property real reach: popover.above ? height : -height

            height: 8
            layer.enabled: GraphicsInfo.api !== GraphicsInfo.Software
            layer.samples: 4
            width: 16
            x: popover.arrowX
            y: popover.above ? panel.height - 2 - height : 2

            // Open where it stands on the box.
            ShapePath {
                fillColor: box.color
                startY: arrow.base
                strokeColor: Qt.alpha(Theme.outline, 0.5)
                strokeWidth: Theme.dark ? 1 : -1

                PathLine {
                    x: 0.34 * 16
                    y: arrow.base + 0.86 * arrow.reach
                }
                PathCubic {
                    control1X: 0.42 * 16
                    control1Y: arrow.base + 1.05 * arrow.reach
                    control2X: 0.58 * 16
                    control2Y: arrow.base + 1.05 * arrow.reach
                    x: 0.66 * 16
                    y: arrow.base + 0.86 * arrow.reach
                }
                PathLine {
                    x: 16
                    y: arrow.base
                }
            }
        }
        Rectangle {
            id: box
            color: Theme.surfaceContainerLow
            height: panel.height - popover.margin
            radius: 10
            width: panel.width
            y: popover.above ? 0 : popover.margin

            // Taps between the things inside count too.
            MouseArea {
                anchors.fill: parent
            }
        }
        Item {
            id: holder

            readonly property Item view: children[0] ?? null

            anchors.fill: box
            anchors.margins: 8
            // Letters lose strokes when they themselves are scaled. Drawn in software, a layer would be cut on sharp screens.
            layer.enabled: panel.Route.shown < 1 && GraphicsInfo.api !== GraphicsInfo.Software
            layer.smooth: true

            Binding {
                property: "width"
                target: holder.view
                value: holder.width
            }
            Binding {
                property: "height"
                target: holder.view
                value: holder.height
            }
        }
    }
}
