// Scrolls a Flickable to a place. The user's own scrolling ends it.
import QtQuick

NumberAnimation {
    id: motion

    required property Flickable area
    property Connections user: Connections {
        function onMovementStarted() {
            motion.stop();
        }

        target: motion.area
    }

    function scrollTo(place) {
        stop();
        to = place;
        if (area[property] !== place)
            start();
    }

    duration: 300
    easing.type: Easing.InOutQuad
    target: area
}
