// A row that scrolls sideways, also to a given child: AutoScrollRow { id: row; Repeater { … } }  row.scrollTo(3)
import QtQuick
import Reader.Ui

Flickable {
    id: area

    // Stands in the middle while there is room.
    property bool centred: false
    default property alias content: row.data
    // The numbers by which the children are reached; those that are missing count from 0.
    property var indexes: []
    property alias spacing: row.spacing

    // Until the child stands in the middle, or at the start.
    function scrollTo(index, toStart = false) {
        const children = Array.from(row.children).filter(child => !(child instanceof Repeater));
        const child = children.find((_, place) => (indexes[place] ?? place) === index);
        if (!child)
            return;
        const place = toStart ? child.x : child.x + child.width / 2 - width / 2;
        motion.scrollTo(Math.max(0, Math.min(place, contentWidth - width)));
    }

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: height
    contentWidth: row.width
    flickableDirection: Flickable.HorizontalFlick
    implicitHeight: row.implicitHeight
    implicitWidth: row.implicitWidth

    // A mouse has one wheel, and the row one way to go. At its ends the wheel is the page's.
    MouseArea {
        acceptedButtons: Qt.NoButton
        height: area.height
        parent: area
        width: area.width

        onWheel: wheel => {
            const place = Math.max(0, Math.min(area.contentX - wheel.angleDelta.y, area.contentWidth - area.width));
            wheel.accepted = wheel.angleDelta.x === 0 && Math.abs(place - area.contentX) >= 1;
            if (!wheel.accepted)
                return;
            motion.stop();
            area.contentX = place;
        }
    }
    ScrollMotion {
        id: motion
        area: area
        property: "contentX"
    }
    Row {
        id: row
        x: area.centred ? Math.max(0, (area.width - width) / 2) : 0
    }
}
