// A button that repeats while it is held: `tap` when it is pressed shortly; else `repeat` again and again, then `stop`.
import QtQuick
import Reader.Ui

IconButton {
    id: button

    property bool held: false
    // Milliseconds from one repetition to the next.
    property int interval: 200

    signal repeat
    signal stop
    signal tap

    function end() {
        if (!held)
            return;
        held = false;
        stop();
    }

    repeats: true

    onCanceled: end()
    onClicked: {
        if (held)
            end();
        else
            tap();
    }
    onPressAndHold: held = true
    onPressedChanged: {
        // Also when the finger has left the button.
        if (!pressed)
            Qt.callLater(end);
    }

    Timer {
        interval: button.interval
        repeat: true
        running: button.held

        onTriggered: button.repeat()
    }
}
