// Marks a book as being read or as finished; the current status is outlined.
import QtQuick
import Reader.Ui

AppButton {
    property bool current: false

    Accessible.checkable: true
    Accessible.checked: current
    foreground: current ? "#2196f3" : Theme.onSecondaryContainer
    horizontalPadding: 6
    kind: current ? "outlined" : "tonal"
    outline: foreground
}
