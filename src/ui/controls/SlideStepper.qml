// A row with a title, a slider between two buttons, and the number.
import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Reader.Ui

RowLayout {
    id: stepper

    property color color: "white"
    property int current: 0
    // A preference to follow.
    property string listenKey
    readonly property var listened: listenKey === "" ? undefined : Prefs[listenKey]
    property int max: 100
    property int min: 0
    property string title
    // What it begins with.
    property int value: 0

    signal changed(int value)

    function move(step) {
        const next = current + step;
        if (step < 0 ? current <= min : current >= max)
            return false;
        current = next;
        return true;
    }

    implicitHeight: 32
    spacing: 0

    Component.onCompleted: current = value
    onListenedChanged: {
        if (listened !== undefined)
            current = listened;
    }

    AppText {
        Layout.fillHeight: true
        Layout.preferredWidth: 64
        color: stepper.color
        elide: Text.ElideRight
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: 10
        text: stepper.title
        verticalAlignment: Text.AlignVCenter
    }
    HoldButton {
        Accessible.description: stepper.current
        Accessible.name: stepper.title + " " + label
        color: stepper.color
        iconSize: 14
        interval: 150
        label: "−"
        padding: 9
        symbol: "remove"

        onRepeat: stepper.move(-1)
        onStop: stepper.changed(stepper.current)
        onTap: {
            if (stepper.move(-1))
                stepper.changed(stepper.current);
        }

        Spoken {
            text: stepper.current
        }
    }
    T.Slider {
        id: slider
        Accessible.name: stepper.title
        Layout.fillWidth: true
        focusPolicy: Qt.TabFocus
        from: stepper.min
        implicitHeight: 32
        live: true
        stepSize: 1
        to: stepper.max
        value: stepper.current

        background: Item {
            height: 4
            width: slider.availableWidth
            y: (slider.height - height) / 2

            Rectangle {
                color: Qt.alpha(stepper.color, 0.6)
                height: parent.height
                radius: 2
                width: slider.handle.x
            }
            Rectangle {
                anchors.right: parent.right
                color: stepper.color
                height: parent.height
                radius: 2
                width: parent.width - slider.handle.x - slider.handle.width
            }
        }
        handle: Rectangle {
            color: stepper.color
            height: 16
            radius: 8
            width: 16
            x: slider.visualPosition * (slider.availableWidth - width)
            y: (slider.height - height) / 2

            SliderBubble {
                control: slider
                text: stepper.current
            }
            Rectangle {
                anchors.centerIn: parent
                border.color: stepper.color
                border.width: 1
                color: "transparent"
                height: 22
                radius: 11
                visible: slider.visualFocus
                width: 22
            }
        }

        onMoved: {
            stepper.current = Math.trunc(value);
            // By the keyboard.
            if (!pressed)
                stepper.changed(stepper.current);
        }
        onPressedChanged: {
            if (!pressed)
                stepper.changed(stepper.current);
        }
    }
    HoldButton {
        Accessible.description: stepper.current
        Accessible.name: stepper.title + " " + label
        color: stepper.color
        iconSize: 14
        interval: 150
        label: "+"
        padding: 9
        symbol: "add"

        onRepeat: stepper.move(1)
        onStop: stepper.changed(stepper.current)
        onTap: {
            if (stepper.move(1))
                stepper.changed(stepper.current);
        }

        Spoken {
            text: stepper.current
        }
    }
    AppText {
        Layout.preferredWidth: 32
        color: stepper.color
        horizontalAlignment: Text.AlignHCenter
        text: stepper.current
    }
}
