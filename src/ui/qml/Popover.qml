// A small panel with an arrow that points at the control that opened it. A tap on anything inside closes it.
//   Component { id: menu; Popover { Column { … } } }
//   Navigator.openPopover(menu, button)
// Its one view says by its implicit size how large it would like to be; it gets less where there is no room.
import QtQuick
import QtQuick.Shapes
import Reader.Ui

PopoverArea {
    id: popover

    property Item body
    default property alias content: holder.data

    frame: panel

    Item {
        id: panel

        readonly property real natural: (holder.view?.implicitHeight ?? 0) + 16 + room
        readonly property real room: 10

        height: popover.placed ? Math.min(natural, popover.maximumHeight) : Math.min(natural, popover.height - 20)
        opacity: popover.placed ? Route.shown : 0
        width: Math.min(Math.max(50, (holder.view?.implicitWidth ?? 0) + 16), popover.width - 20)
        x: popover.frameX
        y: popover.above ? Route.anchor.y - height : Route.anchor.y + Route.anchor.height

        transform: Scale {
            origin.x: popover.scaleOrigin.x * panel.width
            origin.y: popover.scaleOrigin.y * panel.height
            xScale: panel.Route.shown
            yScale: panel.Route.shown
        }

        Rectangle {
            id: box
            color: Theme.surfaceContainerLow
            height: panel.height - panel.room
            radius: 10
            width: panel.width
            y: popover.above ? 0 : panel.room
        }
        Item {
            id: holder

            readonly property Item view: children.length > 0 ? children[0] : null

            anchors.fill: box
            anchors.margins: 8
        }
    }
}
