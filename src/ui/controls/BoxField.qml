// A field in a box, for dialogs and forms.
import QtQuick
import Reader.Ui

FieldBase {
    id: field
    implicitHeight: 40
    leftPadding: 12
    rightPadding: 12

    background: Rectangle {
        border.color: field.activeFocus ? Theme.primary : Theme.outline
        border.width: field.activeFocus ? 2 : 1
        color: Theme.surfaceContainerLow
        radius: 8
    }
}
