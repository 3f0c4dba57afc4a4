// A number between two buttons.
import QtQuick
import Reader.Ui

FocusScope {
    id: stepper

    property real current: value
    property int max: 1000
    property int min: 0
    property int step: 1
    property real value: 0

    signal changed(real value)

    function add() {
        if (current >= max)
            return;
        current += step;
        changed(current);
    }
    function increase() {
        if (current < max)
            current += step;
    }
    function minus() {
        if (current <= min)
            return;
        current -= step;
        changed(current);
    }

    Accessible.role: Accessible.SpinBox
    implicitHeight: 28
    implicitWidth: 84

    onValueChanged: current = value

    Rectangle {
        anchors.fill: parent
        color: Theme.surfaceContainer
        radius: 14
    }
    HoldButton {
        Accessible.description: stepper.current
        Accessible.name: stepper.Accessible.name + " " + label
        enabled: stepper.current > stepper.min
        iconSize: 14
        label: "−"
        padding: 7
        radius: 14
        symbol: "remove"

        onRepeat: stepper.minus()
        onStop: stepper.changed(stepper.current)
        onTap: stepper.minus()
    }
    AppText {
        anchors.centerIn: parent
        font.pixelSize: 11
        text: stepper.current
    }
    Spoken {
        text: stepper.current
    }
    HoldButton {
        Accessible.description: stepper.current
        Accessible.name: stepper.Accessible.name + " " + label
        anchors.right: parent.right
        enabled: stepper.current < stepper.max
        iconSize: 14
        label: "+"
        padding: 7
        radius: 14
        symbol: "add"

        onRepeat: stepper.increase()
        onStop: stepper.changed(stepper.current)
        onTap: stepper.add()
    }
}
