// What can be pressed with mouse, finger, Space and Enter: the ground of tiles and rows.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.AbstractButton {
    id: area
    Accessible.role: Accessible.Button
    focusPolicy: Qt.TabFocus
    hoverEnabled: true

    Keys.onEnterPressed: clicked()
    Keys.onReturnPressed: clicked()
}
