// Marks a book as being read or as finished; the current status is outlined.
import QtQuick
import Reader.Ui

AppButton {
    foreground: chosen ? (Theme.dark ? "#64b5f6" : "#1565c0") : Theme.onSecondaryContainer
    horizontalPadding: 6
    kind: chosen ? "outlined" : "tonal"
    outline: foreground
    role: Accessible.RadioButton
}
