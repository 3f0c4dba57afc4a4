// A row with a number to step up and down.
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property alias max: stepper.max
    property alias min: stepper.min
    property alias value: stepper.value

    signal changed(int value)

    trailing: NumberStepper {
        id: stepper
        Accessible.name: cell.title

        onChanged: value => cell.changed(Math.trunc(value))
    }
}
