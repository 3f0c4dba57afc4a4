// Marks a book as being read or as finished; the current status is outlined.
import QtQuick
import Reader.Ui

AppButton {
    foreground: chosen ? "#2196f3" : Theme.onSecondaryContainer
    horizontalPadding: 6
    kind: chosen ? "outlined" : "tonal"
    outline: foreground
    role: Accessible.RadioButton
}
