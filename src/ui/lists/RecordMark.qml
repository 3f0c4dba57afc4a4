// The check box of a row in manage mode; it comes and goes with the mode.
import QtQuick
import Reader.Ui

Loader {
    id: mark

    // A ListEditor.
    required property ListEditor editor
    property bool selected: false

    active: width > 0
    anchors.verticalCenter: parent?.verticalCenter
    clip: true
    height: 20
    width: editor.active ? 28 : 0

    sourceComponent: Item {
        Icon {
            color: mark.selected ? Theme.primary : Theme.onSurfaceVariant
            filled: mark.selected
            name: mark.selected ? "check_box" : "check_box_outline_blank"
            size: 20
        }
    }
    Behavior on width  {
        NumberAnimation {
            duration: 300
            easing.type: Easing.InOutQuad
        }
    }
}
