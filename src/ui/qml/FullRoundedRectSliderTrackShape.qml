// The track of a slider that runs on below the whole thumb at both ends.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Item {
    property color activeColor: Theme.primary
    required property T.Slider control
    property color inactiveColor: Theme.surfaceContainerHighest
    property color secondaryColor: Theme.primaryContainer
    // 0 to 1, as how much is loaded; negative for none.
    property real secondaryPosition: -1
    property real trackHeight: 2
}
